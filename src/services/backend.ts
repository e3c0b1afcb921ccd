import type { Runtime } from '../platform/runtime';
import { buildSettings } from './build-settings';

/** Base addresses of the online side; each ends in "/". */
export class BackendService {
  readonly https: boolean;

  constructor(private readonly runtime: Runtime) {
    this.https = usesHttps(runtime);
  }

  /** The app's own packages come from there: always the safe way, but on this machine. */
  homeURL = () => this.base(buildSettings.homeHost, '', true);
  cloudExtURL = () => this.base(buildSettings.cloudHost, 'ext/');
  cloudExportURL = () => this.base(buildSettings.cloudHost, 'export/');
  cloudReaderMobileURL = () => this.base(buildSettings.cloudHost, 'ext/readermobile/');
  cloudReaderOnlineURL = () => this.base(buildSettings.cloudHost, 'ext/readeronline/');
  /** As safe. */
  cloudRelayURL = () => this.base(buildSettings.cloudHost, 'readerserver/', true);
  subscribeURL = () => `${this.base(buildSettings.cloudHost, 'lists/', true)}?p=subscribe&id=1`;
  readerURL = () => this.base(buildSettings.readerHost);

  downloadsURL = () => this.link(buildSettings.downloadsHost);
  knowledgeBaseURL = () => this.link(buildSettings.knowledgeBaseHost);

  /** What the browser opens by itself is always safe, unless this very page's server has it. */
  private link(host: string): string {
    return this.ownServer(host) || isThisMachine(host) ? this.base(host) : `https://${host}/`;
  }

  private base(built: string, path = '', https = this.https): string {
    const host = this.runtime.online ?? this.ownServer(built) ?? built;
    return `${https && !isThisMachine(host) ? 'https' : 'http'}://${host}/${path}`;
  }

  /** A library serves the web edition and its texts, on whichever host, port and path, unless the build names another one. */
  private ownServer(built: string): string | undefined {
    return this.runtime.setting === 'web' && isThisMachine(built) ? this.runtime.pageHost : undefined;
  }
}

export const isThisMachine = (host: string) => /^(localhost|127\.0\.0\.1|\[::1\])([:/]|$)/.test(host);

/** Android up to 7.0 doesn't know the certificates in use today. */
function usesHttps({ setting, secure, systemVersion }: Runtime): boolean {
  if (setting === 'web') return secure;
  return setting !== 'android' || parseFloat(systemVersion) > 7;
}
