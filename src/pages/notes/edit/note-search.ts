import { signal } from '@angular/core';
import { hitPattern, searchText, searchWords, type SearchFlags } from '../../../services/search-text';
import { hitPlaces, markHits } from './document/hits';
import type { NoteEditor } from './document/note-editor';

/** What the search of all notes was looking for when it led to this one. */
export interface SoughtText {
  text: string;
  flags: SearchFlags;
}

/** Looks for words in the open note. A hit counts once, however many formats it reaches over. */
export class NoteSearch {
  readonly open = signal(false);
  readonly query = signal('');
  readonly count = signal(0);
  /** From 0. */
  readonly current = signal(0);

  private later?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly editor: () => NoteEditor | undefined,
    private readonly show: (position: number) => void,
    private readonly sought: SoughtText | undefined,
  ) {}

  /** The text may have changed: marks its hits anew, where it is being searched. */
  mark(): void {
    const pattern = this.pattern();
    const editor = this.editor();
    if (!editor) return;
    markHits(editor.view, pattern);
    this.count.set(hitPlaces(editor.view).length);
  }

  search(typed: string): void {
    this.query.set(typed);
    this.mark();
    if (this.count() && this.searching()) this.goTo(0);
  }

  step(by: 1 | -1): void {
    if (this.searching() && this.count()) this.goTo((this.current() + by + this.count()) % this.count());
  }

  goTo(hit: number): void {
    const place = hitPlaces(this.editor()!.view)[hit];
    if (place === undefined) return;
    this.current.set(hit);
    this.show(place);
  }

  toggle(): void {
    this.open.update((open) => !open);
    this.search('');
  }

  /** The hits that led here have served when the reader goes on writing; those of an open search are kept up. */
  textChanged(): void {
    clearTimeout(this.later);
    if (this.open()) this.later = setTimeout(() => this.mark(), 300);
    else if (this.count()) this.clear();
  }

  private clear(): void {
    markHits(this.editor()!.view);
    this.count.set(0);
  }

  private searching(): boolean {
    const query = searchText(this.query());
    return query.length > 2 && searchWords(query).length > 0;
  }

  private pattern(): RegExp | undefined {
    // What is typed here is found within words, too, and in its order.
    if (this.searching()) return hitPattern(searchText(this.query()), new Set(['E', 'P']));
    return this.sought && hitPattern(this.sought.text, this.sought.flags);
  }
}
