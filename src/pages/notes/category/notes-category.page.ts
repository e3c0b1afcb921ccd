import { Component, ElementRef, inject, type OnDestroy, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonTitle } from '@ionic/angular/ion-title';
import { filter, fromEvent, merge, startWith } from 'rxjs';
import { BackButton } from '../../../components/back-button';
import { PAGES } from '../../../components/navigation/pages';
import { whenQuiet } from '../../../components/navigation/when-quiet';
import { TextPipe } from '../../../components/text.pipe';
import { InTurn } from '../../../services/in-turn';
import { UserContentService } from '../../../services/user-content';
import { allNotes, type ListedNote, type NoteCategory, uncategorized } from '../../../usercontent/notes/note';
import { NotesFrame } from '../notes-frame';
import { NotesListing } from '../notes-listing';
import type { NotesList } from '../options/notes-options-main.page';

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

  constructor() {
    super();
    merge(inject(UserContentService).userContentUpdated$, this.categoryService.categoriesUpdated$)
      .pipe(startWith(undefined), takeUntilDestroyed())
      .subscribe(() => void this.followCategory());
    fromEvent(window, 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (this.saving) this.categoryService.keepUnsavedTitle({ id: this.categoryId(), title: this.titleToSave() });
      });
    // Back from the browser's memory the page stores it itself, and the next start would bring it over later titles.
    fromEvent<PageTransitionEvent>(window, 'pageshow')
      .pipe(
        filter(({ persisted }) => persisted && this.saving),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.categoryService.forgetUnsavedTitle(this.titleToSave()));
  }

  ngOnDestroy(): void {
    if (this.saving) void this.saveNow();
  }

  ionViewDidEnter(): void {
    // The editor is large; without a network it could not be fetched when a note is tapped.
    void whenQuiet().then(() => this.pages['notes-edit'].load().catch(() => {}));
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
    // By it a restart finds the category.
    this.screen.save({ categoryTitle: title });
    this.saving = true;
    clearTimeout(this.saveDue);
    this.saveDue = setTimeout(() => void this.saveNow(), pause);
  }

  private titleToSave(): string {
    return this.categoryTitle() || this.texts.get('NOTES_EDIT_UNTITLED');
  }

  /** Another window or a restore can have removed the category, or given it another title. */
  private async followCategory(): Promise<void> {
    if (this.fixedTitle()) return;
    try {
      const id = this.categoryId();
      const categories = await this.categoryService.getCategories();
      // It was made meanwhile, of which a notice follows.
      if (this.categoryId() !== id) return;
      const title = this.categoryTitle();
      if (id === undefined) {
        // After a restart: its title was stored while the window was being closed.
        const made = title && !this.saving && categories.find((category) => category.title === title);
        if (made) this.showCategory(made);
        return;
      }
      const stored = categories.find((category) => category.id === id);
      if (stored) return this.showCategory(stored);
      clearTimeout(this.saveDue);
      this.saving = false;
      await this.screen.close(false);
    } catch (e) {
      this.logger.error(e);
    }
  }

  /** A title that is still being typed stays. */
  private showCategory({ id, title }: NoteCategory): void {
    this.categoryId.set(id);
    this.savedCategoryTitle = title;
    if (this.saving) return this.screen.save({ categoryId: id });
    this.screen.save({ categoryId: id, categoryTitle: title });
    if (document.activeElement !== this.titleField()?.nativeElement) this.categoryTitle.set(title);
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
        const title = this.titleToSave();
        const stored =
          id === undefined
            ? await this.categoryService.addCategory({ title })
            : { id, ...(await this.categoryService.editCategory({ id, title })) };
        this.categoryService.forgetUnsavedTitle(title);
        // What was typed meanwhile waits for the next save.
        this.saving = this.categoryTitle() !== typed;
        this.showCategory(stored);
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
      main: 'notes-category-options-main',
      list: 'category' satisfies NotesList,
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
