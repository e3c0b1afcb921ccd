import { computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { type CategoryKey, unitKey } from '../../../services/content-address';
import { AnnotationsService } from '../../../usercontent/annotations';
import type { ReadUnit, ReadView, VerseKey } from './read-view';
import type { UserMarks } from './user-marks';
import type { VerseSelection } from './verse-selection';

/** Milliseconds: what is typed meanwhile is stored together. */
const storeAfter = 300;
const retryAfter = 5000;

/** What is typed and not stored yet. It belongs to the text under which it was typed, whatever is open now. */
interface Draft {
  unit: ReadUnit;
  key: VerseKey;
  text: string;
}

/** Lets the user write under verses. Storing comes behind the keys, and no word is given up before it is stored. */
export class Annotating {
  private readonly annotationsService = inject(AnnotationsService);
  readonly visible = toSignal(this.annotationsService.visible$, { initialValue: this.annotationsService.visible });

  /** Since the last storing: no key has to wait until the screen is drawn. */
  private readonly typed = new Map<string, Draft>();
  /** On their way to the store, or waiting for another try. */
  private readonly unstored = signal<ReadonlyMap<string, Draft>>(new Map());
  private timer?: ReturnType<typeof setTimeout>;

  /** The user's own markup by verse. */
  readonly annotations = computed<ReadonlyMap<VerseKey, string>>(() => {
    const unit = this.view.unit();
    const stored = this.marks.annotations();
    if (!unit || !this.unstored().size) return stored;
    const here = [...this.unstored()].filter(([id, { key }]) => id === this.id(unit, key));
    return new Map([...stored, ...here.map(([, { key, text }]) => [key, text] as const)]);
  });
  /** The verse whose new annotation is about to be written. */
  readonly created = signal<VerseKey | undefined>(undefined);
  readonly annotatedSelected = computed(() =>
    this.selection.versesSelected().filter((key) => this.annotations().has(key)),
  );
  readonly canRemove = computed(() => this.visible() && this.annotatedSelected().length > 0);
  /** Also leads to an annotation that isn't shown. */
  readonly canCreate = computed(
    () => !this.visible() || (this.selection.versesSelected().length === 1 && !this.annotatedSelected().length),
  );

  constructor(
    private readonly category: CategoryKey,
    private readonly view: ReadView,
    private readonly selection: VerseSelection,
    private readonly marks: UserMarks,
  ) {
    // The last moment at which a window that is closed can still send something.
    fromEvent(window, 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.store());
    inject(DestroyRef).onDestroy(() => void this.store());
  }

  /** Opens an empty annotation under the first selected verse, or the one that is there. */
  async createAnnotation(): Promise<void> {
    const [key] = this.selection.versesSelected();
    if (key === undefined || !(await this.marks.ready('annotations'))) return;
    // The second tap of a double one, or the reader has thought better of it.
    if (!this.selection.has(key)) return;
    this.annotationsService.visible = true;
    this.selection.clear();
    const isThere = this.annotations().has(key);
    this.created.set(key);
    if (!isThere && !(await this.marks.annotate(new Map([[key, '']])))) this.created.set(undefined);
  }

  /** Whoever writes has no use for the tools. */
  annotationFocused(): void {
    this.created.set(undefined);
    this.selection.clear();
  }

  updateAnnotation(key: VerseKey, text: string): void {
    const unit = this.view.unit()!;
    this.typed.set(this.id(unit, key), { unit, key, text });
    this.timer ??= setTimeout(() => void this.store(), storeAfter);
  }

  async removeAnnotations(keys: readonly VerseKey[], unit: ReadUnit): Promise<void> {
    this.forget(unit, keys);
    await this.marks.annotate(new Map(keys.map((key) => [key, undefined])), unit);
  }

  /** What couldn't be stored goes with an annotation that is removed. */
  forget(unit: ReadUnit, keys: Iterable<VerseKey> = unit.verses.keys()): void {
    const gone = new Set(Array.from(keys, (key) => this.id(unit, key)));
    for (const id of gone) this.typed.delete(id);
    this.unstored.update((drafts) => new Map([...drafts].filter(([id]) => !gone.has(id))));
  }

  /** Sends whatever isn't stored yet, at once. */
  async store(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (!this.typed.size && !this.unstored().size) return;
    const sent = new Map([...this.unstored(), ...this.typed]);
    this.typed.clear();
    this.unstored.set(sent);
    const left = await Promise.all(
      Array.from(sent, async ([id, draft]) =>
        (await this.marks.annotate(new Map([[draft.key, draft.text]]), draft.unit)) ? id : undefined,
      ),
    );
    // What was typed meanwhile has taken the place of what was sent.
    this.unstored.update(
      (now) => new Map([...now].filter(([id, draft]) => draft !== sent.get(id) || !left.includes(id))),
    );
    if (this.unstored().size) this.timer ??= setTimeout(() => void this.store(), retryAfter);
  }

  private id(unit: ReadUnit, key: VerseKey): string {
    return `${unitKey(this.category, unit.moduleId, unit.params)} ${key}`;
  }
}
