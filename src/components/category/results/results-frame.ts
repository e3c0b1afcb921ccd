import {
  afterRenderEffect,
  type AfterViewInit,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BrowserService } from '../../../services/browser';
import { BackButton } from '../../back-button';
import { icons } from '../../icons';
import { LoadingState } from '../../loading-state';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { ControlNamePipe, LabelPipe, TextPipe } from '../../text.pipe';
import { WheelScrollTransformDirective } from '../../wheel-scroll-transform.directive';
import { ChoiceSelect } from '../home/choice-select';
import { PagerBar } from '../pager-bar';
import { ReadScrollThumb } from '../read/read-scroll-thumb';
import type { ResultsPage } from './results-page';

/** The screen of every page of results. */
@Component({
  selector: 'results-frame',
  host: { class: 'ion-page' },
  imports: [
    BackButton,
    ChoiceSelect,
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    LabelPipe,
    LoadingState,
    PagerBar,
    ReadScrollThumb,
    SafeHtmlPipe,
    TextPipe,
    WheelScrollTransformDirective,
  ],
  templateUrl: './results-frame.html',
  styles: `
    ul {
      max-width: 640px;
      margin: 0 auto;
      padding: 8px 16px 32px;
    }
    b ion-icon {
      margin-inline-end: 0.3em;
    }
    .kind {
      display: inline-block;
      width: 1em;
      height: 1em;
      margin-inline-end: 0.3em;
      vertical-align: -0.15em;
      background: var(--faint);
    }
    .hit b small {
      display: inline;
      margin-inline-start: 0.4em;
      font-size: 0.875em;
      font-weight: 400;
    }
    .unsearched {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
      max-width: 640px;
      margin: 0 auto;
      padding: 8px 8px 0 16px;
      color: var(--danger);
      font-size: 14px;
    }
  `,
})
export class ResultsFrame implements AfterViewInit {
  readonly page = input.required<ResultsPage<any>>();
  protected readonly phone = inject(BrowserService).phone;
  protected readonly sortings = computed(() =>
    this.page().sortings.map((value) => ({ value, label: sortingLabels[value] })),
  );
  private readonly chips = viewChild<ElementRef<HTMLElement>>('chips');
  private readonly content = viewChild.required(IonContent, { read: ElementRef });
  private readonly sortingSelect = viewChild.required(ChoiceSelect);
  private readonly listElement = viewChild<ElementRef<HTMLElement>>('list');

  /** Set when `ready` has settled. */
  scroller!: HTMLElement;
  private viewMade!: () => void;
  readonly ready = new Promise<void>((resolve) => (this.viewMade = resolve)).then(async () => {
    this.scroller = await (this.content().nativeElement as HTMLIonContentElement).getScrollElement();
  });

  constructor() {
    // The chosen chips of an earlier run may stand far along the row, and the row in a tab that isn't shown yet.
    afterRenderEffect((onCleanup) => {
      const row = this.page().results() && this.chips()?.nativeElement;
      if (!row) return;
      const shown = new ResizeObserver(() => {
        const chip = row.querySelector('.chip:not(:first-child)[aria-pressed="true"]');
        chip?.scrollIntoView({ inline: 'center', block: 'nearest' });
      });
      shown.observe(row);
      onCleanup(() => shown.disconnect());
    });
  }

  /** An icon element in every row would take longer than all the rest of the page. */
  protected drawing = (icon: string): string => `url("${icons[icon]}")`;

  /** The last chip that can be seen in a long row is seen in part. */
  protected showWhole({ target }: Event): void {
    const chip = (target as Element).closest('.chip');
    chip?.scrollIntoView({ inline: 'center', block: 'nearest', behavior: 'smooth' });
  }

  ngAfterViewInit(): void {
    this.viewMade();
  }

  toggleSorting(event: Event): void {
    this.sortingSelect().open(event);
  }

  list(): HTMLElement {
    return this.listElement()!.nativeElement;
  }

  texts(): HTMLElement[] {
    return Array.from(this.listElement()?.nativeElement.querySelectorAll<HTMLElement>('.text') ?? []);
  }

  top(): number {
    return this.scroller.getBoundingClientRect().top;
  }
}

/** "R" is for relevance. */
const sortingLabels = { relevanceAsc: 'R 123', relevanceDesc: 'R 321', numberAsc: '123', numberDesc: '321' };
