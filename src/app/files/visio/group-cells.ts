import type { Behavior } from '../../core/types/index.ts';

/** The cells that say how a group behaves, each with the fields that it stands for. */
const FIELDS = {
  SelectMode: ['selectGroupFirst', 'groupOnly'],
  DisplayMode: ['groupData'],
  IsDropTarget: ['acceptDrop'],
  IsSnapTarget: ['snapMembers'],
  IsTextEditTarget: ['groupTextEdit'],
} as const satisfies Record<string, readonly (keyof Behavior)[]>;

type GroupCell = keyof typeof FIELDS;

/** The values of these cells; `isDrawn` tells whether the group has an outline of its own. */
export function groupCells(beh: Behavior = {}, isDrawn: boolean): Record<GroupCell, number> {
  const { groupOnly, selectGroupFirst, groupData, acceptDrop, snapMembers, groupTextEdit } = beh;
  const behind = groupData === 'behind' || (groupData === undefined && isDrawn);
  return {
    SelectMode: groupOnly ? 0 : selectGroupFirst === false ? 2 : 1,
    DisplayMode: groupData === 'hide' ? 0 : behind ? 1 : 2,
    IsDropTarget: acceptDrop ? 1 : 0,
    IsSnapTarget: snapMembers === false ? 0 : 1,
    IsTextEditTarget: groupTextEdit === false ? 0 : 1,
  };
}

/** The behaviour that was written, but for what a cell says otherwise by now. */
export function restoredBehavior(
  written: Behavior,
  read: Behavior,
  isDrawn: boolean,
  numberIn: (cell: GroupCell) => number,
): Behavior {
  const cells = groupCells(written, isDrawn);
  const beh: Behavior = { ...read, ...written };
  for (const [cell, fields] of Object.entries(FIELDS) as [GroupCell, readonly (keyof Behavior)[]][]) {
    const source = numberIn(cell) === cells[cell] ? written : read;
    for (const field of fields) {
      if (source[field] === undefined) delete beh[field];
      else Object.assign(beh, { [field]: source[field] });
    }
  }
  return beh;
}
