/*
 * Lists the categories of the notes, preceded by two fixed rows for all notes and for those
 * without a category. From here the user goes on to a category, a new one or the advanced search.
 * The options dialog only returns what was chosen; searching and deleting are then started here.
 * Sorting is shared state: the dialog gets the holder of the mode, the category page just its
 * current value.
 */
import { Component } from '@angular/core';
import { IonTitle } from '@ionic/angular/ion-title';
import { MenuButton } from '../../../components/menu-button';
import { TextPipe } from '../../../components/text.pipe';
import { allNotes, uncategorized } from '../../../usercontent/notes/note';
import { NotesFrame } from '../notes-frame';
import { NotesListing } from '../notes-listing';
import type { NotesList } from '../options/notes-options-main.page';
import type { ListedRow } from '../sorting';

interface CategoryRow extends ListedRow {
  id: number;
}

/** The categories of the user's notes. */
@Component({
  selector: 'page-notes',
  imports: [IonTitle, MenuButton, NotesFrame, TextPipe],
  templateUrl: './notes-home.page.html',
})
export class NotesPage extends NotesListing<CategoryRow> {
  protected async read(): Promise<CategoryRow[]> {
    // The three reads don't depend on each other and run side by side. If one fails, the whole
    // read fails, so there is never a list with a part missing.
    const [all, without, categories] = await Promise.all([
      this.categoryService.getAllTimestamp(),
      this.categoryService.getUncategorizedTimestamp(),
      this.categoryService.getCategoriesList(),
    ]);
    // The mark 'fixed' tells these two from stored categories; toggleOptions relies on it.
    return [
      { id: allNotes, title: this.texts.get('NOTES_ALL'), timestamp: all, fixed: true },
      { id: uncategorized, title: this.texts.get('NOTES_UNCATEGORIZED'), timestamp: without, fixed: true },
      ...categories,
    ];
  }

  addCategory(): void {
    // No categoryId goes along, unlike in goToCategory, and the title is empty.
    void this.screen.push('notes-category', { categoryTitle: '', sortingMode: this.sortingMode.value });
  }

  goToCategory({ id: categoryId, title: categoryTitle }: CategoryRow): void {
    void this.screen.push('notes-category', { categoryId, categoryTitle, sortingMode: this.sortingMode.value });
  }

  deleteCategory(row: CategoryRow): Promise<void> {
    return this.deleteAfter('NOTES_CONFIRM_DELETE', () => this.categoryService.deleteCategory(row));
  }

  async toggleOptions(): Promise<void> {
    // The fixed rows don't count as entries: with just those two, or before the rows are loaded,
    // noEntries is true.
    const choice = await this.dialogs.open<'search' | 'delete'>('notes-home-options', {
      main: 'notes-home-options-main',
      list: 'home' satisfies NotesList,
      noEntries: !this.rows()?.some(({ fixed }) => !fixed),
      sortingMode: this.sortingMode,
    });
    if (choice === 'search') this.goToAdvancedSearch();
    // Closing the dialog without a choice matches neither case and changes nothing.
    if (choice === 'delete') await this.tried(() => this.categoryService.deleteAllCategories());
  }

  goToAdvancedSearch(): void {
    void this.screen.push('notes-search-advanced');
  }
}
