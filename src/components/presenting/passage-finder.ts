/*
 * Turns a pushed section and its data into a passage with the whole text around it, read from the
 * modules on this device. The push first goes through pushedPassage and a check that its module is
 * there; then one private reader for its section fetches params, title and verses. A reader gives
 * undefined when it can't find the place, and that becomes the answer of find. Otherwise the
 * result is laid over the pushed fields, so a caller gets both in one object. The class itself
 * keeps nothing between calls.
 */
import { inject, Injectable } from '@angular/core';
import { BibleService } from '../../content/bible/bible-service';
import { inLines } from '../../content/entries/verse-text';
import { PoemsService } from '../../content/poems/poems-service';
import { KorService, MessageService } from '../../content/sermons/sermon-service';
import { SongsService } from '../../content/songs/songs-service';
import type { ContentParams } from '../../services/content-address';
import { pushedPassage, type PushedPassage } from '../../services/presenter/messages';
import type { VerseKey } from '../category/read/read-view';

/** A pushed passage as this device has it, with the whole text around it. */
export interface LivePassage extends PushedPassage {
  /** With titles, without the verse. */
  params: ContentParams;
  /** Markup: the chapter, or the sermon, song or poem by number and name. */
  title: string;
  /** Markup, by verse in reading order. */
  verses: ReadonlyMap<VerseKey, string>;
}

/**
 * What a reader adds to the pushed fields; undefined when the module has no such place.
 */
type Found = Pick<LivePassage, 'params' | 'title' | 'verses'> | undefined;

/** Finds what a push names among this device's modules. */
@Injectable({ providedIn: 'root' })
export class PassageFinder {
  private readonly bible = inject(BibleService);
  private readonly message = inject(MessageService);
  private readonly kor = inject(KorService);
  readonly songs = inject(SongsService);
  private readonly poems = inject(PoemsService);

  /** Nothing when the device lacks the passage, or the push names none. */
  async find(section: unknown, data: unknown): Promise<LivePassage | undefined> {
    const passage = pushedPassage(section, data);
    // The section doubles as the name of the field that holds its service, so renaming one of
    // those fields breaks this lookup. An id that isn't in the list ends here, before any reader
    // calls getModule with it.
    if (!passage || !(await this[passage.section].getModules()).some(({ id }) => id === passage.moduleId)) {
      return undefined;
    }
    const { moduleId, unit } = passage;
    // Functions rather than promises, so that only the reader of the pushed section runs. The
    // Record type makes the compiler demand an entry for a section that is added later.
    const inModule: Record<PushedPassage['section'], () => Promise<Found>> = {
      bible: () => this.chapter(moduleId, unit['bookTitle'] as string, unit['chapterNumber'] as number),
      message: () => this.sermon('message', passage),
      kor: () => this.sermon('kor', passage),
      songs: () => this.song(passage),
      poems: () => this.poem(passage),
    };
    const found = await inModule[passage.section]();
    // The reader's fields are spread last and win over pushed fields of the same name.
    return found && { ...passage, ...found };
  }

  /**
   * A push names the book by its title while verses are read by number, so the title has to equal
   * that of a book in this module.
   */
  private async chapter(moduleId: number, bookTitle: string, chapterNumber: number): Promise<Found> {
    const module = await this.bible.getModule(moduleId);
    const bookNumber = (await module.getBooks()).find(({ title }) => title === bookTitle)?.number;
    // Compared with undefined, so that a book with the number 0 would not count as missing.
    if (bookNumber === undefined) return undefined;
    const params = { bookNumber, bookTitle, chapterNumber };
    // The number goes into the markup as well as into the key, since a view that prints only the
    // values would otherwise show none.
    const verses = Array.from(
      await module.getVerses(params),
      ([number, text]) => [number, `<p><pn>${number}</pn> ${text}</p>`] as const,
    );
    return { params, title: `${bookTitle} ${chapterNumber}`, verses: new Map(verses) };
  }

  /**
   * Serves two sections, whose services are used alike. The date finds the translations, the id
   * picks one of them.
   */
  private async sermon(section: 'message' | 'kor', { moduleId, unit }: PushedPassage): Promise<Found> {
    const module = await this[section].getModule(moduleId);
    const place = unit as { sermonDatetime: string; sermonTranslationId: number };
    const translations = await module.getSermonTranslations(place.sermonDatetime);
    const sermon = translations.find(({ sermonTranslationId }) => sermonTranslationId === place.sermonTranslationId);
    if (!sermon) return undefined;
    // The pushed date and id come last, so they stand as pushed; the sermon's record supplies the
    // rest, such as the title.
    const params = { ...sermon, ...place } as ContentParams;
    return { params, title: `${place.sermonDatetime} - ${sermon.sermonTitle}`, verses: await module.getVerses(place) };
  }

  private async song({ moduleId, unit, language, verse, songKey }: PushedPassage): Promise<Found> {
    const module = await this.songs.getModule(moduleId);
    const songNumber = unit['songNumber'] as number;
    const song = (await module.getSongTranslations(songNumber)).find((one) => one.songLanguageCode === language);
    const texts = await module.getVerses({ songNumber });
    // These keys are strings, and a Map doesn't take 3 for "3", so the verse is converted first. A
    // song without that verse counts as not found, which spares the caller a passage in which
    // nothing can be marked.
    if (!song || !texts.has(String(verse))) return undefined;
    return {
      params: { ...song, songNumber, songKey },
      title: `${songNumber} - ${song.songTitle}`,
      verses: new Map(Array.from(texts, ([key, { text }]) => [key, inLines(text)])),
    };
  }

  private async poem({ moduleId, unit, language, verse }: PushedPassage): Promise<Found> {
    const module = await this.poems.getModule(moduleId);
    const place = unit as { poemNumber: number; poemLanguageCode: string };
    const poem = (await module.getPoemTranslations(place.poemNumber)).find((one) => one.poemLanguageCode === language);
    const texts = await module.getVerses(place);
    // Here the keys are numbers, so the conversion goes the other way than for songs: "3" is
    // looked up as 3.
    if (!poem || !texts.has(Number(verse))) return undefined;
    return {
      params: { ...poem, ...place },
      title: `${place.poemNumber} - ${poem.poemTitle}`,
      verses: new Map(Array.from(texts, ([key, text]) => [key, inLines(text)])),
    };
  }
}
