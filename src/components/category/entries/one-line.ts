/** Songs and poems break their lines with "$" or with line ends. */
export const oneLine = (text: string): string => text.replace(/[$\s]+/g, ' ');
