import type { ContentParams } from '../services/content-address';

/** A module as the online list gives it and as the catalogue of installed modules keeps it. */
export interface ModuleRecord {
  id: number;
  title: string;
  /** Bibles only. */
  shortname?: string;
  /** Two lower-case letters. */
  language: string;
  /** Songbooks and poem books only. */
  languages?: string[];
  /** Begins with the date as YYYY-MM-DD; versions are compared as texts. */
  lastmodified: string;
  entries?: number;
  /** Bytes of all files together; the online list only. */
  size?: number;
  /** The interface languages for which this module is its category's first choice; the web edition only. */
  default?: string[];
  /** Whether a songbook's music sheets are installed too. */
  musicsheets?: boolean;
  /** Set by the home pages on an installed module that has a newer version online, together with that version. */
  refresh?: boolean;
  new?: ModuleRecord;
}

/** With which somebody begins who hasn't chosen: online the one meant for readers of the interface's language. */
export const firstChoice = (modules: readonly ModuleRecord[], language: string): ModuleRecord | undefined =>
  modules.find((module) => module.default?.includes(language)) ?? modules[0];

/** A change of installed content. Without a module it concerns all of the category. */
export interface ContentUpdatedEvent {
  moduleId?: number[];
  type: 'download' | 'update' | 'delete';
  /** The one entry that changed; absent when the whole module did. */
  contentParams?: Partial<ContentParams>;
}

/** A row of the saved recordings: a module, an entry of it, or one translation of an entry. */
export interface MediaListItem {
  id: number | string;
  title: string;
  language?: string;
  /** Something of it is left to save. */
  download: boolean;
  /** Something of it is saved. */
  delete: boolean;
}
