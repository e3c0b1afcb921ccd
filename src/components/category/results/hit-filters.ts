/** One value by which hits can be narrowed: a book, a year, a language. */
export interface Chip {
  value: string;
  /** May hold markup. */
  label: string;
  /** Never chosen together with others. */
  alone?: boolean;
}

/** A row of chips. A hit is shown when it has one of the chosen values, in every row in which any is chosen. */
export interface HitFilter<Hit> {
  /** Under which the choice is kept. */
  name: string;
  /** Key of the chip that ends the choice. */
  allKey: string;
  /** Made of all hits. */
  chips(hits: readonly Hit[]): readonly Chip[];
  valuesOf(hit: Hit): readonly string[];
}

/** Whether one chip of a row can be on, or several. */
export type FilterMode = 'single' | 'multi';

/** The chosen values after a tap on one of them, in the order of the chips. */
export function withToggled(
  chosen: readonly string[],
  value: string,
  chips: readonly Chip[],
  mode: FilterMode,
): string[] {
  const tapped = chips.find((chip) => chip.value === value)!;
  if (tapped.alone) return [value];
  if (chosen.includes(value)) return mode === 'single' ? [] : chosen.filter((other) => other !== value);
  if (mode === 'single') return [value];
  return chips.filter((chip) => chip === tapped || (!chip.alone && chosen.includes(chip.value))).map(({ value }) => value); // prettier-ignore
}

/** The hits that pass every row of chips; `chosen` holds the values of each row. */
export function passing<Hit>(
  hits: readonly Hit[],
  filters: readonly HitFilter<Hit>[],
  chosen: readonly (readonly string[])[],
): readonly Hit[] {
  const active = filters.flatMap((filter, at) => (chosen[at].length ? [{ filter, values: new Set(chosen[at]) }] : []));
  if (!active.length) return hits;
  return hits.filter((hit) => active.every(({ filter, values }) => filter.valuesOf(hit).some((v) => values.has(v))));
}

/** The chips of values that are their own labels, in the order of their characters. */
export function chipsOf<Hit>(hits: readonly Hit[], valuesOf: (hit: Hit) => readonly string[]): Chip[] {
  const values = new Set<string>();
  for (const hit of hits) for (const value of valuesOf(hit)) values.add(value);
  return [...values].sort().map((value) => ({ value, label: value }));
}
