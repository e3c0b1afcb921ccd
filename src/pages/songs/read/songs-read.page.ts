/*
 * Shows one song and lets the reader switch its languages and its key, or change between the words
 * and the music sheet. `open` turns the given parameters into verse keys and a choice of languages
 * before the base class goes on; `load` fetches the song and `prepared` settles languages, sheets
 * and key for it. The `languages` signal is the shared state: `shown` reads it, and scrolling and
 * the selection of verses follow it. An empty list there means every language, so code that reads
 * it must treat empty apart. Choices made by the reader are also saved with the screen.
 */
import { afterNextRender, Component, computed, inject, Injector, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CategoryReadPage } from '../../../components/category/read/category-read-page';
import { ReadFrame } from '../../../components/category/read/read-frame';
import type { ReadUnit, VerseKey } from '../../../components/category/read/read-view';
import type { ScreenParams } from '../../../components/navigation/pages';
import { TextPipe } from '../../../components/text.pipe';
import { SongsService } from '../../../content/songs/songs-service';
import type { SongContentParams } from '../../../services/content-address';
import { SheetMode } from './sheet-mode';
import { SongFilters } from './song-filters';
import { headingOf, languageOf, loadSong, type SongUnit } from './song-unit';
import { SongSheet } from './song-sheet';

/** One song in one, several or all of its languages, or its music sheet. */
@Component({
  selector: 'page-songs-read',
  imports: [IonButton, IonButtons, IonIcon, ReadFrame, SongFilters, SongSheet, TextPipe],
  templateUrl: './songs-read.page.html',
})
export class SongsReadPage extends CategoryReadPage<SongContentParams> {
  readonly icon = 'nav-songs';
  private readonly songsService = inject(SongsService);
  protected readonly song = computed(() => this.unit() as SongUnit | undefined);
  /** Those that are shown; empty for all. */
  protected readonly languages = signal<readonly string[]>([]);
  /**
   * With nothing chosen the length 0 falls through to the song's own count: a choice of [] is true
   * for a song in one language and false for one in three. Before a song is there it is false.
   */
  protected readonly oneLanguage = computed(() => (this.languages().length || this.song()?.languages.length) === 1);
  /**
   * Works on the same `textShown` signal as this page, so a change on either side is seen by both.
   */
  protected readonly sheets = new SheetMode(this.textShown);
  private readonly drawing = inject(Injector);
  private hasLeft = false;

  constructor() {
    // `inject` is called again because the fields can't be read before `super` returns.
    // `additions` may use `this` only because it runs later, when there is a unit.
    super('songs', inject(SongsService), {
      lineEnd: '\r\n\r\n',
      copied: 'READ_VERSES_COPIED',
      additions: ({ songs }) => {
        const { songWriterText, songWriterMusic } = this.unit()!.params;
        // A missing name is dropped together with its comma: only a writer of the text gives that
        // name alone.
        return [songs.writer && [songWriterText, songWriterMusic].filter(Boolean).join(', ')];
      },
    });
  }

  /** Outside, a verse of a song is often known by its number alone. */
  override async open(params: ScreenParams): Promise<void> {
    const { songLanguageCode, verseNumber, displayAllLanguages, languagesShown } = params;
    // With the language "en", 3 or "3" becomes "en-3". A full key, a list of such keys or
    // undefined doesn't match the digits and passes through as it is.
    const named: VerseKey | VerseKey[] | undefined = /^\d+$/.test(String(verseNumber))
      ? `${songLanguageCode}-${verseNumber}`
      : verseNumber;
    // The verses that are asked for must be seen.
    const verses = [named ?? []].flat().map(languageOf);
    // A list that is given wins, even an empty one. Otherwise each language of the verses is taken
    // once, and without verses the song's language alone.
    const languages = languagesShown ?? (verses.length ? [...new Set(verses)] : [songLanguageCode]);
    await super.open({
      ...params,
      verseNumber: named,
      languagesShown: displayAllLanguages === true ? [] : languages,
    });
  }

  /** Also of a language that isn't shown yet. */
  override scrollToVerse(key: VerseKey): void {
    if (this.shown(key)) return super.scrollToVerse(key);
    // A verse that isn't shown means that the list isn't empty and lacks its language, so this
    // toggle adds and doesn't remove.
    this.toggleLanguage(languageOf(key));
    // The verses of the added language are drawn only with the next rendering, so scrolling has to
    // wait for it. The injector is passed because this runs outside an injection context.
    afterNextRender({ mixedReadWrite: () => super.scrollToVerse(key) }, { injector: this.drawing });
  }

  override ionViewWillLeave(): void {
    super.ionViewWillLeave();
    // Stays true from the first leaving on, so the first entry doesn't fetch the sheets a second
    // time.
    this.hasLeft = true;
  }

  override async ionViewWillEnter(): Promise<void> {
    super.ionViewWillEnter();
    const unit = this.song();
    if (unit && this.hasLeft) await this.refreshSheets(unit).catch((e: unknown) => this.logger.error(e));
  }

  load(moduleId: number, place: SongContentParams): Promise<SongUnit> {
    return loadSong(this.songsService, moduleId, place);
  }

  override prepared(unit: ReadUnit<SongContentParams>, asked: ScreenParams): ReadUnit<SongContentParams> {
    const { languages, params } = unit as SongUnit;
    const open = this.unit();
    // An update leaves the reader where he is.
    const stays = open?.params.songNumber === params.songNumber && open.moduleId === unit.moduleId;
    // What is asked for comes first, then the present choice if the same song stays open, then the
    // song's language.
    const wanted: readonly string[] = asked['languagesShown'] ?? (stays ? this.languages() : [params.songLanguageCode]);
    const there = wanted.filter((language) => languages.includes(language));
    // For a song in "en" and "de", a wish for "de" and "fr" leaves "de", and "fr" alone falls back
    // to the song's language. An empty wish stays empty, which means all.
    this.languages.set(wanted.length && !there.length ? [params.songLanguageCode] : there);
    // Kept together with the text's address.
    this.screen.params['languagesShown'] = this.languages();
    this.sheets.show((unit as SongUnit).musicsheets);
    const wantedKey = asked['songKey'] ?? (stays ? open.params.songKey : undefined);
    // A key that the song doesn't list is passed over for its default one.
    const songKey = params.songKeys!.find((key) => key === wantedKey) ?? params.songKey;
    return withKey(unit, songKey!);
  }

  protected override shown(key: VerseKey): boolean {
    return !this.languages().length || this.languages().includes(languageOf(key));
  }

  protected override selectedVerse(): ScreenParams {
    const verse = super.selectedVerse();
    // Undoes what `open` did: "en-3" is given out as the language "en" and the number 3.
    const [songLanguageCode, index] = String(verse['verseNumber']).split('-');
    return { ...verse, songLanguageCode, verseNumber: Number(index) };
  }

  /** Shows or hides a language; "all" shows every one, as does hiding the last. */
  protected toggleLanguage(language: string): void {
    const chosen = new Set(language === 'all' ? [] : this.languages());
    // `delete` returns false for a language that wasn't chosen, which is then added. From "all", a
    // click on "en" leaves only "en"; a second click empties the list and shows all again.
    if (language !== 'all' && !chosen.delete(language)) chosen.add(language);
    // Filtering the song's own list keeps its order, whatever the order of the clicks.
    this.languages.set(this.song()!.languages.filter((one) => chosen.has(one)));
    // What can't be seen can't be copied.
    this.selection.select(this.selection.versesSelected().filter((key) => this.shown(key)));
    this.screen.save({ languagesShown: this.languages() });
  }

  protected toggleKey(songKey: string): void {
    this.unit.update((unit) => unit && withKey(unit, songKey));
    this.screen.save({ songKey });
  }

  /** Puts another key of the presented song on the wall. */
  protected presenterSwitchKey(songKey: string): void {
    if (!this.presenting.leadsHub()) return;
    this.toggleKey(songKey);
    // The verse that is being presented is sent again, now with the new key, or else the first
    // one. A song without verses sends nothing.
    const verse = this.presenting.presenterVerseNumber() ?? this.verses()[0]?.key;
    if (verse !== undefined) this.presenting.onPresenterModeClick(verse);
  }

  override async toggleMorePopover(event: Event): Promise<void> {
    const choice = await this.menus.more(event, 'songs-read-more', () => ({
      musicsheetsAvailable: this.sheets.available(),
      showMusicsheet: this.sheets.showMusicsheet(),
    }));
    if (choice) await this.choose(choice, event);
  }

  protected override async choose(choice: string, event: Event): Promise<void> {
    if (choice !== 'lyrics' && choice !== 'musicsheet') return super.choose(choice, event);
    if (choice === 'musicsheet') {
      // Both work on the words.
      if (this.inlineSearch.search()) this.toggleSearch();
      this.highlighting.close();
    }
    // Has to come last: `toggleSearch` sets `textShown` to true, which would undo the choice of
    // the sheet.
    this.sheets.choose(choice === 'musicsheet');
  }

  /** In the words, which come in the sheet's place for it. */
  override toggleSearch(): void {
    this.textShown.set(true);
    super.toggleSearch();
  }

  /** They may have been saved or deleted on another screen. */
  private async refreshSheets(unit: SongUnit): Promise<void> {
    const module = await this.songsService.getModule(unit.moduleId);
    const musicsheets = await module.getMusicsheets(unit.params);
    // Another song may have been opened during the two waits, and these sheets aren't for it.
    if (this.song()?.params.songNumber !== unit.params.songNumber) return;
    // Compared before `show` puts the new sheets in the place of the old.
    if (musicsheets.size !== this.sheets.musicsheets().size) this.opening.ahead.forget();
    this.sheets.show(musicsheets);
  }
}

/**
 * Returns a copy, so that the signal notices the change, and makes the heading anew because it is
 * built from the parameters.
 */
function withKey(unit: ReadUnit<SongContentParams>, songKey: string): ReadUnit<SongContentParams> {
  const params = { ...unit.params, songKey };
  return { ...unit, params, heading: headingOf(params) };
}
