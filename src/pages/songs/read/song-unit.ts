import type { ReadUnit, Verse, VerseKey } from '../../../components/category/read/read-view';
import { inLines } from '../../../content/entries/verse-text';
import { NotThere } from '../../../content/module-database';
import type { SongsService } from '../../../content/songs/songs-service';
import type { SongContentParams } from '../../../services/content-address';

export interface SongUnit extends ReadUnit<SongContentParams> {
  languages: readonly string[];
  /** Addresses of pictures by key. */
  musicsheets: ReadonlyMap<string, string>;
}

/** Of a verse such as "en-3". */
export const languageOf = (key: VerseKey): string => String(key).split('-')[0];

/** How song texts begin a chorus or a bridge; the mark is shown as well. */
const kinds = { chorus: /^(\*|CHORUS)/, bridge: /^(#|BRIDGE)/ };
const kindOf = (text: string): Verse['kind'] =>
  (Object.keys(kinds) as (keyof typeof kinds)[]).find((kind) => kinds[kind].test(text));

/** Title, writers and key. */
export const headingOf = ({
  songTitle = '',
  songWriterText,
  songWriterMusic,
  songKey,
}: SongContentParams): string[] => [
  songTitle,
  [songWriterText, songWriterMusic].filter(Boolean).join(' / '),
  songKey ? `<b class="key">${songKey}</b>` : '',
];

/** A song with all its languages. Where it lacks the one asked for, it opens in the first that it has. */
export async function loadSong(
  songs: SongsService,
  moduleId: number,
  { songNumber, songLanguageCode }: SongContentParams,
): Promise<SongUnit> {
  const module = await songs.getModule(moduleId);
  const [translations, texts, musicsheets, previous, next] = await Promise.all([
    module.getSongTranslations(songNumber),
    module.getVerses({ songNumber }),
    module.getMusicsheets({ songNumber }),
    module.getPreviousSong(songNumber),
    module.getNextSong(songNumber),
  ]);
  if (!texts.size) throw new NotThere(`Module ${moduleId} has no song ${songNumber}`);
  // In the module's order, and whatever has a text but no title behind them.
  const titled = translations.map((one) => one.songLanguageCode);
  const written = new Set(Array.from(texts.keys(), languageOf));
  const languages = [...new Set([...titled, ...written])].filter((one) => written.has(one));
  const language = languages.includes(songLanguageCode) ? songLanguageCode : languages[0];
  const params = await module.getReadContentParams({ songNumber, songLanguageCode: language });
  const { songTitle, songAudioUrl } = params;
  const firsts = new Set(languages.map((one) => [...texts.keys()].find((key) => languageOf(key) === one)));
  return {
    moduleId,
    params,
    title: songs.getReference(params),
    heading: headingOf(params),
    presentedTitle: { ofText: songTitle, ofVerse: songs.getReference(params) },
    recording: songAudioUrl ? { title: songTitle, artist: '' } : undefined,
    verses: new Map(
      Array.from(texts, ([key, { text, language }]) => [
        key,
        { html: inLines(text), kind: kindOf(text), language: firsts.has(key) ? language : undefined },
      ]),
    ),
    languageOf,
    languages,
    musicsheets,
    previous: previous || undefined,
    next: next || undefined,
  };
}
