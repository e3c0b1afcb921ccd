import type { CategoryKey, ContentParams } from '../content-address';

/** The passage of a push as the hub's programs name it; the fields depend on the section. */
export type LivePushData =
  | { module: number; book: string; chapter: number; verse: number }
  /** "<date code>-<translation id>", and the paragraph's key followed by "." and a segment. */
  | { module: number; sermon: string; paragraph: string }
  | { module: number; number: number; language: string; key: string; verse: number; segment: number }
  | { module: number; number: number; language: string; verse: number; segment: number };

export interface CommunicatorMessage {
  type?: string;
  application?: string | string[];
  /** "live-push": a passage goes live. "live-stop": the presentation ends. */
  action?: string;
  section?: CategoryKey;
  data?: LivePushData;
}

/** The verse that the read screens mark; none after a stop. */
export interface PresenterVerseChange {
  section: CategoryKey | null;
  data?: LivePushData;
}

/** A verse as the read screens key it: songs as "<language>-<index>", paragraphs as text. */
type VerseKey = number | string;

export function livePushData(
  section: CategoryKey,
  moduleId: number,
  params: ContentParams,
  verse: VerseKey,
): LivePushData {
  const address = params as unknown as Record<string, any>;
  switch (section) {
    case 'bible':
      return { module: moduleId, book: address['bookTitle'], chapter: address['chapterNumber'], verse: Number(verse) };
    case 'message':
    case 'kor':
      return {
        module: moduleId,
        sermon: `${address['sermonDatetime']}-${address['sermonTranslationId']}`,
        paragraph: `${verse}.0`,
      };
    case 'songs': {
      const [language, index] = String(verse).split('-');
      const key = address['songKey'] ?? '';
      return { module: moduleId, number: address['songNumber'], language, key, verse: Number(index), segment: 0 };
    }
    case 'poems':
      return {
        module: moduleId,
        number: address['poemNumber'],
        language: address['poemLanguageCode'],
        verse: Number(verse),
        segment: 0,
      };
  }
}

/** What a push names, in the words of the content's addresses. */
export interface PushedPassage {
  section: CategoryKey;
  moduleId: number;
  /** The fields that tell this unit from others; the Bible's book is known by its title only. */
  unit: Record<string, number | string>;
  verse: VerseKey;
  /** Of the presented verse; a song stands on the screen in all its languages. */
  language?: string;
  songKey?: string;
}

/** Reads a push from the network; nothing when it doesn't name a passage in the form that it should have. */
export function pushedPassage(section: unknown, data: unknown): PushedPassage | undefined {
  const fields = (typeof data === 'object' && data !== null ? data : {}) as Record<string, unknown>;
  const whole = (name: string) => (/^\d{1,9}$/.test(String(fields[name])) ? Number(fields[name]) : NaN);
  const text = (name: string) => (typeof fields[name] === 'string' ? fields[name] : '');
  const module = { moduleId: whole('module') };
  const language = /^[a-z]{2}$/.exec(text('language'))?.[0] ?? '';
  const passages: Record<CategoryKey, () => Omit<PushedPassage, 'section'>> = {
    bible: () => ({
      ...module,
      unit: { bookTitle: text('book'), chapterNumber: whole('chapter') },
      verse: whole('verse'),
    }),
    message: () => {
      const [, sermonDatetime = '', translation = NaN] = /^([A-Za-z0-9-]+)-(\d+)$/.exec(text('sermon')) ?? [];
      const paragraph = text('paragraph').replace(/\.\d+$/, '');
      return {
        ...module,
        unit: { sermonDatetime, sermonTranslationId: Number(translation) },
        verse: /^[A-Za-z0-9,-]+$/.exec(paragraph)?.[0] ?? '',
      };
    },
    kor: () => passages.message(),
    songs: () => ({
      ...module,
      unit: { songNumber: whole('number') },
      verse: language && whole('verse') >= 0 ? `${language}-${whole('verse')}` : '',
      language,
      songKey: text('key'),
    }),
    poems: () => ({
      ...module,
      unit: { poemNumber: whole('number'), poemLanguageCode: language },
      verse: whole('verse'),
      language,
    }),
  };
  if (typeof section !== 'string' || !Object.hasOwn(passages, section)) return undefined;
  const passage = passages[section as CategoryKey]();
  const missing = [passage.moduleId, passage.verse, ...Object.values(passage.unit)].some(
    (value) => value === '' || Number.isNaN(value),
  );
  return missing ? undefined : { section: section as CategoryKey, ...passage };
}

/** Whether a push is about the text that is open. */
export const isPushed = (passage: PushedPassage, section: CategoryKey, moduleId: number, params: ContentParams) =>
  passage.section === section &&
  passage.moduleId === moduleId &&
  Object.entries(passage.unit).every(
    ([field, value]) => (params as unknown as Record<string, unknown>)[field] === value,
  );
