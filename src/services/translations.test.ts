/*
 * Holds the language files in the assets against the English one, the list of tabs and the
 * highlight colours, then checks how I18nService deals with late and failed answers. The service
 * tests replace `fetch` with a stub whose answers the test releases one by one, so the order of
 * arrival is under its control.
 */
import { readFileSync } from 'node:fs';
import { afterEach, expect, it, vi } from 'vitest';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { highlightColours } from './highlight-colours';
import { SettingsService } from './settings';
import { tabs } from './tabs';
import { I18nService } from './translations';

const read = (name: string) => readFileSync(new URL(`../assets/i18n/${name}.json`, import.meta.url), 'utf8');
const languages = Object.keys(JSON.parse(read('languages')));
const english = JSON.parse(read('en'));

it.each(languages)('the interface is complete in "%s"', (language) => {
  const table: Record<string, string> = JSON.parse(read(language));
  // Arrays are compared in order, so a key in another position fails just like an absent one.
  expect(Object.keys(table)).toEqual(Object.keys(english));
  expect(Object.entries(table).filter(([, text]) => !text.trim())).toEqual([]);
  expect(Object.keys(table).slice(0, 18)).toEqual(tabs.map(({ key }) => `SECTION_${key.toUpperCase()}`));
  // Line breaks stand where the screens expect markup.
  for (const [key, text] of Object.entries(table)) {
    // Only whether there is a break counts, not how many; the key stands beside it so that a
    // failure names the text.
    expect([key, text.split('<br>').length > 1]).toEqual([key, english[key].includes('<br>')]);
  }
});

it('every highlight colour has a name', () => {
  expect(english).toMatchObject(
    Object.fromEntries(highlightColours.map(({ name }) => [`CONTROL_${name.toUpperCase()}`, expect.any(String)])),
  );
});

/** Answers when the test says so. */
function answeredByHand() {
  // Filled by each request under the bare file name, "de" for "de.json"; an answer can be given
  // only after its request.
  const waiting = new Map<string, (answer: Response) => void>();
  vi.stubGlobal(
    'fetch',
    (address: string) => new Promise<Response>((resolve) => waiting.set(address.match(/(\w+)\.json$/)![1], resolve)),
  );
  return (name: string, body = read(name), status = 200) => waiting.get(name)!(new Response(body, { status }));
}
afterEach(() => vi.unstubAllGlobals());

it('keeps the language chosen last, whichever answer arrives last', async () => {
  const answer = answeredByHand();
  const i18n = new I18nService(new SettingsService(new MemoryValues()));
  const german = i18n.setTranslation('de');
  // The table is empty until a first answer has come.
  expect(i18n.get('SECTION_HOME')).toBeUndefined();
  answer('de');
  await german;
  answer('en');
  // The constructor's own request isn't awaited by anyone, so a turn of the event loop lets its
  // late answer be handled before the check.
  await new Promise((resolve) => setTimeout(resolve));
  expect([i18n.activeLanguage, i18n.get('SECTION_NOTES')]).toEqual(['de', 'Notizen']);
});

// The first body fails as JSON despite its good status; the second is valid JSON, so only the
// status gives it away.
it.each([
  ['<html>Not found</html>', 200],
  ['{"message":"Not found"}', 404],
])('stays in its language when another one cannot be had (%s)', async (body, status) => {
  const answer = answeredByHand();
  const i18n = new I18nService(new SettingsService(new MemoryValues()));
  answer('en');
  const polish = i18n.setTranslation('pl');
  answer('pl', body, status);
  await expect(polish).rejects.toThrow();
  expect([i18n.activeLanguage, i18n.get('SECTION_NOTES')]).toEqual(['en', 'Notes']);
});
