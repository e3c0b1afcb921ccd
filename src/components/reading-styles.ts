/*
 * Writes one style sheet out of the reading styles and highlight colours and appends it to the
 * head. The first reading style supplies the defaults on the root; an attribute on the body
 * selects another, and certain elements show a style of their own through a class with its name.
 * Each call appends a further sheet, so one call is enough.
 */
import { highlightColours, highlightTag, highlightTags } from '../services/highlight-colours';
import { readingStyles } from '../services/reading-styles';

type Style = (typeof readingStyles)[number];

/**
 * Highlight tags outside these two places get no background from this sheet.
 */
const places = ':is(.show-highlights, .editor)';
const onBody = ({ name }: Style) => `body[data-reading-style='${name}']`;
const dark = `:is(${readingStyles
  .filter(({ scheme }) => scheme === 'dark')
  .map(onBody)
  .join()})`;

/**
 * The tag of a highlight colour serves as the name of its variable, and the rules for the tags
 * read it back under that name, so both must come from highlightTag.
 */
function variables({ name, scheme, colours }: Style): string {
  const marks = highlightColours.map((colour) => [highlightTag(colour), colour[name]]);
  const all = [...Object.entries(colours), ...marks].map(([variable, colour]) => `--${variable}: ${colour};`);
  return `color-scheme: ${scheme}; ${all.join('')}`;
}

/** Gives each reading style its colours, also those of marked words. */
export function addReadingStyles(): void {
  const style = document.createElement('style');
  style.textContent = `
    :root { ${variables(readingStyles[0])} }
    ${readingStyles
      .map((one) => `${onBody(one)}, :is(read-frame, .tabbar, .swatch).${one.name} { ${variables(one)} }`)
      .join('')}
    /* What is chosen is lighter than its surroundings, not darker. */
    ${dark} ion-segment { --background: var(--paper); }
    ${dark} ion-segment-button { --indicator-color: color-mix(in srgb, var(--ink) 20%, var(--bar)); }
    ${highlightTags.map((tag) => `${places} ${tag} { background: var(--${tag}); }`).join('')}
    .editor :is(${highlightTags.join()}) {
      border-radius: 3px;
      box-decoration-break: clone;
      -webkit-box-decoration-break: clone;
    }
    @media (forced-colors: active) {
      ${places} :is(${highlightTags.join()}) { forced-color-adjust: none; color: var(--ink); }
    }`;
  document.head.append(style);
}
