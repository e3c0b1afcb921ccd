/** Modules break the lines of songs and poems with "$" or with line ends. */
const lineEnds = /[$\r\n]+/g;

/** A verse as markup. */
export const inLines = (text: string): string => `<p>${text.replace(lineEnds, '<br>')}</p>`;

/** A verse in a list. */
export const oneLine = (text: string): string => text.replace(/[$\s]+/g, ' ');
