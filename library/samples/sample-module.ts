import type Sqlite from 'better-sqlite3';
import type { CategoryKey } from '../../src/services/content-address';
import type { ModuleAbout } from '../module-about';
import type { ByContent } from '../module-files';
import type { Edition } from './source-text';

export interface SampleModule {
  category: CategoryKey;
  id: number;
  about: Omit<ModuleAbout, 'lastmodified'>;
  /** Files that it is made of. */
  inputs: string[];
  /** Fills the module's empty databases. */
  write: (files: ByContent<Sqlite.Database>, edition: Edition) => void;
  /** What can be heard of it. */
  recordings?: () => SampleRecording[];
}

/** Nobody speaks in the recordings of samples: a tune is hummed. */
export interface SampleRecording {
  entry: string;
  translation: string;
  tune: string;
  /** Seconds of bells before the tune begins. */
  skip?: number;
}
