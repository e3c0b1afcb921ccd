/*
 * Downloads an address into a file by way of a part file beside it, which takes the target's place
 * only when complete. `downloadFileDesktop` lets one download run per target, `download` writes
 * and cleans up, and `finalAnswer` follows redirects with one `get` for each step.
 */
import { createWriteStream } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import http, { type IncomingMessage } from 'node:http';
import https from 'node:https';
import { dirname } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { unfinished, type DownloadProgress } from '../src/platform/files';
import { moveFile, removeFile } from './app-files';

const mostRedirects = 10;
/**
 * Counts time without traffic, not the whole duration, so a slow but steady download goes on.
 */
const longestSilence = 30_000; // ms

/**
 * By target path. The promises tell success as true or false and never reject, so an error reaches
 * only the caller whose download failed.
 */
const arriving = new Map<string, Promise<boolean>>();

/**
 * Only a complete answer with a 2xx status becomes a file; until then an older one stays. What another window is
 * downloading to the same place is waited for.
 */
export async function downloadFileDesktop(
  address: string,
  target: string,
  progress?: DownloadProgress,
  signal?: AbortSignal,
): Promise<void> {
  // A loop, because several callers may wake after a failure: the first starts anew and the others
  // find its entry and wait again. Nothing is awaited between the last check and `set`, so two
  // downloads never write the same part file.
  while (arriving.has(target)) if (await arriving.get(target)) return;
  const arrival = download(address, target, progress, signal);
  const arrived = arrival.then(
    () => true,
    () => false,
  );
  arriving.set(target, arrived);
  await arrival.finally(() => arriving.delete(target));
}

async function download(
  address: string,
  target: string,
  progress?: DownloadProgress,
  signal?: AbortSignal,
): Promise<void> {
  const beside = target + unfinished;
  try {
    const answer = await finalAnswer(address, signal);
    await mkdir(dirname(target), { recursive: true });
    const total = answer.headers['content-length'] === undefined ? undefined : Number(answer.headers['content-length']);
    let received = 0;
    // `received` is 0 only for the first piece, so a later piece that happens to look like markup
    // does no harm. Destroying the answer makes the pipeline below fail.
    answer.on('data', (piece: Buffer) => {
      // Networks that ask for a login answer everything with it.
      if (!received && isPage(piece)) answer.destroy(new Error('The server answered with a page'));
      received += piece.length;
      progress?.(received, total, piece.length);
    });
    // Fails too when the connection ends before the announced length.
    await pipeline(answer, createWriteStream(beside, { flush: true }));
    await moveFile(beside, target);
  } catch (e) {
    console.error(`${target} wasn't downloaded: ${e}`);
    await removeFile(beside);
    throw e;
  }
}

const isPage = (start: Buffer): boolean => /^\s*<(!doctype|html)/i.test(start.toString('latin1', 0, 100));

async function finalAnswer(address: string, signal?: AbortSignal): Promise<IncomingMessage> {
  // Counts from 0 to 10 inclusive: the first request and up to ten redirects.
  for (let redirects = 0; redirects <= mostRedirects; redirects++) {
    const answer = await get(address, signal);
    const { statusCode = 0, headers } = answer;
    if (statusCode >= 200 && statusCode < 300) return answer;
    answer.destroy();
    if (statusCode < 300 || statusCode >= 400 || !headers.location)
      throw new Error(`The server answered ${statusCode}`);
    // Taken as it stands, so a relative `/file` or a `file:` address is refused by `get` in the
    // next round.
    address = headers.location;
  }
  throw new Error('The server redirects without end');
}

function get(address: string, signal?: AbortSignal): Promise<IncomingMessage> {
  const client = /^https:\/\//i.test(address) ? https : /^http:\/\//i.test(address) ? http : undefined;
  if (!client) throw new Error('Only an absolute http or https address can be downloaded');
  return new Promise((resolve, reject) => {
    const request = client.get(address, { signal, timeout: longestSilence }, resolve);
    const silent = () => Object.assign(new Error('The server has fallen silent'), { code: 'ETIMEDOUT' });
    // The event alone doesn't end a request. Destroying it rejects the promise, or, when the
    // answer has already begun, breaks the stream that the pipeline reads.
    request.on('timeout', () => request.destroy(silent()));
    request.on('error', reject);
  });
}
