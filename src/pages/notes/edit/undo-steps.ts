import { computed, signal } from '@angular/core';
import type { Node } from 'prosemirror-model';
import { difference } from './document/difference';
import { merged } from './document/merge';

/** What undoing leads back to. */
export interface Version {
  title: string;
  category: number;
  doc: Node;
}

/** What somebody else has changed. */
export interface OthersChange extends Partial<Pick<Version, 'title' | 'category'>> {
  from: Node;
  to: Node;
}

interface Step extends Version {
  /** What others have changed since: it is taken in when the step is shown again. */
  others?: OthersChange[];
}

/** Steps that can be undone. */
const most = 50;
/** Milliseconds without a change that end a step. */
const pause = 1500;
/** So many letters can go without a step that brings them back. */
const few = 5;

/** The last versions of an open note, to go back to and forward again. */
export class UndoSteps {
  private readonly steps = signal<readonly Step[]>([]);
  private readonly position = signal(0);
  /** Changed since the last step. */
  private readonly touched = signal(false);
  readonly canUndo = computed(() => this.touched() || this.position() > 0);
  readonly canRedo = computed(() => !this.touched() && this.position() < this.steps().length - 1);

  private due?: ReturnType<typeof setTimeout>;
  private last: Version;
  /** As it was before letters were deleted, one by one or at once, and how many are gone since. */
  private full?: Version;
  private gone = 0;
  private moving = false;

  constructor(
    private readonly present: () => Version,
    private readonly show: (version: Version) => void,
  ) {
    this.last = present();
    this.steps.set([this.last]);
  }

  /** The user has changed something. */
  changed(): void {
    if (this.moving) return;
    const [before, now] = [this.last, this.present()];
    this.last = now;
    const gone = lettersGone(before, now);
    if (!gone) this.full = undefined;
    else if (!this.full) [this.full, this.gone] = [before, 0];
    this.gone += gone;
    if (this.full && this.gone > few) this.add(this.full);
    this.touched.set(true);
    clearTimeout(this.due);
    this.due = setTimeout(() => this.keep(), pause);
  }

  /** Ends a step, where something has changed. */
  keep(): void {
    this.add(this.present());
    this.stay();
  }

  undo(): void {
    this.move(-1);
  }

  redo(): void {
    this.move(1);
  }

  /** It has come into the open note, and so into every step: undoing takes away only what the user has done. */
  takeIn(change: OthersChange): void {
    this.steps.update((steps) => steps.map((step) => ({ ...step, others: withChange(step.others, change) })));
    this.stay();
  }

  end(): void {
    clearTimeout(this.due);
  }

  private move(by: 1 | -1): void {
    this.keep();
    let position = this.position();
    let next: Version;
    // What others have written can have made two steps one.
    do {
      const step = this.steps()[(position += by)];
      if (!step) return;
      next = withOthers(step);
    } while (isSame(next, this.last));
    this.position.set(position);
    this.moving = true;
    try {
      this.show(next);
    } finally {
      this.moving = false;
    }
    this.stay();
  }

  /** The open note is what this step leads to. */
  private stay(): void {
    this.end();
    this.last = this.present();
    this.full = undefined;
    this.touched.set(false);
    this.steps.update((steps) => steps.with(this.position(), this.last));
  }

  private add(version: Version): void {
    const current = this.steps()[this.position()];
    if (isSame(current, version)) return;
    this.steps.update((steps) => [...steps.slice(0, this.position() + 1), version].slice(-most));
    this.position.set(this.steps().length - 1);
  }
}

function withChange(before: OthersChange[] = [], change: OthersChange): OthersChange[] {
  const last = before.at(-1);
  return last?.to === change.from
    ? [...before.slice(0, -1), { ...last, ...change, from: last.from }]
    : [...before, change];
}

const withOthers = ({ title, category, doc, others = [] }: Step): Version =>
  others.reduce((version, { from, to, ...chosen }) => ({ ...version, ...chosen, doc: merged(version.doc, from, to) }), {
    title,
    category,
    doc,
  });

const isSame = (one: Version, other: Version) =>
  one.title === other.title && one.category === other.category && one.doc.eq(other.doc);

/** How many letters of the first version are no longer there, or stand there in another way. */
function lettersGone(before: Version, now: Version): number {
  const changed = difference(before.doc, now.doc);
  const text = changed ? before.doc.textBetween(changed.from, changed.to[0]).length : 0;
  return text + Math.max(0, before.title.length - now.title.length);
}
