import type { VNode } from 'preact';
import { commandPlace } from '../../shell/ribbon/command-place.ts';
import { isDouble } from '../../shell/title-bar/tell-me-search.ts';
import { C } from '../../ui/commands.ts';
import { Icon } from '../../ui/icon.tsx';

/** A row of a list: id, name and what it shows. Some commands have the same name, but never the same icon. */
type CommandRow = readonly [id: string, label: string, view: VNode];

export const commandRow = (id: string, label: string): CommandRow => [
  id,
  label,
  <span class="command-choice">
    <Icon name={C[id]?.icon ?? 'chevronRight'} />
    {label}
  </span>,
];

/** The name of each command, with its place where several go by one name. */
function namedApart(commands: readonly [id: string, label: string][]): [id: string, label: string][] {
  const isShared = ([id, label]: [string, string]) => commands.some(([other, name]) => name === label && other !== id);
  return commands.map(([id, label]) => {
    const place = isShared([id, label]) ? commandPlace(id) : undefined;
    return [id, place ? `${label} (${place})` : label];
  });
}

/** The commands that a button can run by their name alone, as far as their name or id holds a text. */
export function commandRows(filter: string, needsIcon = false): CommandRow[] {
  const wanted = filter.trim().toLowerCase();
  const commands = Object.entries(C).flatMap(([id, { label, icon, needs }]): [string, string][] =>
    label && (icon || !needsIcon) && needs !== 'argument' && !isDouble(id) ? [[id, label]] : [],
  );
  return namedApart(commands)
    .filter(([id, label]) => `${label} ${id}`.toLowerCase().includes(wanted))
    .sort(([, a], [, b]) => a.localeCompare(b))
    .map(([id, label]) => commandRow(id, label));
}

export const commandLabel = (id: string): string => (Object.hasOwn(C, id) && C[id]!.label) || id;
