import { C } from '../../ui/commands.ts';

/** Ids and names of the commands that a button can run by their name alone. */
export function commandsToChoose(filter: string, needsIcon = false): [id: string, label: string][] {
  const words = filter.trim().toLowerCase();
  return Object.entries(C)
    .flatMap(([id, { label, icon, needs }]): [string, string][] =>
      label && (icon || !needsIcon) && needs !== 'argument' ? [[id, label]] : [],
    )
    .filter(([id, label]) => `${label} ${id}`.toLowerCase().includes(words))
    .sort(([, a], [, b]) => a.localeCompare(b));
}

export const commandLabel = (id: string): string => (Object.hasOwn(C, id) && C[id]!.label) || id;
