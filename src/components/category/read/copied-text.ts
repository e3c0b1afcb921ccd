import { ReferencePlace } from '../../../services/copy-options';

/** What is copied, as plain text. */
export interface CopiedParts {
  /** Each with its line end. */
  verses: readonly string[];
  /** Names the open text, here and where it stands before every verse. */
  reference: string;
  /** With what the user wants to have beside it, such as the translation. */
  fullReference: string;
  lineEnd: string;
}

/** The verses, with their reference where the settings want it. */
export function copiedText({ verses, reference, fullReference, lineEnd }: CopiedParts, place: ReferencePlace): string {
  const every = place === ReferencePlace.beforeEvery ? `${reference}\r\n` : '';
  const text = verses.map((verse) => every + verse).join('');
  if (place === ReferencePlace.before) return fullReference + lineEnd + text.trimEnd();
  return (place === ReferencePlace.after ? text + fullReference : text).trimEnd();
}
