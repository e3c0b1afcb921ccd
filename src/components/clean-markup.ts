import DOMPurify from 'dompurify';
import { highlightTags } from '../services/highlight-colours';
import type { CleanMarkup } from '../services/mark-text';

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
  ...highlightTags,
  'hl-s',
];
const harmless = [...ownElements, ...['g', 's', 'p', 'i', 'b', 'u', 'em', 'strong', 'br', 'span', 'div', 'sup', 'sub']];
const harmlessAttribute = String.raw`\s+(?:class|data-[\w-]+)="[^"<>]*"`;
const reference =
  '#(?:\\d{1,4}|x[\\da-f]{1,4})|amp|lt|gt|quot|apos|nbsp|shy|[nm]dash|hellip|[lr][sd]quo|szlig|' +
  '[a-z](?:acute|grave|circ|uml|tilde|cedil)';
/** Any other tag, or one with other attributes; also what browsers read as another number of characters. */
const doubtful = new RegExp(
  `<(?!/?(?:${harmless.join('|')})(?:${harmlessAttribute})*\\s*/?>)|\\r|&(?!(?:${reference});|[^a-z#]|$)`,
  'i',
);

/** Beside what runs by itself: what asks for the reader's input, or plays and shows things from other places. */
const foreignElements = [
  ...['form', 'input', 'button', 'select', 'textarea', 'dialog'],
  ...['audio', 'video', 'source', 'picture', 'image', 'style'],
];
/** Styles could lay a text over the whole screen. */
const foreignAttributes = ['style', 'srcset', 'poster', 'background'];

// Whoever serves a picture learns who reads what: only those that the text itself holds are shown.
DOMPurify.addHook('uponSanitizeAttribute', (_, attribute) => {
  if (attribute.attrName === 'src' && !/^(data|blob):/i.test(attribute.attrValue)) attribute.keepAttr = false;
});

/**
 * Removes active content from markup and keeps everything else; places in a text are counted in what is left. Most verses
 * need no more than a look.
 */
export function cleanMarkup(html: string): CleanMarkup {
  if (!doubtful.test(html)) return html as CleanMarkup;
  // The cleaner takes "g" for a part of a drawing and would delete it with its text.
  const renamed = html.replace(/<(\/?)g(?=[\s/>])/gi, '<$1own-g');
  // As text it would give back markup without any tag as it came.
  const clean = DOMPurify.sanitize(renamed, {
    RETURN_DOM: true,
    ADD_TAGS: [...ownElements, 'own-g'],
    FORBID_TAGS: foreignElements,
    FORBID_ATTR: foreignAttributes,
  });
  return clean!.innerHTML.replace(/<(\/?)own-g/g, '<$1g') as CleanMarkup;
}
