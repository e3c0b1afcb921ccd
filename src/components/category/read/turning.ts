import { type CategoryKey, unitKey } from '../../../services/content-address';
import { InTurn } from '../../../services/in-turn';
import type { CategoryReadPage } from './category-read-page';
import type { Arrival } from './opening';
import type { ReadUnit } from './read-view';
import type { LinePosition } from './reading-position';

type Direction = 'previous' | 'next';

/** Leads to the neighbouring texts. Who turns back comes to the line that was left there. */
export class Turning {
  private steps = new InTurn();
  private direction?: Direction;
  private left?: { unit: string; line?: LinePosition };

  constructor(
    private readonly category: CategoryKey,
    private readonly page: Pick<CategoryReadPage<any>, 'unit' | 'position' | 'switchContent'>,
  ) {}

  /** Two quick taps lead two texts on: the second waits for the first. The other way leads from the text that is seen. */
  turn(to: Direction): void {
    if (to !== this.direction) this.forget();
    this.direction = to;
    const { steps } = this;
    void steps.run(async () => {
      const unit = this.page.unit();
      const neighbour = unit?.[to];
      if (!neighbour || steps !== this.steps) return;
      const line = this.left?.unit === this.key({ ...unit, params: neighbour }) ? this.left.line : undefined;
      this.left = { unit: this.key(unit), line: this.page.position.line };
      const arrival: Arrival = line ? { line } : 'start';
      await this.page.switchContent(unit.moduleId, neighbour, { arrival });
      // Taps from before it failed don't try again.
      if (this.page.unit() === unit && steps === this.steps) this.forget();
    });
  }

  /** Gives up the steps that are still to come. */
  forget(): void {
    this.steps = new InTurn();
  }

  private key({ moduleId, params }: ReadUnit): string {
    return unitKey(this.category, moduleId, params);
  }
}
