/*
 * Sets the times for highlights in a large store against the same work in a small one, for each
 * setting. One call in the page brings both sets of times, which are then paired by name into
 * figures.
 */
import { atMost, timesOrMore, type Figure } from './figure';
import { withServices } from './services-page';
import { settings } from './serving';

const stores = { web: "the browser's databases", desktop: 'user.db' };

/** What a reader of many years waits for, beside one who has just begun. */
export async function measureOwnRecords(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) {
    const { few, many } = await withServices(setting, (page) =>
      page.evaluate(() => window.services.measureHighlights()),
    );
    // The small store's time is the floor, and is handed on even where the aim is a fixed limit.
    const compared = (what: string, time: keyof typeof few, aim = timesOrMore(1.5, 2)) =>
      figures.push({ what: `${what}, ${stores[setting]}`, floor: few[time], ours: many[time], aim });
    compared('Save a highlight among 100,000', 'save');
    compared("A chapter's highlights among 100,000", 'chapter');
    compared('First page of a list of 100,000', 'list', atMost(150));
    compared('Delete a day of 2,000 among 100,000', 'day', atMost(300));
  }
  return figures;
}
