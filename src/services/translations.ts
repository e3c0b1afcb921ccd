import { Subject } from 'rxjs';
import { xhrGet } from '../platform/requests';
import { once } from './once';
import type { SettingsService } from './settings';

export interface InterfaceLanguage {
  abbr: string;
  title: string;
}

async function file(name: string) {
  const answer = await xhrGet(`assets/i18n/${name}.json`);
  // Some servers write their errors as JSON, too.
  if (answer.status >= 400) throw new Error(`${name}.json can't be had: the server answered ${answer.status}`);
  return answer.json();
}

/** Every text that the interface shows, by key, in the language chosen. */
export class I18nService {
  activeLanguage: string;
  /** The loaded table. Its first 18 keys are the titles of the tabs, in their order. */
  translation: Record<string, string> = {};
  private readonly languageChanged = new Subject<string>();
  readonly languageChanged$ = this.languageChanged.asObservable();
  private readonly tables = new Map<string, () => Promise<Record<string, string>>>();
  private requests = 0;
  private loaded = 0;

  constructor(settingsService: SettingsService) {
    this.activeLanguage = settingsService.getConfigs().uiLanguage;
    this.setTranslation(this.activeLanguage).catch(() =>
      // A language that can't be had must not leave the interface without any text.
      this.setTranslation('en').catch((e: unknown) => console.error(e)),
    );
  }

  get(key: string): string | undefined {
    return this.translation[key];
  }

  /** A table requested earlier never replaces one requested later. */
  async setTranslation(language: string): Promise<void> {
    const request = ++this.requests;
    const table = await this.table(language);
    if (request < this.loaded) return;
    this.loaded = request;
    this.activeLanguage = language;
    this.translation = table;
    this.languageChanged.next(language);
  }

  private table(language: string): Promise<Record<string, string>> {
    let table = this.tables.get(language);
    if (!table) this.tables.set(language, (table = once(() => file(language))));
    return table();
  }

  /** The languages that the interface offers, in their order. */
  async getLanguages(): Promise<InterfaceLanguage[]> {
    return Object.entries<string>(await file('languages')).map(([abbr, title]) => ({ abbr, title }));
  }

  /** Names of the languages that content can have, by code. */
  getContentLanguages(): Promise<Record<string, string>> {
    return file('content');
  }
}
