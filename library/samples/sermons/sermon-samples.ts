import { fileURLToPath } from 'node:url';
import type { SermonCategory } from '../../../src/content/sermons/sermon-kinds';
import { readRecordings } from '../recordings/recordings';
import type { SampleModule } from '../sample-module';
import { readEntries, type Edition } from '../source-text';
import { composedParagraphs, composedSource } from './composed-text';
import { writeSermons, type SermonText } from './sermon-module';

const collection = (
  category: SermonCategory,
  id: number,
  language: string,
  title: string,
  translations: Record<number, string>,
): SampleModule => {
  const source = fileURLToPath(new URL(`${category}-${language}.txt`, import.meta.url));
  return {
    category,
    id,
    about: { title, language, default_for: '' },
    inputs: [source, composedSource],
    write: (files, edition) => writeSermons(files, category, translations, readSermons(source, edition)),
    recordings: () => readRecordings(source, '1'),
  };
};

export const sermonSamples = [
  collection('message', 1, 'en', 'Sample Sermons', { 1: 'As preached', 2: 'Told for children' }),
  collection('message', 2, 'de', 'Beispielpredigten', { 1: 'Wortgetreu', 2: 'Für Kinder erzählt' }),
  collection('message', 3, 'ru', 'Примеры проповедей', { 1: 'Перевод' }),
  collection('message', 4, 'lt', 'Pavyzdiniai pamokslai', { 1: 'Vertimas' }),
  collection('kor', 1, 'en', 'Sample Talks', { 1: 'English' }),
  collection('kor', 2, 'de', 'Beispielandachten', { 1: 'Deutsch' }),
  collection('kor', 3, 'ru', 'Примеры бесед', { 1: 'Русский' }),
  collection('kor', 4, 'lt', 'Pavyzdiniai apmąstymai', { 1: 'Lietuvių' }),
];

function readSermons(source: string, edition: Edition): SermonText[] {
  return readEntries(source, edition).map(({ heading, fields, lines }) => {
    const [datetime] = heading.split(' ', 1);
    return {
      datetime,
      id_translation: Number(fields['translation'] ?? 1),
      title: heading.slice(datetime.length + 1),
      subtitle: fields['subtitle'] ?? '',
      series: fields['series'] ?? '',
      location: fields['place'] ?? '',
      audiourl: fields['recording'] ?? '',
      videourl: fields['video'] ? `https://video.example/${datetime}` : '',
      skip_time: Number(fields['skip'] ?? 0),
      paragraphs: [...numbered([...lines, ...composed(Number(fields['composed'] ?? 0) - lines.length)])],
    };
  });
}

const composed = (count: number) =>
  [...composedParagraphs(count)].map((text, index) => (index % 40 === 10 ? `[2] ${text}` : text));

/** A line that stands for several paragraphs of the original begins with how many, as in "[2] ". */
function* numbered(lines: string[]): Generator<[number: string, text: string]> {
  let first = 1;
  for (const line of lines) {
    const [mark, count] = /^\[(\d+)\] /.exec(line) ?? ['', 1];
    const last = first + Number(count) - 1;
    yield [last > first ? `${first}-${last}` : String(first), line.slice(mark.length)];
    first = last + 1;
  }
}
