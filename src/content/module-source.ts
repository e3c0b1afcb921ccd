import type { LoggerService } from '../services/logger';
import type { ModuleDatabase, ModuleFiles } from './module-database';
import type { ModuleRecord } from './module-record';
import type { ReaderApi } from './reader-api';

/** Where a category's modules come from: the files installed here, or the online reader API. */
export abstract class ModuleSource<Module extends ModuleDatabase> {
  private modules?: Promise<ModuleRecord[]>;
  private readonly opened = new Map<number, Promise<Module>>();
  /** While a module's files change, nobody opens any. */
  private changing: Promise<unknown> = Promise.resolve();

  protected abstract list(): Promise<ModuleRecord[]>;
  protected abstract open(id: number): Promise<Module>;

  /** In their listing order; read once, and again after a change. */
  getModules(): Promise<ModuleRecord[]> {
    if (!this.modules) {
      const modules = this.list();
      this.modules = modules;
      modules.catch(() => {
        if (this.modules === modules) this.modules = undefined;
      });
    }
    return this.modules;
  }

  /** One shared object per module. */
  getModule(id: number): Promise<Module> {
    let module = this.opened.get(id);
    if (!module) {
      module = this.changing.then(() => this.open(id));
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
    this.modules = undefined;
  }

  /** Closes the module and changes its files. Who asks for it meanwhile waits, and gets the new one. */
  async changeFiles(id: number, change: () => Promise<void>): Promise<void> {
    const before = this.opened.get(id);
    this.opened.delete(id);
    const changed = (async () => {
      const module = await before?.catch(() => undefined);
      await module?.close();
      await change();
    })();
    this.changing = changed.catch(() => {});
    await changed.finally(() => this.forgetModules());
  }
}

/** Installed modules, as the app's catalogue or a folder on a server keeps them. */
export interface ModuleShelf {
  list(): Promise<ModuleRecord[]>;
  openFiles(id: number): Promise<ModuleFiles>;
}

export abstract class InstalledSource<Module extends ModuleDatabase> extends ModuleSource<Module> {
  constructor(
    protected readonly shelf: ModuleShelf,
    protected readonly logger: LoggerService,
  ) {
    super();
  }

  protected list(): Promise<ModuleRecord[]> {
    return this.shelf.list();
  }
}

export abstract class OnlineSource<Module extends ModuleDatabase> extends ModuleSource<Module> {
  constructor(protected readonly api: ReaderApi) {
    super();
  }

  protected list(): Promise<ModuleRecord[]> {
    return this.api.list();
  }
}
