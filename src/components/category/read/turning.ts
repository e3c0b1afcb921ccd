import { type CategoryKey, unitKey } from '../../../services/content-address';
import { InTurn } from '../../../services/in-turn';
import type { Arrival, CategoryReadPage } from './category-read-page';
import type { ReadUnit } from './read-view';
import type { LinePosition } from './reading-position';

/** Leads to the neighbouring texts. Who turns back comes to the line that was left there. */
export class Turning {
  private readonly steps = new InTurn();
  private left?: { unit: string; line?: LinePosition };

  constructor(
    private readonly category: CategoryKey,
    private readonly page: Pick<CategoryReadPage<any>, 'unit' | 'position' | 'switchContent'>,
  ) {}

  /** Two quick taps lead two texts on: the second waits for the first. */
  turn(to: 'previous' | 'next'): void {
    if (getSelection()?.toString()) return;
    void this.steps.run(async () => {
      const unit = this.page.unit();
      const neighbour = unit?.[to];
      if (!neighbour) return;
      const line = this.left?.unit === this.key({ ...unit, params: neighbour }) ? this.left.line : undefined;
      this.left = { unit: this.key(unit), line: this.page.position.line };
      const arrival: Arrival = line ? { line } : 'start';
      await this.page.switchContent(unit.moduleId, neighbour, { arrival });
    });
  }

  private key({ moduleId, params }: ReadUnit): string {
    return unitKey(this.category, moduleId, params);
  }
}
