import DOMPurify from 'dompurify';

/** The elements of the system's own texts and of what readers make of them. */
const ownElements = [
  'pn',
  'r',
  'f',
  'c',
  'sc',
  'qv',
  'qr',
  'q-b',
  'q-m',
  'q-k',
  'q-s',
  'q-p',
  'hl-0',
  'hl-1',
  'hl-2',
  'hl-3',
  'hl-4',
  'hl-s',
];
const harmless = [...ownElements, 'g', 's', 'p', 'i', 'b', 'u', 'em', 'strong', 'br'];
/** A tag with attributes, or of an element that isn't harmless by itself. */
const doubtful = new RegExp(`<(?!/?(?:${harmless.join('|')})\\s*/?>)`, 'i');

/** Removes active content from markup and keeps everything else. Most verses need no more than a look. */
export function cleanMarkup(html: string): string {
  if (!doubtful.test(html)) return html;
  // The cleaner takes "g" for a part of a drawing and would delete it with its text.
  const renamed = html.replace(/<(\/?)g(?=[\s/>])/gi, '<$1own-g');
  const clean = DOMPurify.sanitize(renamed, { ADD_TAGS: [...ownElements, 'own-g'], FORBID_TAGS: ['style', 'form'] });
  return clean.replace(/<(\/?)own-g/g, '<$1g');
}
