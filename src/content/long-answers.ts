import { pause } from '../services/in-steps';

/**
 * An answer of the reader API as text. A search's hits stand one a line, so that the page can read 20,000 of them
 * without a pause on the screen; it stays plain JSON.
 */
export function writeAnswer(answer: unknown): string {
  const { results, ...rest } = (answer ?? {}) as { results?: unknown[] };
  if (!Array.isArray(results)) return JSON.stringify(answer);
  return answerOfLines(results.map((hit) => JSON.stringify(hit)).join(',\n'), rest);
}

/** The same of results that are JSON already. */
export function answerOfLines(results: string, rest = {}): string {
  const others = JSON.stringify(rest).slice(1);
  return `${head}${results}\n]${others === '}' ? '' : ','}${others}`;
}

const head = '{"results":[\n';
/** Characters that are parsed at a time: a few milliseconds. */
const piece = 250_000;

export async function parseLongAnswer<T>(text: string, read: (hit: any) => unknown): Promise<T> {
  const end = text.lastIndexOf('\n]');
  if (!text.startsWith(head) || end < head.length) {
    const answer = JSON.parse(text);
    return { ...answer, results: answer.results.map(read) };
  }
  const results: unknown[] = [];
  for (let at = head.length; at < end;) {
    const found = text.indexOf('\n', at + piece);
    const to = found < 0 || found > end ? end : found;
    const lines = text.slice(at, to);
    const hits = JSON.parse(`[${lines.endsWith(',') ? lines.slice(0, -1) : lines}]`) as unknown[];
    for (const hit of hits) results.push(read(hit));
    at = to + 1;
    await pause();
  }
  return { ...JSON.parse(`{"results":[${text.slice(end + 1)}`), results } as T;
}
