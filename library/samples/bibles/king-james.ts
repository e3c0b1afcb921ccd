import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { allBooks, writeBible, type BibleText } from './bible-module';
import type { SampleModule } from '../sample-module';

const source = createRequire(import.meta.url).resolve('kjv/json/verses-1769.json');

export const kingJames: SampleModule = {
  category: 'bible',
  id: 1,
  about: { title: 'King James Version', shortname: 'KJV', language: 'en', default_for: 'en,es,fr,id,lt,pt,ru' },
  inputs: [source],
  write: ({ module }) =>
    writeBible(module, { books: allBooks(), verses: verses(), superscripts: [], otherNumbers: [] }),
};

/** The source has one text for each "1 Samuel 3:10"; "# " begins a paragraph, words in brackets were supplied. */
function verses(): BibleText['verses'] {
  const texts = JSON.parse(readFileSync(source, 'utf8')) as Record<string, string>;
  const books: string[] = [];
  return Object.entries(texts).map(([reference, text]) => {
    const [, book, chapter, verse] = /^(.+) (\d+):(\d+)$/.exec(reference)!;
    if (books.at(-1) !== book) books.push(book);
    const markup = text.replace(/^# /, '').replaceAll('[', '<i>').replaceAll(']', '</i>');
    return [books.length, Number(chapter), Number(verse), markup];
  });
}
