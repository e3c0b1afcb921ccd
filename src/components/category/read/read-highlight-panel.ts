import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type HighlightColourCode, highlightColours } from '../../../services/highlight-colours';
import type { ReadingStyle } from '../../../services/reading-styles';
import { ControlNamePipe } from '../../text.pipe';

/** What a tap asks for: a colour, or to take colours (-1) or formats (-2) away; the others are formats of notes. */
export type HighlightCode = -2 | -1 | HighlightColourCode | 5 | 6 | 7 | 8 | 9 | 10;

const formats = [
  { code: -2, label: 'X', name: 'plain' },
  { code: 9, label: 'H', name: 'heading' },
  { code: 5, label: 'B', name: 'bold' },
  { code: 6, label: 'I', name: 'italic' },
  { code: 7, label: 'U', name: 'underline' },
  { code: 8, label: 'S', name: 'strike' },
  { code: 10, label: '(...)', name: 'comment' },
] as const;

const colours = [
  ...highlightColours,
  { code: -1, name: 'clear', swatch: 'linear-gradient(135deg, #fff 46%, #d43c30 46% 54%, #fff 54%)' },
] as const;

/** A row of colours for the selected text. It paints nothing itself. */
@Component({
  selector: 'read-highlight-panel',
  imports: [ControlNamePipe, IonIcon],
  template: `
    <div class="highlight-panel" [class]="style()">
      <div class="row">
        @if (formatting()) {
          <div>
            @for (format of formats; track format.code) {
              <button
                type="button"
                class="format"
                [class]="format.name"
                [attr.aria-label]="format.name | controlName"
                (click)="highlight(format.code)"
              >
                {{ format.label }}
              </button>
            }
          </div>
        }
        <div>
          @for (colour of colours; track colour.code) {
            <button
              type="button"
              class="swatch"
              [style.--swatch]="colour.swatch"
              [attr.aria-label]="colour.name | controlName"
              (click)="highlight(colour.code)"
            ></button>
          }
        </div>
      </div>
      <button type="button" class="close" [attr.aria-label]="'close' | controlName" (click)="close()">
        <ion-icon name="general-close" aria-hidden="true" />
      </button>
    </div>
  `,
  styles: `
    /* In the middle, below the text that it works on. */
    .highlight-panel {
      display: flex;
      align-items: center;
      justify-content: center;
    }
    /* On narrow screens the formats have a line of their own, so that no colour is out of sight. */
    .row {
      display: flex;
      flex: 0 1 auto;
      flex-wrap: wrap;
      padding: 0 6px;
    }
    .row > div {
      display: flex;
    }
    @media (max-width: 340px) {
      .row > div {
        flex-wrap: wrap;
      }
    }
    button {
      flex: none;
      width: 44px;
      height: 48px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      cursor: pointer;
    }
    .close {
      font-size: 24px;
    }
    .close ion-icon {
      display: block;
      margin: auto;
    }
    .swatch::before {
      content: '';
      display: block;
      width: 28px;
      height: 28px;
      margin: auto;
      border: 1px solid rgb(0 0 0 / 18%);
      border-radius: 50%;
      background: var(--swatch);
      /* They are what is chosen from, also where the system gives all else its own colours. */
      forced-color-adjust: none;
    }
    :is(.heading, .bold) {
      font-weight: 700;
    }
    .italic {
      font-style: italic;
    }
    .underline {
      text-decoration: underline;
    }
    .strike {
      text-decoration: line-through;
    }
    button:focus-visible {
      outline: 2px solid currentColor;
      outline-offset: -4px;
      border-radius: 12px;
    }
  `,
})
export class ReadHighlightPanelComponent {
  readonly style = input<ReadingStyle | ''>('');
  readonly formatting = input(false);
  readonly onHighlight = output<HighlightCode>();
  readonly onClose = output();

  protected readonly formats = formats;
  protected readonly colours = colours;

  protected highlight(code: HighlightCode): void {
    this.onHighlight.emit(code);
  }

  protected close(): void {
    this.onClose.emit();
  }
}
