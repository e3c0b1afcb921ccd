/**
 * The colours with which readers mark words, in the order in which they are offered. The code is part of all that was
 * marked ("hl-3"), so it stays for good; 5 to 10 stand for the formats of notes. A colour's name is among the texts, as in
 * "CONTROL_GREEN".
 */
// prettier-ignore
export const highlightColours = [
  { code: 0, name: 'green', swatch: '#9be7b4', light: '#b8f0ca', sepia: '#c3e3a9', dark: '#1a4c2f', exported: '#A8FFCE' },
  { code: 1, name: 'yellow', swatch: '#fbe77b', light: '#fdee9c', sepia: '#f5dd7c', dark: '#54460d', exported: '#FFFEA8' },
  { code: 2, name: 'red', swatch: '#ffaaa3', light: '#ffc7c1', sepia: '#f4b8a2', dark: '#6f2b26', exported: '#FFAFA8' },
  { code: 3, name: 'purple', swatch: '#d6b4f4', light: '#e4cdf8', sepia: '#d9c0df', dark: '#4d3268', exported: '#FFA8FB' },
  { code: 4, name: 'blue', swatch: '#a3d3f7', light: '#c0e0f9', sepia: '#b3d3dc', dark: '#1b4463', exported: '#A8C4FF' },
] as const;

type HighlightColour = (typeof highlightColours)[number];
export type HighlightColourCode = HighlightColour['code'];
export type HighlightColourName = HighlightColour['name'];

/** The element that holds marked words. */
export const highlightTag = ({ code }: Pick<HighlightColour, 'code'>): string => `hl-${code}`;
export const highlightTags: readonly string[] = highlightColours.map(highlightTag);
