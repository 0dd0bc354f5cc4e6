import { groupShare } from '../group-share.ts';
import type { Cells, Row } from './sheet.ts';

/** Inches of a length that others can be parts of. */
const LEAST = 1e-5;

/** A part of a length as formulas have it; nothing when there is no length. */
function partOf(value: number, whole: number): string | undefined {
  const text = String(Number((value / whole).toFixed(9)));
  return whole < LEAST ? undefined : text.includes('e') ? '0' : text;
}

/** Sets a length that goes on being the same part of another one, whose cell is `of`, when that changes. */
export function setPart(cells: Cells, name: string, value: number, of: string, whole: number): void {
  const part = partOf(value, whole);
  cells.set(name, value, undefined, part && `${of}*${part}`);
}

/** A group as its members know it: its number in the file, and its size. */
export interface Around {
  number: number;
  w: number;
  h: number;
}

/** Ties what a member says of its place and size to its group: one is stretched with the other. */
export function stretchWith(cells: Cells, { number, w, h }: Around): void {
  const isAcross = Math.abs(Math.sin(Number(cells.value('Angle') ?? 0))) > 0.7;
  for (const [name, isWidth] of [
    ['PinX', true],
    ['PinY', false],
    ['Width', !isAcross],
    ['Height', isAcross],
  ] as const) {
    tieTo(cells, name, isWidth ? 'Width' : 'Height', isWidth ? w : h, number);
  }
}

/** The same for the ends of a line. */
export function moveEndsWith(cells: Cells, { number, w, h }: Around): void {
  for (const end of ['Begin', 'End']) {
    tieTo(cells, `${end}X`, 'Width', w, number);
    tieTo(cells, `${end}Y`, 'Height', h, number);
  }
}

function tieTo(cells: Cells, name: string, side: 'Width' | 'Height', whole: number, group: number): void {
  const part = partOf(Number(cells.value(name)), whole);
  if (part) cells.tie(name, groupShare(group, side, part));
}

/** A line goes where its ends go; `reaches` tells whether its frame reaches from the one to the other. */
export function followEnds(cells: Cells, reaches: boolean): void {
  for (const [axis, side] of AXES) {
    const [pin, begin, end, size] = [`Pin${axis}`, `Begin${axis}`, `End${axis}`, side].map(name =>
      Number(cells.value(name)),
    ) as [number, number, number, number];
    const aside = partOf(pin - (begin + end) / 2, size);
    const middle = `(Begin${axis}+End${axis})/2`;
    cells.tie(`Pin${axis}`, `GUARD(${aside && Number(aside) ? `${middle}+${side}*${aside}` : middle})`);
    if (reaches) cells.tie(side, `GUARD(End${axis}-Begin${axis})`);
  }
}

const AXES = [
  ['X', 'Width'],
  ['Y', 'Height'],
] as const;

/** The way of a line begins and ends where the line does. */
export function reachEnds(rows: readonly Row[]): void {
  for (const [row, end] of [
    [rows[0], 'Begin'],
    [rows.at(-1), 'End'],
  ] as const) {
    if (!row || row.key.t?.startsWith('Rel')) continue;
    for (const [axis] of AXES) row.tie(axis, `${end}${axis}-Pin${axis}+LocPin${axis}`);
  }
}

/** The text of a straight line stays at a part of the way from its begin to its end. */
export function stayBetweenEnds(cells: Cells, part: number): void {
  const past = partOf(part - 0.5, 1);
  for (const [axis] of AXES) {
    cells.tie(`TxtPin${axis}`, Number(past) ? `LocPin${axis}+(End${axis}-Begin${axis})*${past}` : `LocPin${axis}`);
  }
}

/** A shape reaches from one end to the other. */
export function spanEnds(cells: Cells): void {
  cells.tie('PinX', '(BeginX+EndX)/2');
  cells.tie('PinY', '(BeginY+EndY)/2');
  cells.tie('Width', 'SQRT((EndX-BeginX)^2+(EndY-BeginY)^2)');
  cells.tie('Angle', 'ATAN2(EndY-BeginY,EndX-BeginX)');
}
