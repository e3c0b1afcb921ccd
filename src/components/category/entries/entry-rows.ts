import type { ListedRow } from '../../../content/entries/entry-module';
import { compareCodes } from '../../../content/entries/entry-service';
import { markHits } from '../../../services/search-text';
import type { ListedEntry } from '../home/entry-listing';

/** A song or poem in the listing: in all its languages, or in the one that is displayed. */
export interface EntryLine extends ListedEntry {
  /** In the language that gives it its title. */
  entry: ListedRow;
  /** In alphabetical order. */
  translations: string[];
}

/** How it is sung, who has written it, and its languages, as far as there is more than one. */
const metaInfo = (key: string | undefined, writers: (string | undefined)[], translations: string[]): string =>
  [key, ...writers, translations.length > 1 ? translations.join(', ').toUpperCase() : ''].filter(Boolean).join(' / ');

/** By number. The first of the book's own languages gives an entry its title; an empty language stands for all. */
export function entryLines(rows: readonly ListedRow[], language: string, own: readonly string[]): EntryLine[] {
  const rank = ({ language_code: code }: ListedRow) => (own.includes(code) ? own.indexOf(code) : own.length);
  const byNumber = new Map<number, ListedRow[]>();
  for (const row of rows) {
    if (language && row.language_code !== language) continue;
    const languages = byNumber.get(row.number);
    if (languages) languages.push(row);
    else byNumber.set(row.number, [row]);
  }
  return Array.from(byNumber.values(), (languages) => {
    languages.sort((a, b) => rank(a) - rank(b) || compareCodes(a.language_code, b.language_code));
    const [entry] = languages;
    const { number, title, key, writer, writer_text, writer_music } = entry;
    const translations = languages.map((row) => row.language_code).sort();
    return {
      key: number,
      entry,
      translations,
      new: entry.new,
      audio: languages.some(({ audiourl }) => !!audiourl),
      numberVisible: String(number),
      titleVisible: title,
      metaInfoVisible: metaInfo(key?.[0], [...new Set([writer, writer_text, writer_music])], translations),
    };
  });
}

type Order = (a: EntryLine, b: EntryLine) => number;
const byNumber: Order = (a, b) => a.entry.number - b.entry.number;
const byTitle: Order = (a, b) => compareCodes(a.entry.title, b.entry.title);
const orders: Record<string, Order> = {
  numberAsc: byNumber,
  numberDesc: (a, b) => byNumber(b, a),
  titleAsc: byTitle,
  titleDesc: (a, b) => byTitle(b, a),
};

export const sortedLines = (lines: readonly EntryLine[], mode: string, newFirst: boolean): EntryLine[] =>
  lines.toSorted((a, b) => (newFirst ? Number(b.new ?? 0) - Number(a.new ?? 0) : 0) || orders[mode](a, b));

/** By number, title or writer. */
export const foundLines = (lines: readonly EntryLine[], pattern: RegExp): EntryLine[] =>
  lines.flatMap((line) => {
    const { number, title, key, writer = '', writer_text = '', writer_music = '' } = line.entry;
    const shown = [String(number), title, writer, writer_text, writer_music];
    const marked = shown.map((text) => markHits(text, pattern));
    if (marked.every((text, i) => text === shown[i])) return [];
    const [numberVisible, titleVisible, ...writers] = marked;
    const metaInfoVisible = metaInfo(key?.[0], writers, line.translations);
    return [{ ...line, new: undefined, numberVisible, titleVisible, metaInfoVisible }];
  });
