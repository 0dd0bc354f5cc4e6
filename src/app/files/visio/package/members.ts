import type { CellMap, RawShape } from './raw-shape.ts';
import type { ShapeCells } from './shape-cells.ts';

/** Cells that say where a member lies in its group. */
const ACROSS = ['PinX', 'Width', 'LocPinX', 'TxtPinX', 'TxtWidth', 'TxtLocPinX'];
const UP = ['PinY', 'Height', 'LocPinY', 'TxtPinY', 'TxtHeight', 'TxtLocPinY'];

function stretched({ cells }: RawShape, x: number, y: number): CellMap {
  const found: CellMap = new Map();
  for (const [names, factor] of [
    [ACROSS, x],
    [UP, y],
  ] as const) {
    for (const name of factor === 1 ? [] : names) {
      const value = cells.get(name)?.v;
      if (value) found.set(name, { v: String(Number(value) * factor) });
    }
  }
  return found;
}

/**
 * The members of a shape; an instance that lists none has all those of its master, stretched as it is itself beside the
 * master.
 */
export function membersOf(cells: ShapeCells): readonly RawShape[] {
  const { raw, chain } = cells;
  const master = raw.listsMembers ? undefined : chain.find(({ listsMembers }) => listsMembers);
  if (!master) return raw.children;
  const [x, y] = cells.stretch(master);
  const isNear = master.home === chain[0]!.home;
  return master.children.map(member => ({
    id: `${raw.id}.${member.id}`,
    type: member.type,
    ...(!isNear && master.home !== undefined && { master: master.home }),
    masterShape: member.id,
    cells: stretched(member, x, y),
    sections: new Map(),
    children: [],
    listsMembers: false,
  }));
}
