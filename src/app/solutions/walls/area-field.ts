import { recalcHooks } from '../../core/registries/hooks.ts';
import { workedOutRules } from '../../core/registries/rules.ts';
import type { DataField, Doc, Page, Shape } from '../../core/types/index.ts';
import { areaValue } from '../../render/dimension/length-text.ts';
import { areaOf } from '../../render/field-context.ts';
import { isRoomOfWalls, isSpace } from '../../render/plan/rooms.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The area that was entered for a room; another one is the user's. */
    toldArea?: string;
  }
}

const fieldOf = ({ data }: Shape): DataField | undefined => data?.find(({ key }) => key === 'Area');

const measured = shapesOfKind(shape => (isSpace(shape) || isRoomOfWalls(shape)) && fieldOf(shape) !== undefined);

workedOutRules.push((shape, field) => field.key === 'Area' && field.value === shape.sol?.toldArea);

/** How a field tells the area of a room: a number that reports can add up, shown with its unit. */
function areaField(doc: Doc, page: Page, room: Shape): Required<Pick<DataField, 'type' | 'value' | 'format'>> {
  const { value, decimals, unit } = areaValue(page, areaOf(doc, room));
  return {
    type: 'number',
    value: String(Number(value.toFixed(decimals))),
    format: `#,##0${decimals ? `.${'0'.repeat(decimals)}` : ''} "${unit}"`,
  };
}

/** Rooms know their area, as long as nobody has typed another one. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  const isReadOtherwise =
    before && (before.scale !== base.scale || before.units !== base.units || before.layout !== base.layout);
  const rooms = measured(before, base, changed).filter(({ id }) => isReadOtherwise || changed.has(id));
  if (rooms.length === 0) return;
  const now = edit.now();
  for (const { id } of rooms) {
    const room = now.shapes[id]!;
    const { value, format } = fieldOf(room)!;
    if (value !== '' && value !== room.sol!.toldArea) continue;
    const told = areaField(doc, now, room);
    if (value === told.value && format === told.format) continue;
    const target = page.shapes[id]!;
    Object.assign(fieldOf(target)!, told);
    target.sol!.toldArea = told.value;
    changed.add(id);
  }
}, 'last');
