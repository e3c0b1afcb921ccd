/** Runs steps one after the other, in the order of the calls, whether or not one of them fails. */
export class InTurn {
  private last: Promise<unknown> = Promise.resolve();

  /** Settles with the step; a failure reaches its own caller only. */
  run<T>(step: () => Promise<T> | T): Promise<T> {
    const result = this.last.then(step);
    this.last = result.catch(() => {});
    return result;
  }

  /** Settles when every step so far has ended. */
  idle(): Promise<void> {
    return this.last.then(() => {});
  }
}
