/*
 * Times a backup and two merges of the same large amount of data in each setting, inside a page
 * that has the app's services, and sets each time against a fixed limit.
 */
import { atMost, type Figure } from './figure';
import { withServices } from './services-page';
import { settings } from './serving';

const records = 100_000;
const notes = 5000;

/** What is done rarely, and then with everything that somebody has made in ten years. */
export async function measureBackups(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const setting of settings) {
    const web = setting === 'web';
    // The inner function runs in the page and cannot see variables from here, so the three values
    // travel as its argument.
    const times = await withServices(setting, (page) =>
      page.evaluate(
        ([web, records, notes]) => window.services.measureBackups(window.services.userData, web, records, notes),
        [web, records, notes] as const,
      ),
    );
    const figure = (what: string, ours: number, limit: number) =>
      figures.push({ what: `${what}, ${web ? 'web edition' : 'apps'}`, ours, aim: atMost(limit) });
    figure('Back up 100,000 records and 5,000 notes', times.backup, 2000);
    // Only the apps are also timed making a backup for the web edition.
    if (!web) figure('The same for the web edition', times.forWeb, 2000);
    figure('Merge as much from another device', times.merge, web ? 15_000 : 5000);
    figure('Merge the same again', times.mergeAgain, web ? 15_000 : 5000);
  }
  return figures;
}
