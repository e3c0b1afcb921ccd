/*
 * Shows how much of the browser's storage quota is taken and lets the user ask that the browser
 * keep it for good. On init the storage manager's answers go into signals, and the template draws
 * itself from these and from what is computed out of them. The button sends its request to the
 * same manager and writes the answer into the same signal, so a grant hides both the usage bar and
 * the button, while a refusal fills the status line.
 */
import { Component, computed, signal, type OnInit } from '@angular/core';
import { LabelPipe, TextPipe } from '../../../../components/text.pipe';
import { byteSize, percentage } from './byte-size';

/** What this site may keep in the browser, and whether the browser may delete it by itself. */
@Component({
  selector: 'browser-storage',
  imports: [LabelPipe, TextPipe],
  styles: `
    .use::after {
      content: '';
      display: block;
      height: 8px;
      margin: 8px 0 16px;
      border-radius: 4px;
      background: linear-gradient(to right, var(--accent) var(--part), var(--line) 0);
    }
    .pair {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
    }
    .answer {
      margin: 8px 0 0;
    }
    .answer:empty {
      margin: 0;
    }
  `,
  template: `
    <p>
      @if (deletesUnvisited()) {
        {{ 'SETTINGS_ACCOUNT_NOTICE_BROWSER_DELETES_UNVISITED' | text }}
      } @else {
        {{ 'SETTINGS_ACCOUNT_NOTICE_BROWSER_INSTRUCTIONS' | text }}
      }
    </p>
    @if (!userStoragePersistent()) {
      @if (use(); as use) {
        <div class="use" [style.--part]="use.part + '%'">
          {{ 'SETTINGS_ACCOUNT_USED_STORAGE' | label }} {{ use.used }} / {{ use.total }} ({{ use.part }} %)
        </div>
      }
    }
    @if (userStoragePersistenceAvailable()) {
      <div class="pair">
        <span>
          {{ 'SETTINGS_ACCOUNT_PERSISTENCE' | label }}
          @if (userStoragePersistent()) {
            <span class="state good enabled">{{ 'SETTINGS_ACCOUNT_ENABLED' | text }}</span>
          } @else {
            <span class="state bad disabled">{{ 'SETTINGS_ACCOUNT_DISABLED' | text }}</span>
          }
        </span>
        @if (!userStoragePersistent()) {
          <button type="button" class="command" (click)="enableStoragePersistence()">
            {{ 'SETTINGS_ACCOUNT_ENABLE' | text }}
          </button>
        }
      </div>
      <p class="answer" role="status">{{ refused() ? ('SETTINGS_ACCOUNT_NOT_ENABLED' | text) : '' }}</p>
    }
  `,
})
export class BrowserStorage implements OnInit {
  /** Absent where the page came over an unsafe connection, and in part in some browsers. */
  private readonly storage = navigator.storage as Partial<StorageManager> | undefined;
  /**
   * Stays undefined until the browser has answered, and for good where it offers no estimate; the
   * usage bar isn't drawn then.
   */
  private readonly estimate = signal<StorageEstimate | undefined>(undefined);
  protected readonly userStoragePersistenceAvailable = signal(false);
  protected readonly userStoragePersistent = signal(false);
  protected readonly refused = signal(false);
  /** Safari and all browsers built on it, whatever space is free; not what was added to the home screen. */
  protected readonly deletesUnvisited = computed(
    () =>
      navigator.vendor.startsWith('Apple') &&
      !(navigator as { standalone?: boolean }).standalone &&
      !this.userStoragePersistent(),
  );

  /**
   * A figure that the browser leaves out counts as 0. With 123,500,000 bytes used of 2,000,000,000
   * this gives '123.5 MB', '2.0 GB' and '6.2'; the template adds the percent sign itself, for the
   * text as well as for the width of the bar.
   */
  protected readonly use = computed(() => {
    const estimate = this.estimate();
    if (!estimate) return undefined;
    const { usage = 0, quota = 0 } = estimate;
    return { used: byteSize(usage), total: byteSize(quota), part: percentage(usage, quota) };
  });

  async ngOnInit(): Promise<void> {
    const { storage } = this;
    if (storage?.estimate) this.estimate.set(await storage.estimate());
    // Both methods must be there, since the button that this makes visible calls persist without a
    // check of its own.
    if (!storage?.persist || !storage.persisted) return;
    this.userStoragePersistent.set(await storage.persisted());
    // Set after the state is known, so that the row doesn't first say "disabled" where storage is
    // already persistent.
    this.userStoragePersistenceAvailable.set(true);
  }

  /** The browser decides; most ask nobody and go by how often the site is used. */
  protected async enableStoragePersistence(): Promise<void> {
    // Empties the status line first, so that a second refusal is again a change of its text.
    this.refused.set(false);
    const granted = await this.storage!.persist!();
    this.userStoragePersistent.set(granted);
    this.refused.set(!granted);
  }
}
