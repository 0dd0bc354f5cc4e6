import type { ComponentChildren } from 'preact';
import type { MenuItem } from '../../../core/types/index.ts';
import { C, run } from '../../../ui/commands.ts';
import { SEP } from '../controls.ts';
import { PictureGrid } from './picture-grid.tsx';

/** A choice and its caption. */
export type Named = readonly [id: string, name: string];

/** A menu of small pictures, each of which runs the command with its id, and further entries below them. */
export const thumbnailMenu = (
  cmd: string,
  items: readonly Named[],
  draw: (id: string) => ComponentChildren,
  extra: readonly MenuItem[] = [],
): MenuItem[] => [
  {
    render: () => (
      <PictureGrid
        label={C[cmd]?.label ?? cmd}
        columns={4}
        width={64}
        height={50}
        choices={items.map(([id, label]) => ({ id, label, picture: draw(id), pick: () => run(cmd, id) }))}
      />
    ),
  },
  ...(extra.length ? [SEP, ...extra] : []),
];
