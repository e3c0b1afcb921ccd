import { expect, it } from 'vitest';
import type { Runtime } from '../platform/runtime';
import { BackendService } from './backend';

const runtime = (changes: Partial<Runtime>): Runtime => ({
  setting: 'web',
  systemVersion: '',
  pageHost: 'localhost:8100',
  secure: false,
  ...changes,
});

it.each<[string, Partial<Runtime>, string]>([
  ['the web edition asks the server that it came from', { pageHost: 'localhost:9000' }, 'http://localhost:9000/'],
  ['also below a path', { pageHost: 'localhost/reader' }, 'http://localhost/reader/'],
  ['over https when it came so', { pageHost: 'read.example', secure: true }, 'https://read.example/'],
  ['an app asks where its host says', { setting: 'desktop', online: 'read.example' }, 'https://read.example/'],
  ['this machine is asked over http', { setting: 'desktop' }, 'http://localhost:8100/'],
  ['old phones can only http', { setting: 'android', systemVersion: '7.0', online: 'a.example' }, 'http://a.example/'],
  ['newer ones https', { setting: 'android', systemVersion: '7.1.2', online: 'a.example' }, 'https://a.example/'],
])('%s', (_name, changes, address) => {
  expect(new BackendService(runtime(changes)).cloudReaderOnlineURL()).toBe(`${address}ext/readeronline/`);
});
