import type { ContentParams } from '../services/content-address';
import type { LoggerService } from '../services/logger';
import type { SqliteDatabase } from '../services/storage/sqlite';
import type { ModuleDatabase } from './module-database';
import type { ModuleRecord } from './module-record';
import { InTurn } from '../services/in-turn';
import { once } from '../services/once';
import type { ModuleFiles } from './open-files';
import type { ReaderApi } from './reader-api';

/** An entry of the user's history, with its category's address; the last two are set when its content is there. */
export interface HistoryEntry {
  moduleId: number;
  verseNumber?: number | string;
  reference?: string;
  contentParams?: Partial<ContentParams>;
}

/** Where a category's modules come from: the files installed here, or the online reader API. */
export abstract class ModuleSource<Module extends ModuleDatabase, Meta = unknown> {
  /** In their listing order. */
  getModules = once(() => this.list());
  private readonly opened = new Map<number, Promise<Module>>();
  /** While a module's files change, nobody opens any. */
  private readonly changing = new InTurn();

  protected abstract list(): Promise<ModuleRecord[]>;
  protected abstract open(id: number): Promise<Module>;
  /** The titles of the modules and of their entries. */
  abstract readMeta(modules: ModuleRecord[]): Promise<Map<number, Meta>>;
  abstract getHistoryEntriesReferences(entries: HistoryEntry[]): Promise<HistoryEntry[]>;

  /** One shared object per module. */
  getModule(id: number): Promise<Module> {
    let module = this.opened.get(id);
    if (!module) {
      module = this.changing.idle().then(() => this.open(id));
      this.opened.set(id, module);
      module.catch(() => {
        if (this.opened.get(id) === module) this.opened.delete(id);
      });
    }
    return module;
  }

  openedModule(id: number): Promise<Module> | undefined {
    return this.opened.get(id);
  }

  forgetModules(): void {
    this.getModules = once(() => this.list());
  }

  /** Another window has changed the files of these modules, or of any. */
  async filesChanged(ids: Iterable<number> = this.opened.keys()): Promise<void> {
    for (const id of [...ids]) await this.changeFiles(id, async () => {});
    this.forgetModules();
  }

  /** Closes the module and changes its files. Who asks for it meanwhile waits, and gets the new one. */
  async changeFiles(id: number, change: () => Promise<void>): Promise<void> {
    const before = this.opened.get(id);
    this.opened.delete(id);
    try {
      await this.changing.run(async () => {
        const module = await before?.catch(() => undefined);
        await module?.close();
        await change();
      });
    } finally {
      this.forgetModules();
    }
  }
}

/** Installed modules, as the app's catalogue or a folder on a server keeps them. */
export interface ModuleShelf {
  list(): Promise<ModuleRecord[]>;
  openFiles(id: number): Promise<ModuleFiles>;
  /** The one that is fetched apart; nothing when the module has none. */
  openExtraFile?(id: number): Promise<SqliteDatabase | undefined>;
}

export abstract class InstalledSource<Module extends ModuleDatabase, Meta = unknown> extends ModuleSource<
  Module,
  Meta
> {
  constructor(
    protected readonly shelf: ModuleShelf,
    protected readonly logger: LoggerService,
  ) {
    super();
  }

  protected list(): Promise<ModuleRecord[]> {
    return this.shelf.list();
  }

  async getHistoryEntriesReferences(entries: HistoryEntry[]): Promise<HistoryEntry[]> {
    const visited = new Set(entries.map(({ moduleId }) => moduleId));
    await this.fromEach(async (module) => {
      const own = entries.filter(({ moduleId }) => moduleId === module.id);
      await this.addReferences(module, own);
    }, visited);
    return entries;
  }

  /** What the modules answer that have an answer, or some of them. A damaged module must not hide the others. */
  protected async fromEach<Answer extends object>(
    ask: (module: Module) => Promise<Answer | undefined | void>,
    some?: ReadonlySet<number>,
  ): Promise<(Answer & { moduleInfo: ModuleRecord })[]> {
    const answers: (Answer & { moduleInfo: ModuleRecord })[] = [];
    for (const moduleInfo of await this.getModules()) {
      if (some && !some.has(moduleInfo.id)) continue;
      try {
        const answer = await ask(await this.getModule(moduleInfo.id));
        if (answer) answers.push({ moduleInfo, ...answer });
      } catch (e) {
        this.logger.error(e);
      }
    }
    return answers;
  }

  protected abstract addReferences(module: Module, entries: HistoryEntry[]): Promise<void>;
}

export abstract class OnlineSource<Module extends ModuleDatabase, Meta = unknown> extends ModuleSource<Module, Meta> {
  constructor(protected readonly api: ReaderApi) {
    super();
  }

  protected list(): Promise<ModuleRecord[]> {
    return this.api.modules();
  }

  async getHistoryEntriesReferences(entries: HistoryEntry[]): Promise<HistoryEntry[]> {
    const completed: HistoryEntry[] = [];
    // The entries travel in the address, which servers limit to 8 or 16 kB.
    for (let at = 0; at < entries.length; at += 20) {
      const part = JSON.stringify(entries.slice(at, at + 20));
      completed.push(...(await this.api.ask<HistoryEntry[]>([], `history=${encodeURIComponent(part)}`)));
    }
    return completed;
  }
}
