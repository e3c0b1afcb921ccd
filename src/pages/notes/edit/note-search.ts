import { signal } from '@angular/core';
import { hitPattern, searchText, searchWords, type SearchFlags } from '../../../services/search-text';
import { noteHitPattern } from '../../../usercontent/notes/notes';
import { findHits, markedHits, markHits } from './document/hits';
import type { NoteEditor } from './document/note-editor';

/** What the search of all notes was looking for when it led to this one. */
export interface SoughtText {
  text: string;
  flags: SearchFlags;
}

/** Milliseconds after a change of the text. */
const followAfter = 300;

/** Looks for words in the open note. A hit counts once, however many formats it reaches over. */
export class NoteSearch {
  readonly search = signal(false);
  readonly searchQueryText = signal('');
  private current = 0;
  private following?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly editor: () => NoteEditor,
    private readonly scrollTo: (position: number) => void,
    private readonly sought: SoughtText | undefined,
  ) {}

  toggleSearch(): void {
    this.search.update((open) => !open);
    this.searchCurrentEntry('');
  }

  /** An empty text leaves the hits that have led here. */
  searchCurrentEntry(typed: string): void {
    this.searchQueryText.set(typed);
    this.mark();
    if (this.searching()) this.goTo(0);
  }

  previousSearchResult(): void {
    this.step(-1);
  }

  nextSearchResult(): void {
    this.step(1);
  }

  /** Marks the hits in the text as it is now. */
  mark(): void {
    const { view } = this.editor();
    const pattern = this.searching()
      ? hitPattern(searchText(this.searchQueryText()), new Set(['E', 'P']))
      : this.sought && noteHitPattern(this.sought.text, this.sought.flags);
    markHits(view, findHits(view, pattern));
  }

  goTo(hit: number): void {
    const { view } = this.editor();
    const found = markedHits(view);
    if (!found[hit]) return;
    this.current = hit;
    markHits(view, found, hit);
    this.scrollTo(found[hit].from);
  }

  /** An open search follows the text. The hits that have led here go when the reader goes on writing. */
  textChanged(): void {
    clearTimeout(this.following);
    if (this.search()) this.following = setTimeout(() => this.mark(), followAfter);
    else markHits(this.editor().view, []);
  }

  private step(by: 1 | -1): void {
    const { length } = markedHits(this.editor().view);
    if (this.searching() && length) this.goTo((this.current + by + length) % length);
  }

  private searching(): boolean {
    return searchWords(this.searchQueryText()).join(' ').length > 2;
  }
}
