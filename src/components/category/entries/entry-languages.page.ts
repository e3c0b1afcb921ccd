import { computed, Directive, inject } from '@angular/core';
import type { NumberedEntriesService } from '../../../content/entries/entry-service';
import type { AnyEntryModule } from '../../../content/entries/entry-sources';
import type { EntryRow } from '../../../content/entries/entry-texts';
import { NotThere } from '../../../content/module-database';
import { addressFields } from '../../../services/content-address';
import { StatisticsService } from '../../../usercontent/read-marks';
import { ContentScreen } from '../content-screen';
import type { LanguageRow } from '../language-list';

interface Languages {
  entries: EntryRow[];
  read: ReadonlySet<string>;
}

/** The languages of one song or poem. */
@Directive()
export abstract class EntryLanguagesPage extends ContentScreen<Languages> {
  private readonly readMarks = inject(StatisticsService);
  /** In the language that the listing showed. */
  readonly title = computed(() => {
    const { params } = this.screen;
    const entries = this.content()?.entries ?? [];
    const shown = entries.find((row) => row.language_code === params[addressFields[this.category][1]]) ?? entries[0];
    return `${this.number} - ${shown?.title ?? params['songTitle'] ?? params['poemTitle'] ?? ''}`;
  });
  readonly rows = computed<LanguageRow[] | undefined>(() => {
    const { entries, read } = this.content() ?? {};
    return entries?.map(({ language_code: code, title, audiourl }) => ({ code, title, audio: !!audiourl, read: read!.has(code) })); // prettier-ignore
  });

  constructor(private readonly service: NumberedEntriesService<AnyEntryModule>) {
    super(service);
  }

  private get category() {
    return this.service.category as 'songs' | 'poems';
  }

  private get number(): number {
    return this.screen.params[addressFields[this.category][0]];
  }

  /** All languages, not just the one that the listing showed. */
  protected override place(): object {
    return { [addressFields[this.category][0]]: this.number };
  }

  protected async read(): Promise<Languages> {
    const module = await this.service.getModule(this.activeModuleId);
    const place = [this.activeModuleId, this.number] as const;
    const [entries, read] = await Promise.all([
      module.rowsOf(this.number),
      this.category === 'songs'
        ? this.readMarks.getSongsReadLanguages(...place)
        : this.readMarks.getPoemsReadLanguages(...place),
    ]);
    if (!entries.length) throw new NotThere(`Module ${this.activeModuleId} has no number ${this.number}`);
    return { entries, read };
  }

  /** "all" shows them one after the other. */
  async goToEntry(code: string): Promise<void> {
    const { entries } = this.content()!;
    const module = await this.service.getModule(this.activeModuleId);
    const entry = entries.find((row) => row.language_code === code) ?? entries[0];
    const address = { ...module.addressOf(entry), moduleId: this.activeModuleId };
    await this.screen.push(
      `${this.category}-read`,
      code === 'all' ? { ...address, displayAllLanguages: true } : address,
    );
  }
}
