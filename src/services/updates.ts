import { Subject } from 'rxjs';
import type { Files } from '../platform/files';
import { xhrGet } from '../platform/requests';
import type { Runtime } from '../platform/runtime';
import type { Updater } from '../platform/updater';
import type { StoredValues } from '../platform/values';
import type { BackendService } from './backend';
import { readChangelog } from './changelog';
import { once } from './once';

/** Null while nothing is going on. */
export type UpdateStatus = null | 'checking' | 'available' | 'downloading' | 'downloaded';

interface PublishedVersion {
  currentVersion: string;
  /** Invites to the beta test on iOS. */
  testFlightLink?: string;
}

/** Tells whether there is a newer version of the app, and brings it in. */
export class UpdatesService {
  private status: UpdateStatus = null;
  readonly updateAvailable = new Subject<boolean>();
  readonly updateAvailable$ = this.updateAvailable.asObservable();
  readonly updateDownloaded = new Subject<void>();
  readonly updateDownloaded$ = this.updateDownloaded.asObservable();
  readonly updateError = new Subject<string>();
  readonly updateError$ = this.updateError.asObservable();

  constructor(
    private readonly runtime: Runtime,
    private readonly backendService: BackendService,
    private readonly updater: Updater,
    private readonly files: Files,
    private readonly values: StoredValues,
  ) {}

  /** Whether this device updates the app from within: older phones and other systems do it elsewhere. */
  get updatesItself(): boolean {
    const { setting, systemVersion } = this.runtime;
    return setting === 'desktop' || (setting === 'android' && parseInt(systemVersion, 10) >= 7);
  }

  getUpdateStatus = (): UpdateStatus => this.status;
  getChangelog = readChangelog;
  getAndroidUpdateMeta = () => this.published('android');
  getIosUpdateMeta = () => this.published('ios');

  async checkForUpdates(): Promise<void> {
    await this.step('checking', async () => {
      const available = await this.newerVersion();
      this.status = available ? 'available' : null;
      this.updateAvailable.next(available);
    });
  }

  async downloadUpdate(): Promise<void> {
    await this.step('downloading', async () => {
      if (this.runtime.setting === 'desktop') {
        await this.updater.download();
        this.values.set('firstLaunchAfterUpdate', (await readChangelog()).currentVersion);
      } else {
        await this.files.download(`${this.backendService.homeURL()}svr-android/${androidPackage()}`, androidPackage());
      }
      this.status = 'downloaded';
      this.updateDownloaded.next();
    });
  }

  async installUpdate(): Promise<void> {
    await this.step('downloaded', () =>
      this.runtime.setting === 'desktop' ? this.updater.install() : this.updater.installPackage(androidPackage()),
    );
  }

  /** Whether this is the first run of a version that was installed from within; all who ask in this run get the same. */
  readonly firstLaunchAfterUpdate = once(async (): Promise<boolean> => {
    const before = this.values.get('firstLaunchAfterUpdate');
    if (before === null) return false;
    const { currentVersion } = await readChangelog();
    this.values.remove('firstLaunchAfterUpdate');
    return before !== currentVersion;
  });

  /** A failure leads back to the beginning, and says so. */
  private async step(status: UpdateStatus, work: () => Promise<void>): Promise<void> {
    this.status = status;
    try {
      await work();
    } catch (e) {
      this.status = null;
      this.updateError.next(String(e));
    }
  }

  private async newerVersion(): Promise<boolean> {
    const { setting } = this.runtime;
    if (setting === 'desktop') return (await this.updater.check()) !== undefined;
    if (setting === 'web') return false;
    const [own, published] = await Promise.all([readChangelog(), this.published(setting)]);
    return own.currentVersion !== published.currentVersion;
  }

  private async published(system: 'android' | 'ios'): Promise<PublishedVersion> {
    const answer = await xhrGet(`${this.backendService.readerURL()}assets/${system}.json`);
    if (answer.status !== 200) throw new Error(`${system}.json can't be had: the server answered ${answer.status}`);
    return answer.json() as PublishedVersion;
  }
}

/** By the web view that the app runs in. */
function androidPackage(): string {
  if (!navigator.userAgent.includes('Crosswalk')) return 'app-release.apk';
  return navigator.platform === 'Linux i686' ? 'app-x86-release.apk' : 'app-armv7-release.apk';
}
