import { categoryKeys, type CategoryKey } from '../src/services/content-address';
import { writeAnswer } from '../src/content/long-answers';
import { NotThere } from '../src/content/module-database';
import type { LoggerService } from '../src/services/logger';
import { serveCategory, type ServedCategory } from './categories';

/** What is asked of a category: "reader" for the reader API, "list", or the name of a kind of changes. */
export interface Question {
  category: CategoryKey;
  kind: string;
  /** What follows in the address, with its slash, and the query. */
  path: string;
  query: string;
}

/** Answers from a folder of module files, which may be replaced at any time by newer ones. */
export class Answering {
  private readonly served: Record<CategoryKey, ServedCategory>;
  private readonly renew: Record<CategoryKey, () => Promise<string>>;

  constructor(data: string, pages: string | undefined, logger: LoggerService) {
    const each = <T>(make: (category: CategoryKey) => T) =>
      Object.fromEntries(categoryKeys.map((category) => [category, make(category)])) as Record<CategoryKey, T>;
    this.served = each((category) => serveCategory[category](data, logger, pages));
    this.renew = each((category) => keepInStep(this.served[category]));
  }

  /** Under which names more than the reader API and the list can be asked. */
  changes = (category: CategoryKey): string[] => Object.keys(this.served[category].changes);

  /** A text that changes with any module of the category. */
  version = (category: CategoryKey): Promise<string> => this.renew[category]();

  /** Text as it stands, everything else as JSON; nothing for what isn't there. */
  async answer({ category, kind, path, query }: Question): Promise<{ text: string; json: boolean } | undefined> {
    await this.renew[category]();
    const { source, reader, changes } = this.served[category];
    const ask = { reader, list: () => source.getModules(), ...changes }[kind]!;
    const found = await ask(path, new URLSearchParams(query)).catch((e: unknown) => {
      if (!(e instanceof NotThere)) throw e;
    });
    if (found === undefined) return undefined;
    return typeof found === 'string' ? { text: found, json: false } : { text: writeAnswer(found), json: true };
  }
}

/** Whoever publishes a module puts new files in the place of the old ones, which are still open. */
function keepInStep({ folder, source }: ServedCategory): () => Promise<string> {
  let known = folder.versions();
  return async () => {
    const before = known;
    known = folder.versions();
    const gone = [...before].filter(([id, version]) => known.get(id) !== version);
    if (gone.length || known.size !== before.size) {
      source.forgetModules();
      await Promise.all(gone.map(([id]) => source.changeFiles(id, async () => {})));
    }
    return JSON.stringify([...known]);
  };
}
