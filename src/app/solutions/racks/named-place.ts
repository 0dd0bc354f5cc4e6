import type { DataRow } from '../../core/types/index.ts';
import { MOST_UNITS } from '../../generators/network/rack.ts';

/** Columns for the place of a device in its rack, such as "Unit", "Start U" and "U Position". */
const PLACE =
  /^(?:(?:rack|start(?:ing)?|lowest|bottom|first|from)[ _-]*)?(?:unit|u|he|position|pos|slot)(?:[ _-]*(?:position|pos|no|number|#)\.?)?$/i;

/** Columns for its height, such as "Rack Units", "Height (U)" and "U Size". */
const HEIGHT =
  /^(?:(?:no\.?|number) of )?(?:(?:rack|device|u|he)[ _-]*)?(?:units|us|height|size)(?:[ _-]*(?:\(|in )?(?:u|he|ru|units|rack units)\)?)?$/i;

/** More than any device has: "Height 44" is one in millimetres. */
const HIGHEST = 20;

const UNIT = /^(?:u|he|ru)? ?(\d{1,3})(?: ?[-–] ?(?:u|he|ru)? ?(\d{1,3}))?$/i;
const UNITS = /^(\d{1,2}) ?(?:u|he|ru|units?)?$/i;

/** Where a row says that its device stands in a rack, and how high that is; numbers as on the rack, the lowest is 1. */
export interface NamedPlace {
  /** The lowest unit. */
  unit?: number;
  units?: number;
}

export function namedPlace({ cells }: DataRow): NamedPlace {
  const said = (column: RegExp, value: RegExp): number[] => {
    const found = Object.entries(cells).flatMap(([name, cell]) => {
      const match = column.test(name.trim()) ? value.exec(cell.trim()) : null;
      return match ? [match.slice(1).flatMap(number => (number ? Number(number) : []))] : [];
    });
    // Two columns that could be meant say nothing.
    return found.length === 1 ? found[0]! : [];
  };
  const [units = 0] = said(HEIGHT, UNITS);
  const place = said(PLACE, UNIT);
  const [from, to] = [Math.min(...place), Math.max(...place)];
  const height = place.length > 1 ? to - from + 1 : units;
  return {
    ...(from >= 1 && to <= MOST_UNITS && { unit: from }),
    ...(height >= 1 && height <= HIGHEST && { units: height }),
  };
}
