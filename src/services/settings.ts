import { Subject } from 'rxjs';
import { readJson, type StoredValues } from '../platform/values';
import { convertedParameters, copyOptions, ReferencePlace, type CopyingParameters } from './copy-options';
import type { ReadingStyle } from './reading-styles';
import { RunState } from './run-state';
import { tabs, type TabKey } from './tabs';

export type ShowTabsSections = Record<TabKey, boolean>;
export type ContentSection = 'bible' | 'message' | 'kor' | 'books' | 'songs' | 'poems';
export type ContentSectionEnabled = Record<ContentSection, boolean>;
export type QuickAccessView = 'history' | 'search' | 'textsettings' | 'annotations' | 'bookmarks' | 'highlights';

export interface AppSettings {
  /** Read once at start; a change takes effect after a restart. */
  pageTransitions: boolean;
  immersiveMode: boolean;
  uiLanguage: string;
  swipes: boolean;
  showTabs: boolean;
  showTabsSections: ShowTabsSections;
  contentSectionEnabled: ContentSectionEnabled;
  copyingParameters: CopyingParameters;
  quickAccess: { readView: QuickAccessView };
  fulltextSearchFilterMode: 'single' | 'multi';
  /** Pixels. */
  fontSize: number;
  typeface: 'Helvetica' | 'Times New Roman';
  textAlignment: 'left' | 'justify' | 'center';
  readingStyle: ReadingStyle;
  /** The read screens hide their bars while the reader scrolls down. */
  fullscreenMode: boolean;
}

const shownAtFirst: readonly TabKey[] = ['bible', 'message', 'kor', 'books', 'notes'];

const defaults = (): AppSettings => ({
  pageTransitions: true,
  immersiveMode: false,
  uiLanguage: 'en',
  swipes: true,
  showTabs: true,
  showTabsSections: Object.fromEntries(tabs.map(({ key }) => [key, shownAtFirst.includes(key)])) as ShowTabsSections,
  contentSectionEnabled: { bible: true, message: true, kor: true, books: true, songs: true, poems: true },
  copyingParameters: {
    shareCopy: copyOptions(ReferencePlace.before),
    addToNote: copyOptions(ReferencePlace.before),
  },
  quickAccess: { readView: 'history' },
  fulltextSearchFilterMode: 'single',
  fontSize: 16,
  typeface: 'Helvetica',
  textAlignment: 'left',
  readingStyle: 'light',
  fullscreenMode: true,
});

/** The settings that announce their new value, in the order in which they do. */
const announced = [
  'immersiveMode',
  'swipes',
  'showTabs',
  'showTabsSections',
  'contentSectionEnabled',
  'copyingParameters',
  'quickAccess',
  'fulltextSearchFilterMode',
  'fontSize',
  'typeface',
  'textAlignment',
  'readingStyle',
  'fullscreenMode',
] as const satisfies readonly (keyof AppSettings)[];
type Announced = (typeof announced)[number];

const storageKey = 'settings';
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What the user has set. It also tells what the present run shows, under the one name that all screens ask. */
export class SettingsService extends RunState {
  private configsLoaded = false;
  private firstLaunch = true;

  private readonly changes = Object.fromEntries(announced.map((field) => [field, new Subject()])) as unknown as {
    [K in Announced]: Subject<AppSettings[K]>;
  };
  readonly immersiveMode$ = this.changes.immersiveMode.asObservable();
  readonly swipes$ = this.changes.swipes.asObservable();
  readonly showTabs$ = this.changes.showTabs.asObservable();
  readonly showTabsSections$ = this.changes.showTabsSections.asObservable();
  readonly contentSectionEnabled$ = this.changes.contentSectionEnabled.asObservable();
  readonly copyingParameters$ = this.changes.copyingParameters.asObservable();
  readonly quickAccess$ = this.changes.quickAccess.asObservable();
  readonly fulltextSearchFilterMode$ = this.changes.fulltextSearchFilterMode.asObservable();
  readonly fontSize$ = this.changes.fontSize.asObservable();
  readonly typeface$ = this.changes.typeface.asObservable();
  readonly textAlignment$ = this.changes.textAlignment.asObservable();
  readonly readingStyle$ = this.changes.readingStyle.asObservable();
  readonly fullscreenMode$ = this.changes.fullscreenMode.asObservable();

  constructor(private readonly values: StoredValues) {
    super();
  }

  /** The stored record over the defaults, as a fresh copy. */
  getConfigs(): AppSettings {
    const stored = this.stored();
    if (!this.configsLoaded) this.firstLaunch = !stored;
    this.configsLoaded = true;
    if (!stored) {
      const first = defaults();
      // An unreadable record stays where it is until the user changes a setting.
      if (this.values.get(storageKey) === null) this.store(first);
      return first;
    }
    const copying = convertedParameters(stored['copyingParameters']);
    if (copying) {
      stored['copyingParameters'] = copying;
      this.store(stored);
    }
    return merged(defaults(), stored);
  }

  /** Announces the new values, then stores them. A record among them replaces the stored one whole. */
  saveChanges(changes: Partial<AppSettings>): void {
    for (const field of announced) {
      if (field in changes) (this.changes[field] as Subject<unknown>).next(changes[field]);
    }
    this.store({ ...this.getConfigs(), ...changes });
  }

  /** Whether no record existed when this run began. */
  isFirstLaunch = () => this.firstLaunch;

  get usePageTransitions(): boolean {
    return this.getConfigs().pageTransitions;
  }

  private stored(): Record<string, unknown> | undefined {
    const record = readJson<unknown>(this.values, storageKey);
    return isRecord(record) ? record : undefined;
  }

  private store(record: unknown): void {
    this.values.set(storageKey, JSON.stringify(record));
  }
}

/** Stored members lie over the defaults, one level deep; a value of another type than its default counts as missing. */
function merged(settings: AppSettings, stored: Record<string, unknown>): AppSettings {
  const result = settings as unknown as Record<string, unknown>;
  for (const [field, standard] of Object.entries(result)) {
    const value = stored[field];
    if (isRecord(standard)) {
      if (isRecord(value)) result[field] = { ...standard, ...value };
    } else if (typeof value === typeof standard) {
      result[field] = value;
    }
  }
  return settings;
}
