import { asMarkup } from '../../../services/mark-text';

/** The text around a hit as markup, for one row of the results. The whole text is plain, but for the tags of the hit. */
export function ellipseText(text: string): string {
  const [start, end] = [text.indexOf('<hl-s>'), text.indexOf('</hl-s>')];
  const before = text.slice(0, start);
  const hit = text.slice(start + '<hl-s>'.length, end);
  const after = text.slice(end + '</hl-s>'.length);
  return [
    before.length < 15 ? asMarkup(before) : `...${asMarkup(whole(before.slice(-15)))}`,
    `<hl-s>${asMarkup(hit)}</hl-s>`,
    after.length < 50 ? asMarkup(after) : `${asMarkup(whole(after.slice(0, 50)))}...`,
  ].join('');
}

/** Without the halves of characters that take two units. */
const whole = (text: string): string => text.replace(/^[\udc00-\udfff]|[\ud800-\udbff]$/g, '');
