import type { SampleModule } from '../sample-module';
import { composedParagraphs, composedSource } from './composed-text';
import { writeSermons, type SermonText } from './sermon-module';

const paragraphs = 80;
const series = 20;
const places = ['Millbrook', 'Harrow Ferry', 'Oak Hollow', 'Camp at Stony Lake'];

/** Sermons that can be read, in any number; it is the module's id too. */
export const composedCollection = (sermons: number): SampleModule => ({
  category: 'message',
  id: sermons,
  about: { title: `${sermons} Evenings by the Fire`, language: 'en', default_for: '' },
  inputs: [composedSource],
  write: (files) => writeSermons(files, 'message', { 1: 'English' }, composedSermons(sermons)),
});

/** As many as one speaker gives in sixteen years, to measure how the app bears them. */
export const largeCollection = composedCollection(3000);

function* composedSermons(count: number): Generator<SermonText> {
  for (let index = 0; index < count; index++) {
    const day = new Date(Date.UTC(1947, 0, 5 + index * 2)).toISOString();
    yield {
      datetime: `${day.slice(2, 4)}-${day.slice(5, 7)}${day.slice(8, 10)}`,
      id_translation: 1,
      title: `Evening ${index + 1} by the Fire`,
      subtitle: '',
      series: `Year's Course ${(index % series) + 1}`,
      location: places[index % places.length],
      audiourl: '',
      paragraphs: [...composedParagraphs(paragraphs, index * paragraphs)].map((text, at) => [String(at + 1), text]),
    };
  }
}
