import { highlightColours, highlightTag, highlightTags } from '../services/highlight-colours';

const places = ':is(.show-highlights, .editor)';
const variables = (style: 'light' | 'sepia' | 'dark') =>
  highlightColours.map((colour) => `--${highlightTag(colour)}: ${colour[style]};`).join('');
const own = (style: 'sepia' | 'dark') =>
  `body[data-reading-style='${style}'], :is(read-frame, .tabbar).${style} { ${variables(style)} }`;

/** Gives marked words their colours, in every reading style. */
export function addHighlightStyles(): void {
  const style = document.createElement('style');
  style.textContent = `
    :root { ${variables('light')} }
    ${own('sepia')} ${own('dark')}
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
