import { expect, it } from 'vitest';
import { ReferencePlace } from '../../../services/copy-options';
import { copiedText } from './copied-text';

const parts = {
  verses: ['16 For God\r\n', '17 For God sent\r\n[mine]\r\n'],
  reference: 'John 3',
  fullReference: 'John 3 (KJV)',
  lineEnd: '\r\n',
};

it.each<[keyof typeof ReferencePlace, string]>([
  ['without', '16 For God|17 For God sent|[mine]'],
  ['beforeEvery', 'John 3|16 For God|John 3|17 For God sent|[mine]'],
  ['before', 'John 3 (KJV)|16 For God|17 For God sent|[mine]'],
  ['after', '16 For God|17 For God sent|[mine]|John 3 (KJV)'],
])('puts the reference %s the text', (place, text) => {
  expect(copiedText(parts, ReferencePlace[place]).split('\r\n')).toEqual(text.split('|'));
});
