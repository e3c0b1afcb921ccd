/*
 * Lists the hits of a full-text search in the notes and opens a note at the hit that was tapped.
 * It fills in what the shared results page leaves open: the search itself, the excerpt of each
 * row, the other order and the key of a row. Changes to notes, categories or user content only
 * mark the list as outdated; it is loaded again when the page is next entered.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import { type FoundText, ResultsPage } from '../../../components/category/results/results-page';
import { asMarkup } from '../../../services/mark-text';
import type { SearchFlags } from '../../../services/search-text';
import { UserContentService } from '../../../services/user-content';
import type { NoteSearchResult } from '../../../usercontent/notes/note';
import { NotesService } from '../../../usercontent/notes/notes';
import { excerpt } from './excerpt';

type NoteHit = NoteSearchResult & FoundText;

/** What a search has found in the notes: one row for every hit. */
@Component({
  selector: 'page-notes-fulltext',
  imports: [ResultsFrame],
  template: `<results-frame [page]="this" />`,
})
export class NotesSearchPage extends ResultsPage<NoteHit> {
  private readonly notes = inject(NotesService);
  private outdated = false;

  constructor() {
    super({ morePage: 'notes-fulltext-more', filters: [] });
    this.searchPager.setMaxEntriesPerPage(100);
    // Without an argument takeUntilDestroyed needs an injection context, so the subscription has
    // to be made in the constructor.
    merge(this.notes.notesUpdated$, this.notes.categoriesUpdated$, inject(UserContentService).userContentUpdated$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.outdated = true));
  }

  /** Notes can have changed, or be gone, since they were listed. */
  ionViewWillEnter(): void {
    if (this.outdated) void this.load();
  }

  /** Note by note, as they stand in the store. */
  protected override get ranked(): boolean {
    return false;
  }

  protected async search(flags: SearchFlags, text: string): Promise<NoteHit[]> {
    // Cleared before the search is awaited: a change that arrives while it runs marks the list as
    // outdated again instead of being lost.
    this.outdated = false;
    const { results } = await this.notes.searchFulltext(flags, text, this.screen.params['books']);
    // The title is plain text and has to be turned into markup. A note titled Grace with its hit
    // in verse 3 gets 'Grace - #3'.
    return results.map((result) => ({ ...result, metaInfo: asMarkup(`${result.title} - #${result.verse}`) }));
  }

  protected async readHits(hits: NoteHit[]): Promise<void> {
    for (const hit of hits) hit.verseText = excerpt(hit.text);
  }

  /** There are two orders. */
  protected async sorted(hits: readonly NoteHit[]): Promise<readonly NoteHit[]> {
    // The given list is readonly, so the other order is a reversed copy.
    return hits.toReversed();
  }

  protected entryTrackBy({ id, verse }: NoteHit): string {
    // One note can have several hits, so its id alone wouldn't tell rows apart: note 12 with verse
    // 3 gives '12 3'.
    return `${id} ${verse}`;
  }

  protected openHit({
    id: noteId,
    title: noteTitle,
    category: categoryId,
    verse: verseNumber,
  }: NoteHit): Promise<void> {
    const { searchQuery, searchFlags } = this.screen.params;
    return this.screen.push('notes-edit', { noteId, noteTitle, categoryId, verseNumber, searchQuery, searchFlags });
  }
}
