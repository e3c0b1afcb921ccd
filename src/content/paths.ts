import type { AddressValue, CategoryKey } from '../services/content-address';

/** Ids and codes come from outside: none may lead to other folders. */
export function pathOf(...parts: AddressValue[]): string {
  const wrong = parts.find((part) => !/^[A-Za-z0-9-]+$/.test(String(part)));
  if (wrong !== undefined) throw new Error(`Neither an id nor a code: ${JSON.stringify(wrong)}`);
  return parts.join('/');
}

/** Where a recording is saved, or the folder with all those of an entry or of a module. */
export const recordingFile = (category: CategoryKey, moduleId: number, ...place: AddressValue[]): string =>
  `media/${pathOf(category, moduleId, ...place)}`;
