import { parseArgs } from 'node:util';
import { command } from './command';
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
  const { url } = await startLibrary({ ...values, port: Number(values.port) });
  console.log(`The library is open at ${url}`);
});
