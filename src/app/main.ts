import { pages } from './pages';
import { start } from './start';

start(pages).catch((e: unknown) => console.error(e));
