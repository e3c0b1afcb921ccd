import { inject, type Signal, signal } from '@angular/core';
import { BibleService } from '../../../content/bible/bible-service';
import type { ModuleRecord } from '../../../content/module-record';
import { LoggerService } from '../../../services/logger';

/** The Bibles of a dialog that can do without them: empty until they are read, and when they can't be. */
export function bibleModules(): Signal<readonly ModuleRecord[]> {
  const modules = signal<readonly ModuleRecord[]>([]);
  const logger = inject(LoggerService);
  inject(BibleService)
    .getModules()
    .then(
      (read) => modules.set(read),
      (e: unknown) => logger.error(e),
    );
  return modules;
}
