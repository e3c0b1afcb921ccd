import { xhrGet } from '../platform/requests';

/** What this release is and brings. The release notes stand under the codes of the interface's languages. */
export type UpdateMeta = { currentVersion: string; updatedOn: string } & Partial<Record<string, string>>;

export async function readChangelog(): Promise<UpdateMeta> {
  const answer = await xhrGet('assets/changelog.json');
  if (answer.status >= 400) throw new Error(`The changelog can't be had: the server answered ${answer.status}`);
  return answer.json();
}

/** As markup; empty where nobody has written them in that language. */
export const releaseNotes = (meta: UpdateMeta, language: string): string =>
  (meta[language] ?? '').replaceAll('\r\n', '<br>');
