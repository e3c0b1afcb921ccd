import { Databases } from '../databases';
import { DeviceLog, Power } from '../device';
import { Files } from '../files';
import { OutputServer } from '../presenting';
import { Updater } from '../updater';

const absent = () => Promise.reject<never>(new Error("A browser's page can't do this"));

export class NoDatabases extends Databases {
  readonly available = false;
  open = absent;
  delete = absent;
  copy = absent;
}

export class NoFiles extends Files {
  readonly available = false;
  exists = absent;
  read = absent;
  write = absent;
  remove = absent;
  move = absent;
  download = absent;
  isDatabase = absent;
  address(): string {
    throw new Error('The web edition keeps no files');
  }
}

/** Whoever opens the page has the newest one. */
export class NoUpdater extends Updater {
  check = absent;
  download = absent;
  install = absent;
  installPackage = absent;
}

export class NoOutputServer extends OutputServer {
  readonly available = false;
  start = absent;
  stop = absent;
  show(): void {}
  async addresses(): Promise<string[]> {
    return [];
  }
}

/** A browser has no log that outlives the page. */
export class NoLog extends DeviceLog {
  error(): void {}
}

/** A browser keeps a machine awake only through its screen. */
export class NoPower extends Power {
  keepAwake(): void {}
}
