import { Databases } from '../databases';
import { DeviceLog, Power } from '../device';
import { Files } from '../files';

const absent = () => Promise.reject<never>(new Error('The web edition keeps no files'));

export class NoDatabases extends Databases {
  readonly available = false;
  open = absent;
  delete = absent;
}

export class NoFiles extends Files {
  readonly available = false;
  exists = absent;
  remove = absent;
  move = absent;
  download = absent;
  isDatabase = absent;
  address(): string {
    throw new Error('The web edition keeps no files');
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
