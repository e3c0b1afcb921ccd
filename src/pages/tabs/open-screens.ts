import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PAGES } from '../../components/navigation/pages';
import { TabSet } from '../../components/navigation/tab-set';
import { type CategoryKey, type ContentParams, unitKey } from '../../services/content-address';
import { InTurn } from '../../services/in-turn';
import { LoggerService } from '../../services/logger';
import { type NavStackEntry, type NavStacks, StateService } from '../../services/navigation-state';
import { type StackName, stackNames, tabs } from '../../services/tabs';

/** Milliseconds after which the tabs begin without the screens that were open. */
const patience = 5000;

/**
 * Keeps the open screens of the tabs, and finds them again at the next start. A tab that had to begin without them gets them
 * back when they can be had; until then they stay stored as they are.
 */
export class OpenScreens {
  private readonly tabSet = inject(TabSet);
  private readonly stateService = inject(StateService);
  private readonly logger = inject(LoggerService);
  private readonly pages = inject(PAGES);

  /** Absent until they were read. */
  private stored?: NavStacks;
  /** Settles when what was stored is known. */
  readonly known = this.read();
  private readonly awaited = Promise.race([this.known, new Promise((late) => setTimeout(late, patience))]);
  /** The tabs that have begun without. */
  private readonly owed = new Set<number>();
  private readonly returning = new InTurn();

  constructor() {
    this.tabSet.changed$.pipe(takeUntilDestroyed()).subscribe((index) => void this.save(index));
    this.tabSet.entered$.pipe(takeUntilDestroyed()).subscribe(() => this.bringAllBack());
    void this.known.then(() => this.bringAllBack());
  }

  /** The screens with which a tab begins: `chosen` says which, by those that were open in it. */
  async initial(index: number, chosen: (before: NavStackEntry[]) => NavStackEntry[]): Promise<NavStackEntry[]> {
    const name = nameOf(index);
    if (!name) return chosen([]);
    await this.awaited;
    const before = this.screensBefore(name);
    const screens = before && chosen(before);
    if (!screens || !(await this.canOpen(screens.at(-1)!))) {
      this.owed.add(index);
      return chosen([]);
    }
    this.owed.delete(index);
    return screens;
  }

  /** Without a network its code may not be there. */
  private async canOpen({ page }: NavStackEntry): Promise<boolean> {
    try {
      await this.pages[page]?.load();
      return true;
    } catch (e) {
      this.logger.error(e);
      return false;
    }
  }

  /** What can't be read isn't nothing: goes on until it has succeeded. */
  private async read(): Promise<void> {
    for (let pause = 500; !this.stored; pause *= 2) {
      try {
        this.stored = await this.stateService.getSavedNavStacks();
      } catch (e) {
        this.logger.error(e);
        await new Promise((over) => setTimeout(over, pause));
      }
    }
  }

  /** Each knows by `saved` that it was open before. */
  private screensBefore(name: StackName): NavStackEntry[] | undefined {
    return this.stored?.[name].map(({ page, params }) => ({ page, params: { ...params, saved: true } }));
  }

  private async save(index: number): Promise<void> {
    const name = nameOf(index);
    if (!name) return;
    if (this.owed.has(index)) await this.bringBack(index);
    if (this.owed.has(index)) return;
    const screens = (await this.tabSet.stack(index)).screens();
    await this.stateService
      .saveNavStack(
        name,
        screens.map(({ page, params }) => ({ page, params })),
      )
      .catch((e: unknown) => this.logger.error(e));
  }

  private bringAllBack(): void {
    for (const index of this.owed) void this.bringBack(index);
  }

  /** Below what the user has opened since. Not before his eyes, while he is at work on the tab's first screen. */
  private async bringBack(index: number): Promise<void> {
    const before = this.screensBefore(nameOf(index)!);
    if (!before) return;
    const step = async () => {
      const stack = await this.tabSet.stack(index);
      const seen = () => this.tabSet.selected() === index && stack.screens().length === 1;
      if (seen() || !this.owed.has(index)) return;
      const [begun, ...opened] = stack.screens();
      const missing = before.filter((screen) => !opened.some((open) => sameText(index, open, screen)));
      let wanted = false;
      // He may have come to it while their code was on its way.
      await stack.insert(0, missing, false, () => (wanted = !seen()));
      if (!wanted) return;
      this.owed.delete(index);
      await begun.close(false);
    };
    await this.returning.run(step).catch((e: unknown) => this.logger.error(e));
  }
}

const nameOf = (index: number): StackName | undefined => stackNames.find((name) => name === tabs[index].key);

/** Whether two screens of a tab show the same text. */
export function sameText(index: number, one: NavStackEntry, other: NavStackEntry): boolean {
  const { key } = tabs[index];
  const text = ({ params }: NavStackEntry) =>
    unitKey(key as CategoryKey, params['moduleId'], params as unknown as ContentParams);
  return one.page === `${key}-read` && other.page === one.page && text(one) === text(other);
}
