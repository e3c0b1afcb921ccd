import { Subject } from 'rxjs';
import { readJson, type StoredValues } from '../platform/values';
import { RecentSearches, type RecentSearch } from './recent-searches';

/** Which content widgets the home dashboard shows. */
export interface HomeWidgetsVisibility {
  read: boolean;
  history: boolean;
  notes: boolean;
  highlights: boolean;
  bookmarks: boolean;
  annotations: boolean;
}

export type PreviewMode = 'ellipse' | 'full';

/** What the home dashboard keeps beyond its screens. Its recent searches work like those of a category. */
export class HomeService {
  private readonly recentSearches: RecentSearches;
  private savedTab?: number;
  readonly togglePreviewMode = new Subject<PreviewMode>();
  readonly togglePreviewMode$ = this.togglePreviewMode.asObservable();
  private readonly toggleWidgetsVisibility = new Subject<HomeWidgetsVisibility>();
  readonly toggleWidgetsVisibility$ = this.toggleWidgetsVisibility.asObservable();

  constructor(private readonly values: StoredValues) {
    this.recentSearches = new RecentSearches(values, 'homeRecentSearches');
  }

  getRecentSearches = (): RecentSearch[] => this.recentSearches.get();
  saveRecentSearch = (search: RecentSearch): void => this.recentSearches.save(search);
  clearAllRecentSearch = (): void => this.recentSearches.clear();
  deleteRecentSearch = (position: number): void => this.recentSearches.delete(position);

  /** The tab that was open when the app was last closed; absent after the first change of tab. */
  setSavedTab(index?: number): void {
    this.savedTab = index;
  }
  getSavedTab = () => this.savedTab;

  setWidgetsVisibility(visibility: HomeWidgetsVisibility): void {
    this.values.set('homeWidgetsVisibility', JSON.stringify(visibility));
    this.toggleWidgetsVisibility.next(visibility);
  }

  getWidgetsVisibility(): HomeWidgetsVisibility {
    return (
      readJson<HomeWidgetsVisibility>(this.values, 'homeWidgetsVisibility') ?? {
        read: true,
        history: true,
        notes: true,
        highlights: true,
        bookmarks: true,
        annotations: true,
      }
    );
  }
}
