import { type EntryText, readLanguages, writeEntries } from '../entry-module';
import type { SampleModule } from '../sample-module';
import type { SourceEntry } from '../source-text';
import { keysOf, readSongs, sheetsOf, songbook, writeMusicsheets } from './song-samples';

const languages = ['en', 'de', 'es'];
const stanzas = 4;
const writers = ['Ada Fernley', 'Jonas Merle', 'Lene Voss', 'Henrik Daal', 'Pia Lindgaard', 'Tomas Rell'];
/** Prime, so that neighbours are made of lines that stand far apart. */
const step = 7919;

/** Songs that can be sung, in any number; it is the module's id too. Every fifth has one language, and about one in twenty has sheets. */
export const composedSongbook = (songs: number): SampleModule => ({
  category: 'songs',
  id: songs,
  about: { title: `${songs} Songs for Every Evening`, language: 'en', default_for: '' },
  inputs: songbook.inputs,
  write: ({ module, musicsheets }) => {
    const samples = readSongs(1);
    const lines = new Map(languages.map((code) => [code, linesOf(samples, code)]));
    const numbers = Array.from({ length: songs }, (_, index) => index + 1);
    const entries = numbers.map((number) => composedSong(number, samples, lines));
    writeEntries(module, 'songs', ['key', 'suffix', 'writer_text', 'writer_music'], entries);
    writeMusicsheets(
      musicsheets,
      numbers.filter((number) => number % 10 === 0).flatMap((number) => sheetsOf(number, sampleOf(number, samples))),
    );
  },
});

/** As many as stand on a church's shelf, to measure how the app bears them. */
export const largeSongbook = composedSongbook(4000);

/** Whose keys and sheets it has. */
const sampleOf = (number: number, samples: SourceEntry[]) =>
  samples[(number + Math.floor(number / 10)) % samples.length];

function linesOf(samples: SourceEntry[], code: string): string[] {
  const texts = samples.flatMap(readLanguages).filter((text) => text.code === code);
  return texts.flatMap(({ verses }) => verses).flatMap((verse) => verse.split('$'));
}

function composedSong(number: number, samples: SourceEntry[], lines: Map<string, string[]>): EntryText {
  const sung = languages.slice(0, number % 5 === 0 ? 1 : undefined);
  const writer = (at: number) => writers[(number * at) % writers.length];
  return {
    columns: {
      number,
      key: JSON.stringify(keysOf(sampleOf(number, samples))),
      suffix: '',
      writer_text: `${writer(1)} ${1650 + (number % 350)}`,
      writer_music: writer(5),
    },
    languages: sung.map((code) => {
      const all = lines.get(code)!;
      const line = (at: number) => all[((number * stanzas * 4 + at) * step) % all.length];
      const verses = Array.from({ length: stanzas }, (_, verse) =>
        [0, 1, 2, 3].map((at) => line(verse * 4 + at)).join('$'),
      );
      // As songbooks do.
      return { code, title: line(0).replace(/[^\p{L}\p{N}]+$/u, ''), audiourl: '', verses };
    }),
  };
}
