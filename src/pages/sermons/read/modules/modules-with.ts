import type { ModuleRecord } from '../../../../content/module-record';
import type { SermonTranslationEntry } from '../../../../content/sermons/sermon-module';
import type { SermonService } from '../../../../content/sermons/sermon-service';
import type { LoggerService } from '../../../../services/logger';

/** The modules that have a sermon of one date. */
export interface Holders {
  modules: { module: ModuleRecord; translations: SermonTranslationEntry[] }[];
  /** Whether these have it can't be told: their files are damaged, or the network is gone. */
  unreadable: ModuleRecord[];
}

/** Asks all modules at once, and goes on without those that can't be read. Fails only when none can. */
export async function modulesWith(service: SermonService, datetime: string, logger: LoggerService): Promise<Holders> {
  const modules = await service.getModules();
  const answers = await Promise.allSettled(
    modules.map(async ({ id }) => (await service.getModule(id)).getSermonTranslations(datetime)),
  );
  const holders: Holders = { modules: [], unreadable: [] };
  for (const [index, answer] of answers.entries()) {
    const module = modules[index];
    if (answer.status === 'rejected') {
      logger.error(answer.reason);
      holders.unreadable.push(module);
    } else if (answer.value.length) holders.modules.push({ module, translations: answer.value });
  }
  if (!holders.modules.length && holders.unreadable.length) throw new Error('No module can be read');
  return holders;
}
