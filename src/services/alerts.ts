import { xhrGet } from '../platform/requests';
import type { Runtime } from '../platform/runtime';
import type { StoredValues } from '../platform/values';
import type { BackendService } from './backend';
import { readChangelog } from './changelog';
import { localTime } from './time';

export interface Alert {
  id: number | string;
  /** Date and time as the reader sees it. */
  submitted: string;
  /** Markup by interface language. */
  text: Partial<Record<string, string>>;
}

const platforms = { web: 'browser', desktop: 'electron', android: 'android', ios: 'ios' };

/** The maker's news for this version of the app. */
export class AlertsService {
  constructor(
    private readonly runtime: Runtime,
    private readonly backendService: BackendService,
    private readonly values: StoredValues,
  ) {}

  async unread(): Promise<Alert[]> {
    const query = new URLSearchParams({
      software: 'reader',
      platform: platforms[this.runtime.setting],
      version: (await readChangelog()).currentVersion,
      read: this.values.get('homeAlertsRead') ?? '',
    });
    const answer = await xhrGet(`${this.backendService.cloudExtURL()}alerts?${query}`);
    const alerts = answer.status === 200 ? (answer.json() as unknown) : undefined;
    if (!Array.isArray(alerts)) throw new Error(`The alerts can't be had: the server answered ${answer.status}`);
    return alerts.map((alert: { submitted: number }) => ({ ...alert, submitted: localTime(alert.submitted) }) as Alert);
  }

  markAsRead(id: Alert['id']): void {
    const read = this.values.get('homeAlertsRead');
    this.values.set('homeAlertsRead', read === null ? String(id) : `${read},${id}`);
  }
}
