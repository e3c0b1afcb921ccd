import type { ModuleRecord } from '../../../content/module-record';

/** A module in the list to choose from. */
export type ModuleChoice = ModuleRecord & { visible: boolean };

/** The chosen modules in the user's order, then the others. */
export function moduleChoices(modules: readonly ModuleRecord[], chosen: readonly number[]): ModuleChoice[] {
  const known = chosen.flatMap((id) => modules.filter((module) => module.id === id));
  return [
    ...known.map((module) => ({ ...module, visible: true })),
    ...modules.filter((module) => !known.includes(module)).map((module) => ({ ...module, visible: false })),
  ];
}

/** The ids to keep: of those that are ticked, or of all when none is. */
export function chosenIds(choices: readonly ModuleChoice[]): number[] {
  const ticked = choices.filter(({ visible }) => visible);
  return (ticked.length ? ticked : choices).map(({ id }) => id);
}
