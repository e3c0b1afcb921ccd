/*
 * Measures how fast a served text reaches the public page, the local page and the hub, and then
 * what 600 watching browsers cost. The library and the host run as programs of their own, while
 * the presenter service runs in this process and is connected to them. The three delays are taken
 * first, one at a time; the crowd comes last, and its memory is counted from a reading taken just
 * before it. Two small classes stand for the two kinds of browsers and keep the last text they
 * got.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { NEVER } from 'rxjs';
import { HostOutputServer } from '../../src/platform/host/output-server';
import { BackendService } from '../../src/services/backend';
import { PowerControlService } from '../../src/services/power-control';
import { livePushData } from '../../src/services/presenter/messages';
import type { CleanMarkup } from '../../src/services/mark-text';
import { PresenterService } from '../../src/services/presenter/presenter';
import { startHub } from '../../tests/hub/hub';
import { connectPage } from '../../tests/stand-ins/host-page';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { atMost, type Figure, repeated } from './figure';

const browsers = 300;
/** As many as in ten minutes of a lively service. */
const taps = 150;
const pollingInterval = 3000; // ms

/** How soon a tapped verse is on the wall, and what a full house costs. */
export async function measurePresenting(): Promise<Figure[]> {
  const data = await mkdtemp(join(tmpdir(), 'reader-bench-'));
  // Port 0 lets the system pick a free one, so the real address must be read from what the program
  // prints.
  const [library, libraryAddress] = await started('library/main.ts', '--port', '0');
  // The host and the backend in this process are both pointed at this port, so that they share one
  // library.
  const online = new URL(libraryAddress).port;
  const options = ['desktop', '--no-window', '--output-port', '0', '--online', online, '--data', data];
  const [host, hostAddress] = await started('host/main.ts', ...options);
  const page = await connectPage(hostAddress);
  const runtime = { setting: 'desktop', systemVersion: '', pageHost: '', secure: false } as const;
  const backend = new BackendService({ ...runtime, online: `localhost:${online}` });
  const network = { online: true, online$: NEVER };
  const service = new PresenterService(
    new MemoryValues(),
    backend,
    new HostOutputServer(page.host),
    network,
    new PowerControlService({ keepAwake: () => {} }),
    { immersive: () => {}, keepOn: () => {} },
  );
  const serve = (html: string) => service.serve(html as CleanMarkup);
  const link = (await service.startServer('cloud'))!;
  await service.startServer('local');
  const local = `http://127.0.0.1:${service.localPort}/check`;

  const wall = await Wall.open(`${link}/events`);
  // Each round serves another text, so what an earlier round left on the wall can't end the wait.
  const relay = await repeated(20, async (time) => {
    const start = performance.now();
    serve(`<p>${time}</p>`);
    await wall.until(`<p>${time}</p>`);
    return performance.now() - start;
  });
  const localPage = await repeated(20, async (time) => {
    const start = performance.now();
    serve(`<p>local ${time}</p>`);
    // Asks again without a pause, so the time ends with the first whole answer that holds the new
    // text.
    while (!(await text(local)).includes(`local ${time}<`));
    return performance.now() - start;
  });
  wall.close();

  const hub = await startHub();
  service.connectCommunicator(hub.address);
  while (!service.communicatorOpen) await pause(5);
  const pushed = await repeated(20, async (time) => {
    // Counted before the push, so that the message can't slip in unnoticed.
    const count = hub.messages.length;
    const start = performance.now();
    service.pushCommunicator('bible', livePushData('bible', 1, { bookNumber: 1, chapterNumber: 1 }, time));
    while (hub.messages.length === count) await pause(0);
    return performance.now() - start;
  });
  service.disconnectCommunicator();
  await hub.close();

  // Taken after the single measurements, so that what they left behind isn't charged to the crowd.
  const before = memory(host) + memory(library);
  const walls = await Promise.all(Array.from({ length: browsers }, () => Wall.open(`${link}/events`)));
  const polls = Array.from({ length: browsers }, () => new Polling(local));
  // With 100 ms after each, the 150 taps are pressed into some 15 seconds.
  for (let tap = 0; tap < taps; tap++) {
    serve(`<h1>Psalm 119</h1><p>${'Thy word is a lamp unto my feet. '.repeat(20)}${tap}</p>`);
    await pause(100);
  }
  // Each poller asks once more within 3000 ms of the last tap; the other 500 ms are for its
  // answer.
  await pause(pollingInterval + 500);
  // Taps count from 0, so the last one is 149, and no other text ends in that number.
  const last = `${taps - 1}</p>`;
  const missed = [...walls, ...polls].filter(({ shown }) => !shown.includes(last)).length;
  // Read while the browsers are still connected; closing them first could free what is to be
  // measured.
  const grown = memory(host) + memory(library) - before;
  for (const one of [...walls, ...polls]) one.close();

  await page.close();
  // Both programs must have ended before the folder with the host's data is removed.
  await Promise.all([host, library].map((program) => ended(program)));
  await rm(data, { recursive: true });
  return [
    { what: 'From the tap to the public page', ours: relay, aim: atMost(100) },
    { what: "From the tap to the local page's next answer", ours: localPage, aim: atMost(50) },
    { what: 'From the tap to the hub', ours: pushed, aim: atMost(50) },
    { what: `Of ${2 * browsers} walls, those without the last verse`, unit: 'count', ours: missed, aim: atMost(0) },
    { what: 'What they cost in memory', unit: 'kB', ours: grown, aim: atMost(50_000) },
  ];
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const text = async (address: string) => (await fetch(address)).text();

async function started(file: string, ...args: string[]): Promise<[ChildProcess, address: string]> {
  const stdio = ['ignore', 'pipe', 'inherit'] as const;
  const program = spawn(process.execPath, ['--import', 'tsx', file, ...args], { stdio: [...stdio] });
  // The first line with an address ends the wait. If the output ends without one, the program
  // didn't get as far as opening its server.
  for await (const line of createInterface(program.stdout)) {
    const address = /http:\S+/.exec(line)?.[0];
    if (address) return [program, address];
  }
  throw new Error(`${file} has ended`);
}

async function ended(program: ChildProcess): Promise<void> {
  // Listens before killing, so that the exit can't pass unheard.
  const exit = once(program, 'exit');
  program.kill();
  await exit;
}

/** Kilobytes that a program holds. */
const memory = ({ pid }: ChildProcess): number =>
  Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]);

/** A browser on the public page. */
class Wall {
  shown = '';
  private readonly over = new AbortController();

  static async open(address: string): Promise<Wall> {
    const wall = new Wall();
    const answer = await fetch(address, { signal: wall.over.signal });
    // Not awaited, since the stream goes on until the wall is closed; a wall counts as open as
    // soon as the answer has begun.
    void wall.follow(answer.body!);
    return wall;
  }

  private async follow(body: ReadableStream<Uint8Array>): Promise<void> {
    const decoder = new TextDecoder();
    try {
      for await (const piece of body as never as AsyncIterable<Uint8Array>) {
        const text = decoder.decode(piece);
        // A piece without data leaves the last text in place.
        if (text.includes('data: ')) this.shown = text;
      }
    } catch (e) {
      // Closing a wall aborts its request, which makes the loop throw; other errors are passed on.
      if (!this.over.signal.aborted) throw e;
    }
  }

  async until(shown: string): Promise<void> {
    // Even a pause of 0 lets the event loop run; without it the stream could bring nothing and the
    // wait would never end.
    while (!this.shown.includes(shown)) await pause(0);
  }

  close(): void {
    this.over.abort();
  }
}

/** A browser on the local page. */
class Polling {
  shown = '';
  private readonly timer;

  constructor(address: string) {
    const ask = async () => (this.shown = await text(address));
    // The first request goes out only after one interval, so until then the shown text stays
    // empty.
    this.timer = setInterval(() => void ask(), pollingInterval);
  }

  close(): void {
    clearInterval(this.timer);
  }
}
