import type { Databases } from '../../platform/databases';
import { passingName, type Files } from '../../platform/files';
import type { RecordStorage } from '../../services/storage/record-storage';
import { allOrNothing } from '../../services/storage/set-aside';
import { SqliteDatabase } from '../../services/storage/sqlite';
import type { UserContentService } from '../../services/user-content';
import { checkedBackup } from './checked-backup';
import { cleanRows } from './clean-rows';
import { bringIn, recordCount, type Material, type OpenNotes, type Restoring } from './material';
import { missingTraces, sharedVersion, unshared, type SharedVersion } from './note-versions';
import { ObjectMaterial, readObjects } from './object-material';
import { mergeRules, type KnownNote } from './row-rules';
import { readMaterial, SqliteMaterial } from './sqlite-material';
import { isDamaged, withBackupDatabase } from './backup-database';
import { deleteUnassociated, referredModules, type ModuleIds } from './unassociated';
import { backupFile, entryLists, placedLists, type NoteRecord, type UserDataBackup } from './user-data-backup';

/** Makes sure that a service's tables or stores are there, in today's layout. */
export type StorageCheck = RecordStorage['check'];

/** The share that is done, from 0 to 1. */
export type Share = (share: number) => void;

export type RestoreMode = 'merge' | 'overwrite';

const everyList: Restoring['replaced'] = new Set([...placedLists, ...entryLists, 'notes']);
const none: Restoring['replaced'] = new Set();

const nothing = async () => {};

/** All of the user's material at once, for backups and what is done with them. */
export class UserData {
  constructor(
    private readonly userContent: UserContentService,
    private readonly databases: Databases,
    private readonly files: Files,
    private readonly checks: readonly StorageCheck[],
  ) {}

  /** Every record, in the form that the apps and the web edition share. */
  async jsonBackup(): Promise<Blob> {
    const backup = await this.read();
    backup.notes.notes.push(...(await this.giveNotes(backup.notes.notes)));
    return backupFile(backup);
  }

  async read(): Promise<UserDataBackup> {
    await this.ready();
    return cleanRows(
      await (this.userContent.usesDatabase ? this.userContent.transaction(readMaterial) : readObjects()),
    );
  }

  /** `user.db` as it is between two changes. */
  async databaseBackup(): Promise<Blob> {
    await this.ready();
    const copy = passingName('backup.db');
    await this.giveNotes();
    const db = await this.userContent.getDatabase();
    try {
      await db.beginUpgrade(() => this.databases.copy('user.db', copy));
      await this.forgetVersions(copy);
      return await this.files.read(`databases/${copy}`);
    } finally {
      await this.files.remove(`databases/${copy}`);
    }
  }

  /** Takes a parsed JSON backup. All of it comes in or nothing changes. */
  async restoreJson(file: unknown, mode: RestoreMode, share?: Share): Promise<void> {
    const web = !this.userContent.usesDatabase;
    const { backup, hasHistory } = checkedBackup(file, (type) => (web ? type === 1 : Boolean(type)));
    // The apps keep the history that a backup doesn't know of.
    const replaced = hasHistory || web ? everyList : new Set([...everyList].filter((list) => list !== 'history'));
    await this.restore(backup, mode, replaced, share);
  }

  /** Takes a copy of `user.db`, of this version or an older one. */
  async restoreDatabase(file: Blob, mode: RestoreMode, share?: Share): Promise<void> {
    const { files, databases } = this;
    const backup = await withBackupDatabase({ files, databases }, file, readMaterial);
    await this.restore(backup, mode, everyList, share);
  }

  /** As `restoreJson`, for what was checked or comes from the app itself. */
  async bringIn(restoring: Restoring, share: Share = () => {}): Promise<void> {
    await this.ready();
    await cleanRows(restoring.backup);
    const all = recordCount(restoring.backup);
    let count = 0;
    const done = (records: number) => share((count += records) / (all || 1));
    const change = (material: Material) => bringIn(material, restoring, done);
    if (this.userContent.usesDatabase) {
      await this.userContent.transaction((db) => change(new SqliteMaterial(db)));
    } else {
      const material = new ObjectMaterial();
      await allOrNothing(() => change(material), material.see);
    }
  }

  /** Remembers what a backup takes along, and tells the traces of versions that it lacks. */
  private async giveNotes(notes?: readonly NoteRecord[]): Promise<NoteRecord[]> {
    let traces: NoteRecord[] = [];
    const give = async (records: OpenNotes) => {
      const given: readonly (KnownNote | NoteRecord)[] = notes ?? (await records.known()).notes;
      const remembered = await records.versions();
      traces = missingTraces(given, remembered);
      const versions: SharedVersion[] = [];
      for (const note of unshared(given, remembered)) {
        versions.push(sharedVersion('text' in note ? note : await records.read(note.id)));
      }
      await records.write({ categories: [], notes: traces, versions }, () => {});
    };
    try {
      if (this.userContent.usesDatabase) {
        await this.userContent.transaction((db) => new SqliteMaterial(db).notes(give));
      } else await new ObjectMaterial().notes(give);
    } catch (e) {
      // A full disk is a reason more to make a backup.
      console.error(e);
    }
    return traces;
  }

  /** What is remembered of the notes is this device's own. A journal would be left behind by a kill. */
  private async forgetVersions(copy: string): Promise<void> {
    const db = await SqliteDatabase.create(this.databases, copy);
    try {
      await db.batch(['PRAGMA journal_mode = MEMORY', 'DROP TABLE notes_versions']);
    } finally {
      await db.close();
    }
  }

  /** A damaged `user.db` takes no changes any more. It makes way for the backup and stays beside it. */
  private async inPlaceOfDamaged(restore: () => Promise<void>): Promise<void> {
    const [file, aside] = ['databases/user.db', 'databases/damaged-user.db'];
    await this.userContent.closeDatabase(async () => {
      await this.files.move(file, aside);
      await this.files.remove(`${file}-journal`);
    });
    try {
      await restore();
    } catch (e) {
      await this.userContent.closeDatabase(() => this.files.move(aside, file));
      throw e;
    }
  }

  async ready(): Promise<void> {
    for (const check of this.checks) await check(nothing, nothing);
  }

  async referredModules(): Promise<ModuleIds> {
    await this.ready();
    return this.userContent.transaction(referredModules);
  }

  async deleteUnassociated(installed: ModuleIds): Promise<void> {
    await this.ready();
    await this.userContent.transaction((db) => deleteUnassociated(db, installed));
    this.userContent.allChanged();
  }

  private async restore(
    backup: UserDataBackup,
    mode: RestoreMode,
    replaced: Restoring['replaced'],
    share?: Share,
  ): Promise<void> {
    const rules = this.userContent.usesDatabase ? mergeRules.apps : mergeRules.web;
    const overwrite = mode === 'overwrite';
    const restoring = { backup, rules: { ...rules, titlesStay: overwrite }, replaced: overwrite ? replaced : none };
    try {
      await this.bringIn(restoring, share).catch((e: unknown) => {
        if (!overwrite || !isDamaged(e)) throw e;
        return this.inPlaceOfDamaged(() => this.bringIn(restoring, share));
      });
    } finally {
      // After a failure too: the lists may have been read meanwhile.
      this.userContent.allChanged();
    }
  }
}
