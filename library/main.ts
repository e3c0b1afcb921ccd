import { parseArgs } from 'node:util';
import Sqlite from 'better-sqlite3';
import { command } from './command';
import { reportFolder } from './folder-report';
import { startLibrary } from './server';

await command('Starting the library', async () => {
  const { values } = parseArgs({
    options: {
      port: { type: 'string', default: '8100' },
      host: { type: 'string', default: 'localhost' },
      data: { type: 'string', default: '.data/library' },
      pages: { type: 'string', default: 'dist/app/browser' },
    },
  });
  // Without it there would be no texts, only lines in the log.
  new Sqlite(':memory:').close();
  const { url, close } = await startLibrary({ ...values, port: Number(values.port) });
  reportFolder(values.data, console.log);
  console.log(`The library is open at ${url}`);
  const end = () => void close().finally(() => process.exit());
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end);
});
