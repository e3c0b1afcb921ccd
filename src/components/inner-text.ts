/** The text of an element as the screen shows it: without what is hidden, with the line breaks that one sees. */
export const getInnerText = (element: HTMLElement): string => element.innerText;

/** The text of markup: titles may hold some. */
export const plainText = (markup: string): string =>
  /[<&]/.test(markup) ? new DOMParser().parseFromString(markup, 'text/html').body.textContent : markup;
