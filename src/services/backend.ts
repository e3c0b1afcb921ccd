import type { Runtime } from '../platform/runtime';
import { buildSettings } from './build-settings';

/** Base addresses of the online side; each ends in "/". */
export class BackendService {
  readonly https: boolean;

  constructor(private readonly runtime: Runtime) {
    this.https = usesHttps(runtime);
  }

  homeURL = () => this.base(buildSettings.homeHost);
  cloudExtURL = () => this.base(buildSettings.cloudHost, 'ext/');
  cloudExportURL = () => this.base(buildSettings.cloudHost, 'export/');
  cloudReaderMobileURL = () => this.base(buildSettings.cloudHost, 'ext/readermobile/');
  cloudReaderOnlineURL = () => this.base(buildSettings.cloudHost, 'ext/readeronline/');
  readerURL = () => this.base(buildSettings.readerHost);

  private base(built: string, path = ''): string {
    const host = this.runtime.online ?? built;
    const onThisMachine = /^(localhost|127\.0\.0\.1|\[::1\])(:|$)/.test(host);
    return `${this.https && !onThisMachine ? 'https' : 'http'}://${host}/${path}`;
  }
}

/** Android up to 7.0 doesn't know the certificates in use today. */
function usesHttps({ setting, secure, systemVersion }: Runtime): boolean {
  if (setting === 'web') return secure;
  return setting !== 'android' || parseFloat(systemVersion) > 7;
}
