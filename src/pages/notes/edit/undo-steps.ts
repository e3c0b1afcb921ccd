import { computed, signal } from '@angular/core';

/** The last versions of something, to go back to and forward again. */
export class UndoSteps<Version> {
  private static readonly most = 50;
  private readonly steps = signal<readonly Version[]>([]);
  private readonly position = signal(0);
  readonly canUndo = computed(() => this.position() > 0);
  readonly canRedo = computed(() => this.position() < this.steps().length - 1);

  get current(): Version | undefined {
    return this.steps()[this.position()];
  }

  /** A new version; what was undone before is gone. */
  add(version: Version): void {
    this.steps.update((steps) => [...steps.slice(0, this.position() + 1), version].slice(-UndoSteps.most));
    this.position.set(this.steps().length - 1);
  }

  move(by: 1 | -1): Version {
    this.position.update((position) => Math.min(Math.max(position + by, 0), this.steps().length - 1));
    return this.current!;
  }
}
