/** The text of an element as the screen shows it: without what is hidden, with the line breaks that one sees. */
export const getInnerText = (element: HTMLElement): string => element.innerText;
