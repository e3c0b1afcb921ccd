import { type CategoryKey, type ContentParams, unitKey } from '../../../services/content-address';
import type { ReadUnit } from './read-view';

/** Fetches the neighbours' texts while the reader still reads, so that the next one is simply there. */
export class TextAhead<Params extends ContentParams> {
  /** The texts that were fetched ahead or shown last, newest last. */
  private units = new Map<string, Promise<ReadUnit<Params>>>();
  private readonly most = 5;

  constructor(
    private readonly category: CategoryKey,
    private readonly load: (moduleId: number, params: Params) => Promise<ReadUnit<Params>>,
  ) {}

  /** One that an update has overtaken is asked for again. */
  async unit(moduleId: number, params: Params): Promise<ReadUnit<Params>> {
    const { units } = this;
    const unit = this.ask(moduleId, params);
    await unit.catch(() => {});
    return units === this.units ? unit : this.unit(moduleId, params);
  }

  /** Its failures show when the text is wanted. */
  fetch(moduleId: number, neighbours: (Params | undefined)[]): void {
    for (const params of neighbours) if (params) this.ask(moduleId, params).catch(() => {});
  }

  /** Whatever has changed in a module may stand in any of them. */
  forget(): void {
    this.units = new Map();
  }

  private ask(moduleId: number, params: Params): Promise<ReadUnit<Params>> {
    const { units } = this;
    const key = unitKey(this.category, moduleId, params);
    const unit = units.get(key) ?? this.load(moduleId, params);
    units.delete(key);
    units.set(key, unit);
    // One that failed is asked for again.
    unit.catch(() => units.delete(key));
    for (const old of [...units.keys()].slice(0, -this.most)) units.delete(old);
    return unit;
  }
}
