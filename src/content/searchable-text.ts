/** What a full-text table holds of a text: the words without tags, and the same in lower case. */
export function searchableText(markup: string): { text: string; lower: string } {
  const text = markup.replace(/<br\b[^>]*>/gi, ' ').replace(/<[^>]*>/g, '');
  return { text, lower: text.toLowerCase() };
}
