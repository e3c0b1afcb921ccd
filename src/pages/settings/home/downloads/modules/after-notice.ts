import type { ContentUpdatedEvent } from '../../../../../content/module-record';
import {
  contentParamsKey,
  type AddressValue,
  type CategoryKey,
  type ContentParams,
} from '../../../../../services/content-address';

/** What a page of saved recordings shows: all modules, the entries of one, or the recordings of one entry. */
export interface ShownMedia {
  moduleId?: number;
  entryId?: AddressValue;
}

/** What a change elsewhere, or by the page itself, means for the page: it closes when what it shows is gone. */
export function afterNotice(
  category: CategoryKey,
  { moduleId: modules, type, contentParams }: ContentUpdatedEvent,
  { moduleId, entryId }: ShownMedia,
): 'reload' | 'close' | undefined {
  if (moduleId === undefined) return 'reload';
  if (modules && !modules.includes(moduleId)) return undefined;
  if (contentParams) {
    if (entryId === undefined) return 'reload';
    const [entry] = contentParamsKey(category, contentParams as ContentParams)!;
    if (String(entry) !== String(entryId)) return undefined;
  }
  return type === 'delete' ? 'close' : 'reload';
}
