import type Sqlite from 'better-sqlite3';
import type { ModuleAbout } from '../module-about';

export interface SampleModule {
  /** As the app names them, the main one first. */
  files: string[];
  about: Omit<ModuleAbout, 'lastmodified'>;
  /** Files that it is made of. */
  inputs: string[];
  /** Fills one empty database for each of `files`. */
  write: (...databases: Sqlite.Database[]) => void;
}
