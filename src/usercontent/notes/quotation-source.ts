import { makeContentParams, type CategoryKey, type ContentParams } from '../../services/content-address';

/** Where a quotation was taken from. The Bible's book has its universal number. */
export interface QuotationSource {
  category: CategoryKey;
  moduleId: number;
  params: ContentParams;
}

interface LinkForm {
  category: CategoryKey;
  /** The keys before the reference: the module, then what is quoted from it. */
  keys: RegExp;
  /** Of a quoted verse. */
  label: RegExp;
}

const number = /^\d+/;
const forms: Record<string, LinkForm> = {
  'q-b': { category: 'bible', keys: /^(\d+) (\d+) (\d+)$/, label: number },
  'q-m': { category: 'message', keys: /^(\d+) ([A-Za-z0-9-]+) (\d+)$/, label: /^.+/ },
  'q-k': { category: 'kor', keys: /^(\d+) ([A-Za-z0-9-]+) (\d+)$/, label: /^.+/ },
  'q-s': { category: 'songs', keys: /^(\d+) (\d+)$/, label: /^([a-z]{2})-(\d+)/ },
  'q-p': { category: 'poems', keys: /^(\d+) (\d+) ([a-z]{2})$/, label: number },
};

/** Reads a quotation's element: its link, and the labels of its verses. Nothing when the link isn't one. */
export function quotationSource(tag: string, link: string, labels: string[]): QuotationSource | undefined {
  const form = forms[tag];
  const keys = form?.keys.exec(link.slice(0, link.indexOf(' - ')));
  if (!keys) return undefined;
  const { category } = form;
  const value = (text: string) => (/^\d+$/.test(text) ? Number(text) : text);
  const label = form.label.exec(labels[0]?.trim() ?? '');
  const sermon = category === 'message' || category === 'kor';
  const verse = label && (sermon ? label[0] : Number(label.at(-1)));
  // Only its verses tell the language of a song.
  const place = category === 'songs' ? label?.[1] : value(keys[3]);
  if (place === undefined) return undefined;
  const params = makeContentParams(category, sermon ? keys[2] : value(keys[2]), place, verse ?? undefined)!;
  return { category, moduleId: Number(keys[1]), params };
}
