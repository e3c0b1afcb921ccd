import { fileURLToPath } from 'node:url';
import { readEntries } from '../source-text';

export const composedSource = fileURLToPath(new URL('composed-text.txt', import.meta.url));

/** With it the paragraphs run through all combinations of sentences before one returns. */
const step = 759_443;

/** Any number of paragraphs that can be read, for texts whose length is what matters. */
export function* composedParagraphs(count: number, from = 0): Generator<string> {
  const [askers, moments, questions, answerers, endings] = sentences();
  const lists = [questions, endings, answerers, askers, moments];
  for (let number = from; number < from + count; number++) {
    let rest = number * step;
    const [question, ending, answerer, asker, moment] = lists.map((list) => {
      const at = rest % list.length;
      rest = Math.floor(rest / list.length);
      return list[at];
    });
    const [asked, answer] = question.split('|');
    yield `${asker} ${moment} ${asked} ${answerer} “${answer}” ${ending}`;
  }
}

let read: string[][] | undefined;
const sentences = () => (read ??= readEntries(composedSource, 1).map(({ lines }) => lines));
