import type { AddressValue, CategoryKey } from '../../services/content-address';
import { ReferencePlace } from '../../services/copy-options';
import { noteQuotation, type NoteQuotation } from './quotations';

/** What the user wants of a quotation. "only-reference" stands alone. */
export type NoteQuotationOption = 'formatting' | 'highlights' | 'annotations' | 'reference' | 'only-reference';
export type NoteQuotationOptions = ReadonlySet<NoteQuotationOption>;

export interface QuotedVerse {
  key: AddressValue;
  /** With its colours, where it has some. */
  html: string;
  /** The user's own markup. */
  annotation?: string;
}

export interface QuotedPassage {
  category: CategoryKey;
  /** Name the module and the unit in the quotation's link. */
  keys: AddressValue[];
  /** Of the unit. */
  reference: string;
  /** Of the quoted verses. */
  versesReference: string;
  /** Lines that the settings add to the reference, such as the writer's name. */
  additions?: string[];
  place: ReferencePlace;
  /** In reading order. */
  verses: QuotedVerse[];
}

/** Quotes the verses that the user has selected. */
export function quoteSelected(passage: QuotedPassage, options: NoteQuotationOptions): NoteQuotation {
  const inParagraphs = passage.category === 'songs' || passage.category === 'poems';
  return quote(passage, options, ({ key, html, annotation }) => {
    const text = inParagraphs ? `<p>${html}</p>` : html;
    const whole = annotation ? `<div>${text}</div>${annotationBlock(annotation)}` : text;
    const clean = withoutUnwanted(whole, passage.category, options);
    return verseBlock(key, options.has('highlights') ? clean : withoutColours(clean));
  });
}

/** Quotes all verses of a unit that carry the user's marks of one kind. */
export function quoteMarked(passage: QuotedPassage, options: NoteQuotationOptions): NoteQuotation {
  return quote({ ...passage, additions: [] }, options, ({ key, html, annotation }) => {
    const clean = withoutUnwanted(html, passage.category, options);
    const verse = verseBlock(key, options.has('highlights') ? withJoinedColours(clean) : withoutColours(clean));
    return annotation ? verse + annotationBlock(annotation) : verse;
  });
}

function quote(
  { category, keys, reference, versesReference, additions = [], place, verses }: QuotedPassage,
  options: NoteQuotationOptions,
  body: (verse: QuotedVerse) => string,
): NoteQuotation {
  if (options.has('only-reference')) {
    const labels = verses.map(({ key }) => `<qv>${key}</qv>`).join('');
    return noteQuotation(category, keys, reference, `<qr>${labels}${versesReference}</qr>`);
  }
  const wanted = options.has('reference');
  const every = wanted && place === ReferencePlace.beforeEvery ? `<qr>${reference}</qr>` : '';
  const text = verses
    .map(({ key, html, annotation }) => ({
      key,
      // Line ends of the markup are blanks on the screen; in a note they would begin a line.
      html: html.replace(/\s*[\r\n]\s*/g, ' '),
      annotation: options.has('annotations') ? annotation : undefined,
    }))
    .map((verse) => every + body(verse))
    .join('');
  const full = wanted ? [reference, ...additions].join('<br>') : reference;
  const before = wanted && place === ReferencePlace.before ? `<qr>${full}</qr>` : '';
  const after = wanted && place === ReferencePlace.after ? `<qr>${full}</qr>` : '';
  return noteQuotation(category, keys, full, before + text + after);
}

const verseBlock = (key: AddressValue, content: string) => `<div><qv>${key}</qv>${content}</div>`;
const annotationBlock = (annotation: string) => `<div class="annotation">${annotation}</div>`;

function withoutUnwanted(html: string, category: CategoryKey, options: NoteQuotationOptions): string {
  // Of Bibles, what the read screen doesn't show either: word numbers and footnotes.
  const shown = category === 'bible' ? html.replace(/<([sf])(?:\s[^>]*)?>.*?<\/\1>|<\/?u>/gs, '') : html;
  return options.has('formatting') ? shown : shown.replace(/<\/?(?:pn|em|i|b|r|g|span)>|<span\s[^>]*>/g, '').trim();
}

const withoutColours = (html: string) => html.replace(/<\/?hl-\d+>/g, '').trim();

/** Neighbouring elements of one colour become one; those around blanks alone go. */
const withJoinedColours = (html: string) =>
  html.replace(/<hl-(\d+)>(\s*)<\/hl-\1>/g, '$2').replace(/<\/hl-(\d+)>(\s*)<hl-\1>/g, '$2');
