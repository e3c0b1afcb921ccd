/*
 * Runs the backups, restores, migration, module downloads and clean-up that the user starts from
 * the account page. Each action passes through `single`, which drops it while another one runs,
 * and does its lengthy part in `long`, which shows progress and turns a thrown error into a
 * notice. In the browser the usual format is JSON and the file comes from a field in the template;
 * elsewhere it is the database file, picked in a dialog. Both ways of restoring meet in `restore`,
 * which asks how to treat the existing data before it touches any.
 */
import { Component, type ElementRef, inject, signal, viewChild, type OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { Dialogs } from '../../../../components/navigation/dialogs';
import { networkStatus } from '../../../../components/online';
import { Texts, TextPipe } from '../../../../components/text.pipe';
import { wholePercent } from '../../../../content/progress';
import { Sharing } from '../../../../platform/sharing';
import { BrowserService } from '../../../../services/browser';
import { LoggerService } from '../../../../services/logger';
import { OlderDatabases } from '../../../../usercontent/backup/older-databases';
import { type RestoreMode, type Share, UserData } from '../../../../usercontent/backup/user-data';
import { backupFileName } from '../../../../usercontent/backup/user-data-backup';
import { BrowserStorage } from './browser-storage';
import { chooseFile } from './choose-file';
import { failureText } from './failure-text';
import { InstalledModules } from './installed-modules';
import { userDataServices } from './user-data-services';

/**
 * Is at once the format of a backup and the ending of its file name.
 */
type BackupType = 'db' | 'json';

/** Guards the user's own material: backups, restores, and what older versions and missing modules left behind. */
@Component({
  selector: 'page-settings-account',
  providers: userDataServices,
  imports: [BackButton, BrowserStorage, IonContent, IonHeader, IonTitle, IonToolbar, TextPipe],
  host: { class: 'ion-page' },
  templateUrl: './settings-account.page.html',
  styles: `
    @media (min-width: 600px) {
      .pairs {
        display: grid;
        grid-template-columns: 1fr 1fr;
      }
      .pairs > :last-child:nth-child(odd) {
        grid-column: 1 / -1;
      }
    }
  `,
})
export class SettingsAccountPage implements OnInit {
  private readonly userData = inject(UserData);
  private readonly olderDatabases = inject(OlderDatabases);
  private readonly modules = inject(InstalledModules);
  private readonly browserService = inject(BrowserService);
  private readonly sharing = inject(Sharing);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  /**
   * Shared by all actions, so that a restore can't begin while a backup is still reading the same
   * data.
   */
  private busy = false;
  /**
   * Read only by the restore in the browser, which relies on the field being in the template at
   * that moment.
   */
  private readonly fileSelector = viewChild<ElementRef<HTMLInputElement>>('fileSelector');

  protected readonly web = this.browserService.browser;
  protected readonly online = networkStatus();
  /** An older version has left files with material of its own. */
  protected readonly needsMigration = signal(false);

  async ngOnInit(): Promise<void> {
    if (!this.web) this.needsMigration.set(await this.olderDatabases.exist());
  }

  protected backupUserData(): Promise<void> {
    // Only a function so far: the backup is made when `save` calls for it, after the target is
    // settled.
    const work = () => (this.web ? this.userData.jsonBackup() : this.userData.databaseBackup());
    return this.backup(this.web ? 'json' : 'db', work);
  }

  /**
   * The browser restores nothing but JSON, so this makes JSON on whatever platform it runs.
   */
  protected backupUserDataForWeb(): Promise<void> {
    return this.backup('json', () => this.userData.jsonBackup());
  }

  protected restoreUserData(): Promise<void> {
    return this.single(async () => {
      if (!this.web) return this.restore('db', await this.chosenFile('db'));
      const file = this.fileSelector()!.nativeElement.files?.[0];
      if (file) await this.restore('json', file);
      else void this.notice('NO_FILE_SELECTED');
    });
  }

  protected restoreUserDataFromWeb(): Promise<void> {
    return this.single(async () => this.restore('json', await this.chosenFile('json')));
  }

  protected migrateUserData(): Promise<void> {
    return this.single(async () => {
      await this.long('MIGRATING', 'MIGRATION_FINISHED', async (share) => {
        const failures = await this.olderDatabases.migrate(share);
        // The migration returns its failures and doesn't throw them, so they are thrown here;
        // otherwise `long` would announce MIGRATION_FINISHED.
        if (failures.length) throw new AggregateError(failures, 'Not all files were moved');
      });
      // Reached after a failure too, because `long` doesn't pass errors on. The offer to migrate
      // thus stays as long as older files are found.
      this.needsMigration.set(await this.olderDatabases.exist());
    });
  }

  /** Gets the modules to which the user's material refers and that aren't installed. */
  protected checkAndRestoreMissingContent(): Promise<void> {
    return this.single(() =>
      this.long('CHECKING', 'CHECK_FINISHED', async (share) => {
        // Shows 0 percent at once, since the lists are fetched first and the next report comes
        // only with a download.
        share(0);
        await this.modules.downloadMissing(() => this.userData.referredModules(), share);
      }),
    );
  }

  protected cleanUpUnassociatedCData(): Promise<void> {
    return this.single(async () => {
      const confirmed = await this.dialogs.ask(
        this.texts.get('GENERAL_CONFIRMATION'),
        this.text('CLEAN_UP_CONFIRMATION'),
        [
          { text: this.texts.get('GENERAL_CANCEL'), role: 'cancel' },
          { text: this.text('CLEAN_UP_UNASSOCIATED_DATA'), value: true, role: 'destructive' },
        ],
      );
      // Only the destructive button carries a value, so cancelling ends here.
      if (!confirmed) return;
      // The installed modules are read inside `long`, after the confirmation, so that a failure to
      // read them becomes a notice and stops the deletion.
      await this.long('CLEANING_UP', 'CLEAN_UP_FINISHED', async () =>
        this.userData.deleteUnassociated(await this.modules.installed()),
      );
    });
  }

  private backup(type: BackupType, make: () => Promise<Blob>): Promise<void> {
    return this.single(async () => {
      const { phone } = this.browserService;
      // Named after the moment in which it begins.
      const name = phone ? `user.${type}` : backupFileName(type);
      // The target comes before the work: without one, no backup is made and nothing is said.
      const save = await this.sharing.fileTarget(name, this.text('BACKUP'));
      // Browsers and phones show by themselves what becomes of a file.
      const success = this.web || phone ? undefined : 'BACKUP_SAVED';
      if (save) await this.long('MAKING_BACKUP', success, () => save(make));
    });
  }

  /** Nothing when there is none of the right format; the desktop says so, also when the dialog was closed. */
  private async chosenFile(type: BackupType): Promise<File | undefined> {
    const { android, phone } = this.browserService;
    // Android's files come without their names' endings.
    const file = await chooseFile(android ? '' : `.${type}`);
    if (!file && phone) return undefined;
    // Android's choice passes whatever its name, so a wrong file there comes to light only in the
    // restore. Elsewhere 'notes.txt' is turned down here.
    if (android || file?.name.endsWith(`.${type}`)) return file;
    void this.notice('WRONG_FORMAT');
    return undefined;
  }

  private async restore(type: BackupType, file: File | undefined): Promise<void> {
    if (!file) return;
    // Resolves to a mode only when merging or overwriting is chosen; cancelling leaves the data as
    // it was.
    const mode = await this.dialogs.ask<RestoreMode>(
      this.texts.get('GENERAL_CONFIRMATION'),
      this.text('TRUNCATE_ALL_DATA'),
      [
        { text: this.texts.get('GENERAL_CANCEL'), role: 'cancel' },
        { text: this.text('MERGE'), value: 'merge' },
        { text: this.text('OVERWRITE'), value: 'overwrite', role: 'destructive' },
      ],
    );
    if (!mode) return;
    await this.long('RESTORING', 'BACKUP_RESTORED', async (share) => {
      // Parsing happens inside `long` on purpose: text that isn't JSON throws a SyntaxError, which
      // `failureText` turns into the notice about a wrong format.
      if (type === 'db') await this.userData.restoreDatabase(file, mode, share);
      else await this.userData.restoreJson(JSON.parse(await file.text()), mode, share);
    });
  }

  /** The second tap of a double one counts for nothing. */
  private async single(work: () => Promise<void>): Promise<void> {
    if (this.busy) return;
    // Set before the work starts and without an await in between, so that a tap right after the
    // first already finds it.
    this.busy = true;
    // Reset after a failure as well, or the page would ignore every further action. The error
    // itself still reaches the caller.
    await work().finally(() => (this.busy = false));
  }

  /** Covers the screen meanwhile, with the percent that are done once it knows some, and tells how it ended. */
  private async long(
    key: string,
    success: string | undefined,
    work: (share: Share) => Promise<boolean | void>,
  ): Promise<void> {
    const text = this.text(key);
    try {
      const done = await this.dialogs.during(text, (report) =>
        work((share) => report(`${text} ${wholePercent(share, 1)}%`)),
      );
      // Work that returns nothing counts as done; only an explicit false ends without a notice. A
      // success key left undefined silences it too.
      if (success && done !== false) void this.notice(success);
    } catch (e) {
      // Errors end here, so code after an awaited `long` runs in either case and must not take
      // success for granted.
      this.logger.error(e);
      // This key hides the parameter of the same name: from here on it is the failure's, such as
      // 'DISK_FULL'.
      const { key, duration } = failureText(e);
      void this.dialogs.notice(this.text(key), duration);
    }
  }

  private notice(key: string): Promise<void> {
    return this.dialogs.notice(this.text(key));
  }

  /**
   * Adds the page's prefix, so 'MERGE' looks up 'SETTINGS_ACCOUNT_MERGE'. Texts from elsewhere,
   * such as the cancel button's, go to `texts` directly.
   */
  private text(key: string): string {
    return this.texts.get(`SETTINGS_ACCOUNT_${key}`);
  }
}
