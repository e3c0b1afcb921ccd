import { postForm } from '../platform/requests';
import type { Runtime } from '../platform/runtime';
import type { BackendService } from './backend';
import { readChangelog } from './changelog';
import type { SettingsService } from './settings';

/** A dot or a label more or less decides whether an answer arrives, so this is all that is asked of an address. */
const email =
  /^(([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*)|(".+"))@((\[\d{1,3}\.\d{1,3}\.\d{1,3}\.\d{1,3}\])|(([a-zA-Z\-0-9]+\.)+[a-zA-Z]{2,}))$/;

export const isEmail = (text: string): boolean => email.test(text);

/** The forms with which users write to the maker. */
export class MakerForms {
  /** A message that isn't sent yet: who writes one may have to look something up. */
  draft = { name: '', email: '', message: '' };

  constructor(
    private readonly runtime: Runtime,
    private readonly backendService: BackendService,
    private readonly settingsService: SettingsService,
  ) {}

  /** Fails unless the maker's server has taken it. */
  async send(form: 'help' | 'beta', fields: Record<string, string>): Promise<void> {
    const { setting, environment = '' } = this.runtime;
    const status = await postForm(this.backendService.cloudReaderOnlineURL() + form, {
      ...fields,
      platform: setting === 'web' || setting === 'desktop' ? setting : 'mobile',
      version: (await readChangelog()).currentVersion,
      language: this.settingsService.getConfigs().uiLanguage,
      environment,
    });
    if (status !== 200) throw new Error(`The server answered ${status}`);
  }
}
