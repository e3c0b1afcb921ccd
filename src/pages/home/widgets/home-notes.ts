/*
 * Loads the latest notes and hands them as rows to the card that draws them. They are loaded on
 * creation and again when notes, categories or the user's content change. Rows keep the order of
 * the notes, which is how the position of a tapped row leads back to its note.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, merge } from 'rxjs';
import { TabSet } from '../../../components/navigation/tab-set';
import { Texts } from '../../../components/text.pipe';
import { LoggerService } from '../../../services/logger';
import { asMarkup } from '../../../services/mark-text';
import { TabIndex } from '../../../services/tabs';
import { UserContentService } from '../../../services/user-content';
import { NotesService } from '../../../usercontent/notes/notes';
import { LatestCard, type LatestRow } from './latest-card';

/** The three newest notes. */
@Component({
  selector: 'home-notes',
  imports: [LatestCard],
  template: `<latest-card
    tab="notes"
    titleKey="SECTION_NOTES"
    [rows]="rows()"
    [failed]="failed()"
    (opened)="goToNote($event)"
  />`,
})
export class HomeNotesComponent {
  private readonly notesService = inject(NotesService);
  private readonly tabSet = inject(TabSet);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  /**
   * Undefined until a load has succeeded, which keeps "not loaded yet" apart from "no notes", an
   * empty list.
   */
  private readonly notes = signal<Awaited<ReturnType<NotesService['getLatestNotes']>> | undefined>(undefined);
  /**
   * Holds the error itself, or false.
   */
  protected readonly failed = signal<unknown>(false);
  protected readonly rows = computed(() =>
    this.notes()?.map(({ title, category_id, category_title }): LatestRow => ({
      icon: 'nav-notes',
      title: asMarkup(title),
      subtitle: category_id ? (category_title ?? '') : this.texts.get('NOTES_UNCATEGORIZED'),
    })),
  );

  constructor() {
    void this.refresh();
    const notes = merge(this.notesService.notesUpdated$, this.notesService.categoriesUpdated$);
    // Changes to notes and categories often come in bursts, so they wait until one second has
    // passed without another and then cause a single load. Updates of the user's content aren't
    // delayed.
    merge(inject(UserContentService).userContentUpdated$, notes.pipe(debounceTime(1000)))
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.refresh());
  }

  private async refresh(): Promise<void> {
    try {
      this.notes.set(await this.notesService.getLatestNotes());
      this.failed.set(false);
    } catch (e) {
      this.logger.error(e);
      // An error reaches the card only while there is nothing to show. Once notes have been loaded
      // this gives false, and the earlier ones stay.
      this.failed.set(!this.notes() && e);
    }
  }

  protected goToNote(position: number): void {
    // Rows exist only after a load, so notes can't be undefined when one is tapped.
    const { id, title, category_id } = this.notes()![position];
    const note = { noteId: id, noteTitle: title, categoryId: category_id, backTab: TabIndex.home };
    // The last argument recognises by its id a screen that already holds this note.
    void this.tabSet.openIn(TabIndex.notes, 'notes-edit', note, (open) => open['noteId'] === id);
  }
}
