import type { CategoryKey } from '../../services/content-address';
import { decoded } from '../../services/character-references';
import { textContent } from './plain-text';

/** The markup of a note: text, headings, formats, highlights and quotations. */
export type NoteHtml = string;

/** A quoted passage, which remembers its source: `<q-b data-link="1 43 3 - John 3">...</q-b>`. */
export type NoteQuotation = string;

/** A piece of a note; `start` and `end` are its first and last character. */
export interface NoteExcerpt {
  start: number;
  end: number;
  html: string;
}

export interface NoteExcerpts {
  content: NoteExcerpt[];
  /** Which of them are quotations. */
  quotations: number[];
}

export interface QuotationEntry {
  category: CategoryKey;
  reference: string;
}

interface FoundQuotation {
  category: CategoryKey;
  link: string;
  body: string;
  start: number;
  /** Behind its last character. */
  end: number;
}

const categories: Record<string, CategoryKey> = { b: 'bible', m: 'message', k: 'kor', s: 'songs', p: 'poems' };

/** What the editor puts at the end of a quotation: go to the source, present, delete. Never stored. */
export const quotationActions = '<qa contenteditable="false"><qs></qs><qp></qp><qd></qd></qa>';

/** The keys name the module and what is quoted from it; the reference may have further lines behind "<br>". */
export function noteQuotation(
  category: CategoryKey,
  keys: (string | number)[],
  reference: string,
  body: string,
): NoteQuotation {
  const letter = Object.keys(categories).find((key) => categories[key] === category);
  const link = `${keys.join(' ')} - ${reference}`.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
  return `<q-${letter} data-link="${link}">${body}</q-${letter}>`;
}

function findQuotations(html: NoteHtml): FoundQuotation[] {
  const found: FoundQuotation[] = [];
  const opening = /<q-([bmksp]) data-link="/g;
  for (let match = opening.exec(html); match; match = opening.exec(html)) {
    const closingTag = `</q-${match[1]}>`;
    const linkStart = opening.lastIndex;
    const linkEnd = html.indexOf('">', linkStart);
    const bodyStart = linkEnd + 2;
    const bodyEnd = linkEnd < 0 ? -1 : html.indexOf(closingTag, bodyStart);
    const link = html.slice(linkStart, linkEnd);
    if (bodyEnd <= bodyStart || !link.includes(' - ')) continue;
    const end = bodyEnd + closingTag.length;
    found.push({
      category: categories[match[1]],
      link,
      body: html.slice(bodyStart, bodyEnd),
      start: match.index,
      end,
    });
    opening.lastIndex = end;
  }
  return found;
}

/** The note's quotations in order, each with the reference of its verses. */
export const getNoteQuotations = (html: NoteHtml): QuotationEntry[] =>
  findQuotations(html).map(({ category, link, body }) => {
    const labels = Array.from(body.matchAll(/<qv>(.*?)<\/qv>/g), ([, label]) => label.trim());
    const reference = decoded(link.slice(link.indexOf(' - ') + 3));
    const separator = category === 'bible' ? ':' : category === 'songs' ? ' ' : ' #';
    return { category, reference: reference + separator + verseRuns(labels, category === 'songs') };
  });

/** "1-3,5"; the verses of songs carry their language: "en-1-3,de-1". */
function verseRuns(labels: string[], songs: boolean): string {
  const runs: { text: string; first: number; last: number; language?: string }[] = [];
  for (const label of labels) {
    const [, language, digits] = (songs ? /^([a-z]{2})-(\d+)/ : /^()(\d+)/).exec(label) ?? [];
    const number = Number(digits);
    const run = runs.at(-1);
    const step = run ? number - run.last : NaN;
    if (run && step <= 1 && (!songs || (step >= 0 && language === run.language))) {
      run.last = number;
    } else if (digits) {
      const text = language && language !== run?.language ? `${language}-${number}` : `${number}`;
      runs.push({ text, first: number, last: number, language });
    } else {
      // Labels can be edited: one that is no number stands by itself.
      runs.push({ text: label, first: NaN, last: NaN });
    }
  }
  return runs.map(({ text, first, last }) => (last > first || last < first ? `${text}-${last}` : text)).join(',');
}

/** Cuts a note around its quotations; each takes along a line break that follows it. */
export function getNotesContentExcerptsAndQuotations(html: NoteHtml): NoteExcerpts {
  const content: NoteExcerpt[] = [];
  const quotations: number[] = [];
  const cut = (start: number, end: number) => content.push({ start, end: end - 1, html: html.slice(start, end) });
  let position = 0;
  for (const { start, end } of findQuotations(html)) {
    if (start > 0) cut(position, start);
    position = html.startsWith('<br>', end) ? end + '<br>'.length : end;
    quotations.push(cut(start, position) - 1);
  }
  if (quotations.length && position < html.length) cut(position, html.length);
  return { content, quotations };
}

/** The note with one more quotation: behind the one at that position, or at its end. */
export function withQuotation(html: NoteHtml, position: number, quotation: NoteQuotation): NoteHtml {
  if (!html) return `<br>${quotation}<br>`;
  const { content, quotations } = getNotesContentExcerptsAndQuotations(html);
  const before = content[quotations[position]];
  const place = before ? before.end + 1 : html.length;
  return `${html.slice(0, place)}${quotation}<br>${html.slice(place)}`;
}

/** Where a line ends. The verse blocks of a quotation follow each other without a blank. */
const lineEnds = /<br>|<\/?div>(?!<qv>|<div><qv>)/g;

/** The text to search a note by, without the numbers of quoted verses. */
export const notePlainText = (html: NoteHtml): string => {
  const marked = html
    .replace(lineEnds, '\0')
    .replace(/<qv>.*?<\/qv>/g, '')
    .replace(/<\/(?:p|qr|h1)>/g, ' $&');
  const text = textContent(marked).replace(/[\r\n]+/g, ' ');
  // Between words it stands for a blank; elsewhere there is one already, or none is needed.
  return text.replace(/(?<=[^\s\0])\0+(?=[^\s\0])/g, ' ').replaceAll('\0', '');
};

/** Some browsers escape "<" and ">" in attributes when markup is read back; stored links have them as they are. */
export const withPlainLinks = (html: NoteHtml): NoteHtml =>
  html.replace(/(<q-[bmksp] data-link=")([^"]*)/g, (_all, opening: string, link: string) => {
    return opening + link.replaceAll('&lt;', '<').replaceAll('&gt;', '>');
  });

/** Quotations once had their link in an element at their end. */
const olderQuotation = /<q-([bmksp])>((?:(?!<\/q-\1>)[\s\S])+?)<ql>((?:(?!<\/ql>)[\s\S])* - (?:(?!<\/ql>)[\s\S])*)<\/ql>(?:<qa\b.*?<\/qa>)?<\/q-\1>/g; // prettier-ignore

/** As the editor has read it since: links in attributes, and lines that end in elements. */
export const inTodaysForm = (html: NoteHtml): NoteHtml =>
  html
    .replace(olderQuotation, (_all, letter: string, body: string, link: string) => {
      return `<q-${letter} data-link="${link.replaceAll('"', '&quot;')}">${body}</q-${letter}>`;
    })
    .replace(/\r?\n/g, '<br>');
