import { Directive, inject, signal } from '@angular/core';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { LoggerService } from '../../../services/logger';
import { NotesService } from '../../../usercontent/notes/notes';

/** A step of the add-to-note dialog that lists what the notes store has, and can add to it. */
@Directive()
export abstract class ListingStep<Entry> {
  protected abstract read(): Promise<Entry[]>;

  protected readonly notes = inject(NotesService);
  protected readonly screen = inject(Screen);
  private readonly dialogs = inject(Dialogs);
  private readonly logger = inject(LoggerService);
  protected readonly entries = signal<readonly Entry[]>([]);
  private adding = false;

  /** Also on the way back: a later step may have found that a note is gone. */
  ionViewWillEnter(): void {
    void this.attempt(() => this.refresh());
  }

  /** Stores an entry and then takes the step that it gives; the second tap of a double one adds no second entry. */
  protected async add(store: () => Promise<() => void>): Promise<void> {
    if (this.adding) return;
    this.adding = true;
    await this.attempt(async () => {
      const goOn = await store();
      await this.refresh();
      goOn();
    });
    this.adding = false;
  }

  private async refresh(): Promise<void> {
    this.entries.set(await this.read());
  }

  private async attempt(step: () => Promise<void>): Promise<void> {
    try {
      await step();
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
  }
}
