/** Unit code to the units in an inch and the abbreviation. */
const VSD_UNIT_CODES = new Map<number, readonly [perInch: number, abbr: string]>([
  [65, [1, 'in']],
  [73, [1, 'in']],
  [66, [0.08333333333333333, 'ft']],
  [68, [1.5782828282828283e-5, 'mi.']],
  [69, [2.54, 'cm']],
  [70, [25.4, 'mm']],
  [71, [0.0254, 'm']],
  [72, [2.54e-5, 'km']],
  [75, [0.027777777777777776, 'yd.']],
  [76, [1.3714900141812068e-5, 'nm.']],
  [49, [72, 'pt']],
  [50, [72, 'pt']],
  [51, [6, 'p']],
  [52, [67.73333333333333, 'd']],
  [53, [67.73333333333333, 'd']],
  [54, [5.644444444444444, 'c']],
]);

/** Unit code to the name that a cell of a Visio package carries. */
export const VSD_UNIT_NAMES = new Map<number, string>([
  [65, 'IN'],
  [66, 'FT'],
  [67, 'F_I'],
  [68, 'MI'],
  [69, 'CM'],
  [70, 'MM'],
  [71, 'M'],
  [72, 'KM'],
  [73, 'IN_F'],
  [75, 'YD'],
  [50, 'PT'],
  [51, 'P'],
  [81, 'DEG'],
  [83, 'RAD'],
]);

export interface Unit {
  /** How many of the unit make one inch, radian or day. */
  factor: number;
  abbr: string;
  /** Stands at the number without a blank. */
  tight?: boolean;
}

const DEGREES: Unit = { factor: 180 / Math.PI, abbr: 'deg' };
const OTHER_UNITS = new Map<number, Unit>([
  [33, { factor: 100, abbr: '%', tight: true }],
  [80, DEGREES],
  [81, DEGREES],
  [82, DEGREES],
  [83, { factor: 1, abbr: 'rad' }],
  [84, { factor: 10800 / Math.PI, abbr: 'min' }],
  [85, { factor: 648000 / Math.PI, abbr: 'sec' }],
  [42, { factor: 1, abbr: 'ed.' }],
  [44, { factor: 1, abbr: 'ed.' }],
  [43, { factor: 1 / 7, abbr: 'ew.' }],
  [45, { factor: 24, abbr: 'eh.' }],
  [46, { factor: 1440, abbr: 'em.' }],
  [47, { factor: 86400, abbr: 'es.' }],
]);

/** The unit of a code; 63 and 64 stand for the drawing's own. */
export function unitOfCode(code: number, drawingUnit: number): Unit | undefined {
  const length = VSD_UNIT_CODES.get(code === 63 || code === 64 ? drawingUnit : code);
  return length ? { factor: length[0], abbr: length[1] } : OTHER_UNITS.get(code);
}
