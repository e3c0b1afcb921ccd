import { Component, ElementRef, inject, type OnDestroy, signal, viewChild } from '@angular/core';
import { IonTitle } from '@ionic/angular/ion-title';
import { BackButton } from '../../../components/back-button';
import { PAGES } from '../../../components/navigation/pages';
import { whenQuiet } from '../../../components/navigation/when-quiet';
import { TextPipe } from '../../../components/text.pipe';
import { InTurn } from '../../../services/in-turn';
import { allNotes, type ListedNote, uncategorized } from '../../../usercontent/notes/note';
import { NotesFrame } from '../notes-frame';
import { NotesListing } from '../notes-listing';

/** Milliseconds without a keystroke after which the title is stored. */
const pause = 1500;

/** The notes of a category, of none, or all of them. Without an id it is a category still to be made. */
@Component({
  selector: 'page-notes-category',
  imports: [BackButton, IonTitle, NotesFrame, TextPipe],
  templateUrl: './notes-category.page.html',
})
export class NotesCategoryPage extends NotesListing<ListedNote> implements OnDestroy {
  private readonly pages = inject(PAGES);
  protected readonly categoryId = signal<number | undefined>(this.screen.params['categoryId']);
  protected readonly categoryTitle = signal<string>(this.screen.params['categoryTitle'] ?? '');
  private savedCategoryTitle = this.categoryTitle();
  private saving = false;
  private saveDue?: ReturnType<typeof setTimeout>;
  private readonly titleSaves = new InTurn();
  private readonly titleField = viewChild<ElementRef<HTMLInputElement>>('titleField');

  ngOnDestroy(): void {
    if (this.saving) void this.saveNow();
  }

  ionViewDidEnter(): void {
    // The editor is large; without a network it could not be fetched when a note is tapped.
    void whenQuiet().then(() => this.pages['notes-edit'].load().catch(() => {}));
    if (this.categoryId() === undefined) setTimeout(() => this.titleField()?.nativeElement.focus(), 300);
  }

  /** The fixed lists have a title that can't be edited. */
  protected fixedTitle(): string | undefined {
    if (this.categoryId() === allNotes) return 'NOTES_ALL';
    return this.categoryId() === uncategorized ? 'NOTES_UNCATEGORIZED' : undefined;
  }

  protected async read(): Promise<ListedNote[]> {
    const category = this.categoryId();
    return category === undefined ? [] : this.categoryService.getCategoryNotes(category);
  }

  protected titleChanged(title: string): void {
    this.categoryTitle.set(title);
    this.saving = true;
    clearTimeout(this.saveDue);
    this.saveDue = setTimeout(() => void this.saveNow(), pause);
  }

  /** The stored title can have got a number. */
  protected titleBlurred(): void {
    if (!this.saving) this.categoryTitle.set(this.savedCategoryTitle);
  }

  /** Stores the title; a new category is made only once. */
  saveNow(): Promise<void> {
    clearTimeout(this.saveDue);
    return this.titleSaves.run(() =>
      this.tried(async () => {
        const id = this.categoryId();
        const typed = this.categoryTitle();
        const title = typed || this.texts.get('NOTES_EDIT_UNTITLED');
        const stored =
          id === undefined
            ? await this.categoryService.addCategory({ title })
            : { id, ...(await this.categoryService.editCategory({ id, title })) };
        this.categoryId.set(stored.id);
        this.savedCategoryTitle = stored.title;
        this.screen.save({ categoryId: stored.id, categoryTitle: stored.title });
        // What was typed meanwhile waits for the next save.
        if (this.categoryTitle() !== typed) return;
        this.saving = false;
        if (document.activeElement !== this.titleField()?.nativeElement) this.categoryTitle.set(stored.title);
      }),
    );
  }

  async addNote(): Promise<void> {
    if (this.categoryId() === undefined || this.saving) await this.saveNow();
    const categoryId = this.categoryId();
    if (categoryId !== undefined)
      await this.screen.push('notes-edit', { categoryId: Math.max(categoryId, uncategorized) });
  }

  editNote({ id: noteId, title: noteTitle, category: categoryId }: ListedNote): void {
    void this.screen.push('notes-edit', { noteId, noteTitle, categoryId });
  }

  deleteNote(note: ListedNote): Promise<void> {
    return this.deleteAfter('NOTES_CATEGORY_CONFIRM_DELETE', () => this.categoryService.deleteNote(note));
  }

  async toggleOptions(): Promise<void> {
    const choice = await this.dialogs.open<'search' | 'delete'>('notes-category-options', {
      noEntries: !this.rows()?.length,
      sortingMode: this.sortingMode,
    });
    if (choice === 'search') this.goToAdvancedSearch();
    if (choice === 'delete') await this.tried(() => this.categoryService.deleteAllCategoryNotes(this.categoryId()!));
  }

  goToAdvancedSearch(): void {
    void this.screen.push('notes-search-advanced', { categoryId: this.categoryId() });
  }
}
