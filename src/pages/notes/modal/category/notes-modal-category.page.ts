/*
 * Lists the notes of the category chosen in the step before and goes on with the one that was
 * picked or just added. Both ways end in goToNote, so a new note is treated like an old one from
 * there on.
 */
import { Component } from '@angular/core';
import { localDateString } from '../../../../services/time';
import { allNotes, uncategorized } from '../../../../usercontent/notes/note';
import { ListingStep } from '../listing-step';
import { TitledChoice, type TitledEntry } from '../titled-choice';

/** Which note it is. */
@Component({
  selector: 'page-notes-modal-category',
  host: { class: 'ion-page' },
  imports: [TitledChoice],
  template: `
    <titled-choice
      [title]="screen.params['categoryTitle']"
      [entries]="entries()"
      newTitleHint="NOTES_MODAL_NEW_NOTE_TITLE"
      (picked)="goToNote($event.id)"
      (added)="addNote($event)"
    />
  `,
})
export class NotesModalCategoryPage extends ListingStep<TitledEntry> {
  /**
   * Can be read here because the fields of the base class, screen among them, are set before those
   * of this class.
   */
  private readonly categoryId: number = this.screen.params['categoryId'];

  protected async read(): Promise<TitledEntry[]> {
    const notes = await this.notes.getCategoryNotesModal(this.categoryId);
    return notes.map(({ id, title, timestamp }) => ({ id, title, date: localDateString(timestamp) }));
  }

  protected addNote(title: string): void {
    // All notes is a view and not a category to store in, so a note added there becomes
    // uncategorized.
    const category = this.categoryId === allNotes ? uncategorized : this.categoryId;
    void this.add(async () => {
      // The note is stored empty, with just its category and title; the id that the store returns
      // leads to the next step.
      const { id } = await this.notes.addNote({ category, title, text: '', html: '', scroll: 0 });
      return () => this.goToNote(id);
    });
  }

  protected goToNote(noteId: TitledEntry['id']): void {
    void this.screen.push('notes-modal-note', { options: this.screen.params['options'], noteId });
  }
}
