import { fork, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import type { Answering, Question } from './answering';

type Answer = Awaited<ReturnType<Answering['answer']>>;
/** What a process sends back. */
export type Outcome = { answer?: Answer } | { failure: string };

const most = Math.max(1, Math.min(4, availableParallelism() - 1));
const longestSearch = 30_000; // ms
/** How long after the first reader the first process is started, in ms: until then the reader needs the machine. */
const preparation = 3_000;

/**
 * Searches run beside the server, which goes on answering readers. They have processes instead of threads, since only a
 * process can be ended in the middle of a statement: when it takes too long, or nobody waits for it any more.
 */
export class SearchProcesses {
  private readonly idle: ChildProcess[] = [];
  private readonly busy = new Set<ChildProcess>();
  /** Begin the searches that wait for a free process. */
  private readonly waiting: (() => void)[] = [];
  private preparing?: NodeJS.Timeout;

  constructor(
    private readonly data: string,
    private readonly pages?: string,
    private readonly limit = longestSearch,
  ) {}

  async answer(question: Question, left: AbortSignal): Promise<Answer> {
    while (this.busy.size >= most) await new Promise<void>((begin) => this.waiting.push(begin));
    if (left.aborted) {
      this.waiting.shift()?.();
      return undefined;
    }
    const process = this.idle.pop() ?? this.start();
    this.busy.add(process);
    try {
      const outcome = await this.ask(process, question, AbortSignal.any([left, AbortSignal.timeout(this.limit)]));
      this.idle.push(process);
      if ('failure' in outcome) throw new Error(outcome.failure);
      return outcome.answer;
    } catch (e) {
      if (left.aborted) return undefined;
      if ((e as Error).name !== 'AbortError') throw e;
      throw Object.assign(new Error('The search took too long and was ended'), { statusCode: 503 });
    } finally {
      this.busy.delete(process);
      this.waiting.shift()?.();
    }
  }

  /** Called for every reader, so that none of them waits for the start of a process when they search. */
  prepare(): void {
    this.preparing ??= setTimeout(() => {
      if (!this.idle.length && !this.busy.size) this.idle.push(this.start());
    }, preparation).unref();
  }

  close(): void {
    clearTimeout(this.preparing);
    for (const process of [...this.idle, ...this.busy]) process.kill('SIGKILL');
  }

  private async ask(process: ChildProcess, question: Question, end: AbortSignal): Promise<Outcome> {
    const answered = new AbortController();
    const signal = AbortSignal.any([end, answered.signal]);
    const died = once(process, 'exit', { signal }).then(() => Promise.reject(new Error('The search has ended')));
    try {
      process.send(question);
      const [outcome] = (await Promise.race([once(process, 'message', { signal }), died])) as [Outcome];
      return outcome;
    } catch (e) {
      process.kill('SIGKILL');
      throw e;
    } finally {
      answered.abort();
    }
  }

  private start(): ChildProcess {
    const program = join(import.meta.dirname, 'search-process.ts');
    const process = fork(program, [this.data, this.pages ?? ''], { execArgv: ['--import', 'tsx'] });
    const forget = () => {
      const at = this.idle.indexOf(process);
      if (at >= 0) this.idle.splice(at, 1);
    };
    process.on('exit', forget);
    process.on('error', (e) => {
      console.error('A process for searches failed:', e);
      forget();
    });
    return process;
  }
}
