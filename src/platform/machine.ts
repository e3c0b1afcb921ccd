import type { Databases } from './databases';
import type { AppLife, DeviceLog, Display, Power, ScreenKeyboard, SplashScreen, SystemBrowser } from './device';
import type { Files } from './files';
import { HostConnection } from './host/connection';
import { hostAddress, servedPageElement } from './host/contract';
import { HostDatabases } from './host/databases';
import { HostBrowser, HostLog, HostPower } from './host/device';
import { HostFiles } from './host/files';
import { HostOutputServer } from './host/output-server';
import { HostUpdater } from './host/updater';
import { HostValues } from './host/values';
import type { Media, MediaControls } from './media';
import type { Network } from './network';
import type { OutputServer } from './presenting';
import type { Runtime, ServedPage } from './runtime';
import type { Sharing } from './sharing';
import type { Updater } from './updater';
import type { StoredValues } from './values';
import { NoDatabases, NoFiles, NoLog, NoOutputServer, NoPower, NoUpdater } from './web/absent';
import { PageLife } from './web/app-life';
import { PageDisplay } from './web/display';
import { PageMedia } from './web/media';
import { SessionControls } from './web/media-controls';
import { PageNetwork } from './web/network';
import { FocusKeyboard, NoKeyboard } from './web/screen-keyboard';
import { PageSharing } from './web/sharing';
import { PageSplashScreen } from './web/splash-screen';
import { PageBrowser } from './web/system-browser';
import { BrowserValues } from './web/values';

/** Everything that the app asks of what it runs on. */
export interface Machine {
  runtime: Runtime;
  /**
   * Kept by the browser on the web, otherwise by the process behind the window, which sends them
   * along with the page.
   */
  values: StoredValues;
  databases: Databases;
  files: Files;
  log: DeviceLog;
  power: Power;
  systemBrowser: SystemBrowser;
  display: Display;
  splash: SplashScreen;
  /**
   * Learns through a promise that the process has ended; on the web that promise never settles, as
   * there is no process to lose.
   */
  life: AppLife;
  /**
   * Only the phone settings, android and ios, get one that does something.
   */
  keyboard: ScreenKeyboard;
  media: Media;
  mediaControls: MediaControls;
  sharing: Sharing;
  output: OutputServer;
  updater: Updater;
  network: Network;
}

/** Called once, at start. */
export function machine(): Machine {
  const page = servedPage();
  // Just one of the two facility functions is called, so the web edition never opens a socket. The
  // page's host is its folder without the scheme and the closing slash: a page at
  // localhost:4000/app/index.html gives localhost:4000/app.
  return {
    runtime: {
      setting: page.setting,
      online: page.online,
      systemVersion: page.systemVersion ?? '',
      environment: environment(page),
      pageHost: new URL('.', document.baseURI).href.replace(/^\w+:\/\/|\/$/g, ''),
      secure: location.protocol === 'https:',
    },
    ...(page.setting === 'web' ? webFacilities() : hostFacilities(page)),
    display: new PageDisplay(),
    splash: new PageSplashScreen(),
    keyboard: page.setting === 'android' || page.setting === 'ios' ? new FocusKeyboard() : new NoKeyboard(),
    media: new PageMedia(),
    mediaControls: new SessionControls(),
    sharing: new PageSharing(page.setting),
    network: new PageNetwork(),
  };
}

/**
 * The web gives the browser's user agent, the desktop the system text that was served or an empty
 * one. A phone puts its setting in front: ["android","mobile"], a space, then the user agent.
 */
function environment({ setting, system }: ServedPage): string {
  if (setting === 'web') return navigator.userAgent;
  return setting === 'desktop' ? (system ?? '') : `${JSON.stringify([setting, 'mobile'])} ${navigator.userAgent}`;
}

function servedPage(): ServedPage {
  const text = document.getElementById(servedPageElement)?.textContent;
  // Text that isn't JSON throws here, and the start fails with it.
  return text ? JSON.parse(text) : { setting: 'web' };
}

const webFacilities = () => ({
  values: new BrowserValues(),
  databases: new NoDatabases(),
  files: new NoFiles(),
  log: new NoLog(),
  power: new NoPower(),
  systemBrowser: new PageBrowser(),
  output: new NoOutputServer(),
  updater: new NoUpdater(),
  life: new PageLife(new Promise(() => {})),
});

/**
 * The connection begins to open as soon as it is made. HostValues takes over `valueChanged` in the
 * same run, before a message can arrive. On each later socket the work runs in the order of
 * construction: values first, then power, then output.
 */
function hostFacilities({ values }: ServedPage) {
  const pageAddress = new URL('.', document.baseURI).href;
  // Only the beginning is replaced, so http becomes ws and https becomes wss.
  const socketAddress = new URL(hostAddress, pageAddress).href.replace(/^http/, 'ws');
  const host = new HostConnection(socketAddress);
  return {
    values: new HostValues(host, values),
    life: new PageLife(host.gone),
    databases: new HostDatabases(host),
    files: new HostFiles(host, pageAddress),
    log: new HostLog(host, pageAddress),
    power: new HostPower(host),
    systemBrowser: new HostBrowser(host),
    output: new HostOutputServer(host),
    updater: new HostUpdater(host),
  };
}
