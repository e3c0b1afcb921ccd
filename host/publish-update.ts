// Puts the built app where desktop apps look for newer versions: node --import tsx host/publish-update.ts <folder>
import { join } from 'node:path';
import { publishUpdate } from './updates';

const [folder] = process.argv.slice(2);
if (!folder) {
  console.error('Name the folder in which updates are published.');
  process.exit(1);
}
await publishUpdate(join(import.meta.dirname, '../dist/app/browser'), folder);
