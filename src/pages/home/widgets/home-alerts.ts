/*
 * Shows the unread alerts as a card, which is absent while there are none. They are asked for on
 * creation if the network is there, whenever the network is reported online, and after one has
 * been marked as read. These requests can overlap, so a counter decides whose answer may be shown.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { TextPipe, Texts } from '../../../components/text.pipe';
import { Network } from '../../../platform/network';
import { type Alert, AlertsService } from '../../../services/alerts';
import { LoggerService } from '../../../services/logger';

/** News from the maker, until the reader has read them. */
@Component({
  selector: 'home-alerts',
  imports: [SafeHtmlPipe, TextPipe],
  template: `
    @if (alerts().length) {
      <section class="card">
        <header>
          <h2>{{ 'HOME_ALERTS' | text }}</h2>
        </header>
        @for (alert of alerts(); track alert.id) {
          <div class="body">
            <h3 class="label">{{ alert.submitted }}</h3>
            <div [innerHTML]="alert.text[language()] ?? '' | safeHtml"></div>
            <button type="button" class="command" (click)="markAlertAsRead(alert)">
              {{ 'READ_MARK_AS_READ' | text }}
            </button>
          </div>
        }
      </section>
    }
  `,
  styles: `
    .command {
      width: 100%;
      margin-top: 10px;
    }
  `,
})
export class HomeAlertsComponent {
  private readonly alertsService = inject(AlertsService);
  private readonly network = inject(Network);
  private readonly logger = inject(LoggerService);
  private readonly texts = inject(Texts);
  protected readonly language = this.texts.activeLanguage;
  protected readonly alerts = signal<readonly Alert[]>([]);
  /**
   * Number of the latest request; it only grows.
   */
  private newest = 0;

  constructor() {
    if (this.network.online) void this.checkForAlerts();
    // Takes no argument to takeUntilDestroyed, which works only in an injection context such as
    // this constructor; the subscription ends with the component.
    this.network.online$.pipe(filter(Boolean), takeUntilDestroyed()).subscribe(() => void this.checkForAlerts());
  }

  async checkForAlerts(): Promise<void> {
    // Of two overlapping calls the first gets 1 and the second 2. If the answer to 1 comes last, 1
    // no longer equals newest and it is dropped, so an older list can't bring back an alert that
    // was marked as read in between.
    const request = ++this.newest;
    try {
      const alerts = await this.alertsService.unread();
      if (request === this.newest) this.alerts.set(alerts);
    } catch (e) {
      // The alerts shown before stay as they are.
      this.logger.error(e);
    }
  }

  protected markAlertAsRead({ id }: Alert): void {
    this.alertsService.markAsRead(id);
    // The next answer leaves it out.
    if (this.network.online) void this.checkForAlerts();
    else this.alerts.set([]);
  }
}
