import type { SqliteDatabase } from '../../services/storage/sqlite';
import { closeFiles } from '../open-files';
import type { ReaderApi } from '../reader-api';

/** A JPEG picture in Base64, for one key of a song. */
export interface Musicsheet {
  key: string;
  musicsheet: string;
}

/** The music sheets of one songbook. */
export interface Musicsheets {
  readonly available: boolean;
  read(song: number): Promise<Musicsheet[]>;
  open(): Promise<void>;
  close(): Promise<void>;
}

/** From a file of their own, which comes and goes while the songbook is in use. */
export class InstalledMusicsheets implements Musicsheets {
  private db?: SqliteDatabase;

  /** Opens the file, or nothing when there is none. */
  constructor(private readonly openFile: () => Promise<SqliteDatabase | undefined>) {}

  get available(): boolean {
    return this.db !== undefined;
  }

  read(song: number): Promise<Musicsheet[]> {
    return this.db!.all<Musicsheet & Record<string, unknown>>(
      "SELECT key, musicsheet FROM musicsheets WHERE number = ? AND key <> '' AND musicsheet <> '' ORDER BY rowid",
      [song],
    );
  }

  async open(): Promise<void> {
    this.db ??= await this.openFile();
  }

  async close(): Promise<void> {
    const db = this.db;
    this.db = undefined;
    if (db) await closeFiles({ db });
  }
}

export class OnlineMusicsheets implements Musicsheets {
  constructor(
    readonly available: boolean,
    private readonly id: number,
    private readonly api: ReaderApi,
  ) {}

  read(song: number): Promise<Musicsheet[]> {
    return this.api.ask<Musicsheet[]>([this.id, song], 'musicsheets');
  }

  async open(): Promise<void> {}
  async close(): Promise<void> {}
}
