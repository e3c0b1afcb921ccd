import { xhrGet } from '../platform/requests';
import type { BackendService } from '../services/backend';
import type { CategoryKey } from '../services/content-address';
import type { SearchFlags } from '../services/search-text';
import { parseLongAnswer } from './long-answers';
import { NotThere } from './module-database';
import type { ModuleRecord } from './module-record';

/** An address' answer; only one with status 200 counts. */
async function answerOf(address: string): Promise<string> {
  const { status, body } = await xhrGet(address);
  if (status === 404) throw new NotThere('The online side has no such text');
  if (status !== 200) throw new Error(`The answer has status ${status}`);
  return body;
}

export async function requestJson<T>(address: string): Promise<T> {
  return JSON.parse(await answerOf(address)) as T;
}

/** A list of the online side; whatever else comes as JSON is a failure. */
export async function requestList<T>(address: string): Promise<T[]> {
  const list = await requestJson<T[]>(address);
  if (!Array.isArray(list)) throw new Error('The answer is no list');
  return list;
}

/** What of a module every screen shows. */
const isModule = (entry: any): entry is ModuleRecord =>
  Number.isSafeInteger(entry?.id) &&
  typeof entry.title === 'string' &&
  typeof entry.language === 'string' &&
  (!entry.languages || Array.isArray(entry.languages));

/** A list of modules, without those of its entries that are none. */
export async function requestModules(address: string): Promise<ModuleRecord[]> {
  const list = await requestList<unknown>(address);
  return list.filter((entry): entry is ModuleRecord => {
    const usable = isModule(entry);
    if (!usable) console.warn('Not a module:', entry);
    return usable;
  });
}

export type AddressPart = number | string;

/** The online side's answers about the texts of one category, for the web edition. */
export class ReaderApi {
  constructor(
    private readonly backendService: BackendService,
    readonly category: CategoryKey,
  ) {}

  /** The parts follow the category in the path; the query is already encoded. */
  ask<T>(parts: AddressPart[], query = ''): Promise<T> {
    return requestJson<T>(this.address(parts, query));
  }

  /** Asks for the hits of a search, and reads them in pieces that leave the screen free. `more` is already encoded. */
  async search<T>(
    module: number,
    flags: SearchFlags,
    text: string,
    filter: AddressPart[],
    read: (hit: any) => unknown,
    more = '',
  ): Promise<T> {
    const letters = ['E' as const, 'P' as const].filter((flag) => flags.has(flag)).join('');
    const books = filter.length ? `&books=${filter.map(encodeURIComponent).join(',')}` : '';
    const query = `search=${encodeURIComponent(text)}&flags=${letters}${books}${more}`;
    return parseLongAnswer<T>(await answerOf(this.address([module], query)), read);
  }

  list<T>(parts: AddressPart[]): Promise<T[]> {
    return requestList<T>(this.address(parts, ''));
  }

  modules(): Promise<ModuleRecord[]> {
    return requestModules(this.address([], ''));
  }

  private address(parts: AddressPart[], query: string): string {
    const path = [this.category, ...parts].map(encodeURIComponent).join('/');
    return this.backendService.cloudReaderOnlineURL() + path + (query && `?${query}`);
  }
}
