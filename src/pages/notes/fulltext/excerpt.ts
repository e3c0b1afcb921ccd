import { ellipseText } from '../../../components/category/results/hit-preview';
import { asMarkup } from '../../../services/mark-text';

/** The surroundings of a hit as markup, for one row. The text is plain, but for the tags of the hit. */
export function excerpt(text: string): string {
  const start = text.indexOf('<hl-s>');
  const end = text.indexOf('</hl-s>', start);
  // A note can be far longer than a row.
  const parts = [
    text.slice(Math.max(0, start - 100), start),
    text.slice(start + '<hl-s>'.length, end),
    text.slice(end + '</hl-s>'.length, end + 100),
  ];
  const [before, hit, after] = parts.map((part) => asMarkup(part.replace(/\s/g, ' ')));
  return ellipseText(`${before}<hl-s>${hit}</hl-s>${after}`, 15);
}
