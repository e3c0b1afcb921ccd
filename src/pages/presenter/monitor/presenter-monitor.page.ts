import { afterRenderEffect, Component, computed, inject, resource, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { FullscreenReading } from '../../../components/category/read/fullscreen-reading';
import { takeTabBarRoom } from '../../../components/category/read/tab-bar-room';
import { TextStyle } from '../../../components/category/read/text-style';
import { closeOnBack } from '../../../components/navigation/close-on-back';
import { Dialogs } from '../../../components/navigation/dialogs';
import { LivePresentation } from '../../../components/presenting/live-presentation';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { ControlNamePipe } from '../../../components/text.pipe';
import { ZoomPanDirective } from '../../../components/zoom-pan.directive';
import { SongsService } from '../../../content/songs/songs-service';
import { TabIndex } from '../../../services/tabs';

/** The passage on the wall, as large as the user reads. It follows whoever presents. */
@Component({
  selector: 'page-presenter-monitor',
  host: {
    class: 'ion-page',
    '[class]': 'textStyle.readingStyle()',
    '(document:keydown.escape)': 'bars.leave()',
  },
  imports: [
    BackButton,
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    SafeHtmlPipe,
    ZoomPanDirective,
  ],
  templateUrl: './presenter-monitor.page.html',
  styleUrl: './presenter-monitor.page.css',
})
export class PresenterMonitorPage {
  protected readonly live = inject(LivePresentation);
  private readonly dialogs = inject(Dialogs);
  private readonly songsService = inject(SongsService);
  protected readonly textStyle = new TextStyle();

  protected readonly headerTitle = computed(() => this.live.passage()?.title ?? '');
  protected readonly contentText = computed(() => {
    const passage = this.live.passage();
    if (!passage) return '';
    // A verse that this device's translation lacks is named all the same.
    const missing = passage.section === 'bible' ? `<p><pn>${passage.verse}</pn></p>` : '';
    return passage.verses.get(passage.verse) ?? missing;
  });

  private readonly sheetsWanted = signal(this.songsService.showMusicsheet);
  /** Another verse of the same song needs no other sheets. */
  private readonly song = computed(
    () => {
      const passage = this.live.passage();
      return passage?.section === 'songs' ? passage : undefined;
    },
    { equal: (a, b) => a?.moduleId === b?.moduleId && a?.unit['songNumber'] === b?.unit['songNumber'] },
  );
  private readonly sheets = resource({
    params: this.song,
    loader: async ({ params: { moduleId, unit } }) =>
      (await this.songsService.getModule(moduleId)).getMusicsheets({ songNumber: unit['songNumber'] as number }),
  });
  /** The sheet for the key in which the song is sung. */
  protected readonly musicsheetData = computed(() =>
    this.sheets.hasValue() ? this.sheets.value().get(this.live.passage()?.songKey ?? '') : undefined,
  );
  protected readonly showMusicsheet = computed(() => this.musicsheetData() !== undefined && this.sheetsWanted());

  protected readonly bars = new FullscreenReading();
  protected readonly fullscreen = this.bars.fullscreen;

  private readonly inFront = signal(false);
  private readonly content = viewChild.required(IonContent);

  constructor() {
    // Each passage begins at its top. One that comes while the monitor is hidden can be moved only later.
    let begun = '';
    afterRenderEffect(() => {
      const text = this.contentText();
      if (!this.inFront() || text === begun) return;
      begun = text;
      void this.content().scrollToTop();
    });
    takeTabBarRoom(this.inFront, this.fullscreen);
    closeOnBack(() => (this.inFront() && this.fullscreen() ? () => this.bars.leave() : undefined));
  }

  ionViewWillEnter(): void {
    this.inFront.set(true);
    // The songs' own screen may have changed the choice meanwhile.
    this.sheetsWanted.set(this.songsService.showMusicsheet);
  }

  ionViewWillLeave(): void {
    this.inFront.set(false);
    this.bars.leave();
  }

  protected goToFullContent(): void {
    void this.live.goToFullContent(TabIndex.presenter);
  }

  protected async toggleMorePopover(event: Event): Promise<void> {
    const choice = await this.dialogs.popover<string>('presenter-monitor-more', event, {
      musicsheetsAvailable: this.musicsheetData() !== undefined,
      showMusicsheet: this.showMusicsheet(),
    });
    if (choice === 'lyrics' || choice === 'musicsheet') {
      this.songsService.showMusicsheet = choice === 'musicsheet';
      this.sheetsWanted.set(choice === 'musicsheet');
    }
    if (choice === 'settings') this.toggleTextSettings(event);
    if (choice === 'fullscreen') this.bars.enableFullscreen();
  }

  private toggleTextSettings(event: Event): void {
    void this.dialogs.popover('settings-textsettings', event);
  }

  /** The second of two quick taps means the whole screen, not the word below it. */
  protected pressed(event: MouseEvent): void {
    if (event.detail > 1) event.preventDefault();
  }

  /** On the second of two quick taps. */
  protected toggleFullscreen(event: Event): void {
    this.bars.toggleFullscreen(event);
  }
}
