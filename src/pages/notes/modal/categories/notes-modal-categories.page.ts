/*
 * Lists the categories in the add-to-note dialog and takes the one that was picked or just added
 * on to the list of its notes. Loading, storing and the handling of errors are inherited; this
 * page says what to read and what follows once a category is stored.
 */
import { Component, inject, viewChild } from '@angular/core';
import { TextPipe, Texts } from '../../../../components/text.pipe';
import { allNotes, type NoteCategory, uncategorized } from '../../../../usercontent/notes/note';
import { ListingStep } from '../listing-step';
import { TitledChoice } from '../titled-choice';

/** In which category the note stands. */
@Component({
  selector: 'page-notes-modal-categories',
  host: { class: 'ion-page' },
  imports: [TextPipe, TitledChoice],
  template: `
    <titled-choice
      [title]="'NOTES_CATEGORIES' | text"
      [entries]="entries()"
      newTitleHint="NOTES_MODAL_NEW_CATEGORY_TITLE"
      (picked)="goToCategory($event)"
      (added)="addCategory($event)"
    />
  `,
})
export class NotesModalCategoriesPage extends ListingStep<NoteCategory> {
  private readonly texts = inject(Texts);
  private readonly list = viewChild.required(TitledChoice);

  protected async read(): Promise<NoteCategory[]> {
    // These two aren't stored as categories, so they are put in front at each read.
    return [
      { id: allNotes, title: this.texts.get('NOTES_ALL') },
      { id: uncategorized, title: this.texts.get('NOTES_UNCATEGORIZED') },
      ...(await this.notes.getCategories()),
    ];
  }

  protected addCategory(title: string): void {
    void this.add(async () => {
      const category = await this.notes.addCategory({ title });
      // Runs only after the category is stored and the list read again. The field is emptied here
      // and not earlier, so a title that couldn't be stored stays there for another try.
      return () => {
        this.goToCategory(category);
        this.list().newTitle.set('');
      };
    });
  }

  protected goToCategory({ id, title }: NoteCategory): void {
    // The options of the dialog are passed on unchanged from step to step.
    const { options } = this.screen.params;
    void this.screen.push('notes-modal-category', { options, categoryId: id, categoryTitle: title });
  }
}
