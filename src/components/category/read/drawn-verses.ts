import { computed, inject, signal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { hitPattern, markHits } from '../../../services/search-text';
import { SettingsService } from '../../../services/settings';
import { cleanMarkup } from '../../clean-markup';
import type { ScreenParams } from '../../navigation/pages';
import { firstPart } from './first-part';
import type { ReadUnit, ReadView, VerseKey, VerseRow } from './read-view';

interface Drawn {
  from: readonly unknown[];
  markup: string;
  row: VerseRow;
}

/** The verses as they are drawn: with their colours and hits, and long texts in two steps. */
export class DrawnVerses {
  private readonly sanitizer = inject(DomSanitizer);
  private readonly settings = inject(SettingsService);
  /** Matches the words that a link or a search has led to. */
  readonly openingHits;
  /** What is marked in the text now; whoever sets another pattern finds it drawn with the next frame. */
  readonly hits;
  /** While a long text is drawn for the first time: only the verses around the place that is shown. */
  private readonly part = signal<readonly [from: number, to: number] | undefined>(undefined);
  private readonly rows = new Map<VerseKey, Drawn>();

  readonly verses = computed<VerseRow[]>(() => {
    const keys = [...(this.view.unit()?.verses.keys() ?? [])].filter((key) => this.shown(key));
    const part = this.part();
    return (part ? keys.slice(...part) : keys).map((key) => this.row(key));
  });

  constructor(
    private readonly view: ReadView,
    private readonly shown: (key: VerseKey) => boolean,
    { searchQuery, searchFlags }: ScreenParams,
  ) {
    this.openingHits = searchQuery ? hitPattern(searchQuery, new Set(searchFlags ?? 'E')) : undefined;
    this.hits = signal(this.openingHits);
  }

  /** Where the text that is about to be shown begins to be drawn. */
  beginAround({ verses }: ReadUnit, verse: VerseKey | undefined): void {
    const shown = [...verses].filter(([key]) => this.shown(key));
    const at = shown.findIndex(([key]) => String(key) === String(verse));
    const texts = shown.map(([, { html }]) => html);
    const windowLines = innerHeight / (this.settings.getConfigs().fontSize * 1.6);
    this.part.set(firstPart(texts, Math.max(at, 0), windowLines));
  }

  /** False when nothing is left to draw. */
  drawRest(): boolean {
    const left = this.part() !== undefined;
    this.part.set(undefined);
    return left;
  }

  /** A row stays the same object while nothing in it changes, so that only what has changed is drawn anew. */
  private row(key: VerseKey): VerseRow {
    const source = this.view.source(key);
    const hits = this.hits();
    const { superscript, language, kind } = this.view.unit()!.verses.get(key)!;
    const from = [source, hits, superscript, language, kind];
    const before = this.rows.get(key);
    if (before?.from.every((part, i) => part === from[i])) return before.row;
    // The blank behind the number belongs to it: no colour covers it, and no justified line stretches it.
    const markup = markHits(cleanMarkup(source), hits).replace(/<\/pn>(<hl-\d+>)? /, ' </pn>$1');
    const row: VerseRow = {
      key,
      // Most verses hold no hit, before and after.
      html: before?.markup === markup ? before.row.html : this.sanitizer.bypassSecurityTrustHtml(markup),
      superscript: superscript && this.sanitizer.bypassSecurityTrustHtml(cleanMarkup(superscript)),
      language,
      kind,
    };
    this.rows.set(key, { from, markup, row });
    return row;
  }
}
