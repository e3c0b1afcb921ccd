import { type CategoryKey, type ContentParams, unitKey } from '../../../services/content-address';
import type { ReadUnit } from './read-view';

/** Fetches the neighbours' texts while the reader still reads, so that the next one is simply there. */
export class TextAhead<Params extends ContentParams> {
  /** The texts that were fetched ahead or shown last, newest last. */
  private readonly units = new Map<string, Promise<ReadUnit<Params>>>();
  private readonly most = 5;

  constructor(
    private readonly category: CategoryKey,
    private readonly load: (moduleId: number, params: Params) => Promise<ReadUnit<Params>>,
  ) {}

  unit(moduleId: number, params: Params): Promise<ReadUnit<Params>> {
    const key = unitKey(this.category, moduleId, params);
    const known = this.units.get(key);
    const unit = known ?? this.load(moduleId, params);
    this.units.delete(key);
    this.units.set(key, unit);
    // One that failed is asked for again.
    unit.catch(() => this.units.delete(key));
    for (const old of [...this.units.keys()].slice(0, -this.most)) this.units.delete(old);
    return unit;
  }

  /** Its failures show when the text is wanted. */
  fetch(moduleId: number, neighbours: (Params | undefined)[]): void {
    for (const params of neighbours) if (params) this.unit(moduleId, params).catch(() => {});
  }

  forget(): void {
    this.units.clear();
  }
}
