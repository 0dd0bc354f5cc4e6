import type { Point } from '../../core/types/index.ts';

export const NOT_DXF = 'This file is not a DXF drawing Orvandel can read.';

const [TAB, LF, CR, SPACE, PLUS, MINUS, DOT, ZERO] = [9, 10, 13, 32, 43, 45, 46, 48];

const isBlank = (char: number) => char === SPACE || (char >= TAB && char <= CR);

/**
 * The groups of a DXF text, each a code and a value. Only places in the text are kept: large drawings have millions of
 * groups, of which few are read as texts.
 */
export class Groups {
  readonly count: number;
  readonly codes: Int32Array;
  /** Where the values begin and end in the text. */
  private readonly starts: Int32Array;
  private readonly ends: Int32Array;

  /** Throws when a code is no whole number. */
  constructor(private readonly text: string) {
    const { length } = text;
    let room = Math.max(64, length >> 3);
    let [codes, starts, ends] = [new Int32Array(room), new Int32Array(room), new Int32Array(room)];
    let count = 0;
    let at = 0;
    const endOfLine = (from: number) => {
      let end = from;
      for (; end < length; end++) {
        const char = text.charCodeAt(end);
        if (char === LF || char === CR) break;
      }
      return end;
    };
    const afterBreak = (end: number) => end + (text.charCodeAt(end) === CR && text.charCodeAt(end + 1) === LF ? 2 : 1);
    while (at <= length) {
      const codeEnd = endOfLine(at);
      // A code without a value ends the file.
      if (codeEnd >= length) break;
      const start = afterBreak(codeEnd);
      const end = endOfLine(start);
      const code = readCode(text, at, codeEnd);
      at = end < length ? afterBreak(end) : length + 1;
      if (code === undefined) {
        if (endOfLine(at) >= length) break;
      } else if (!Number.isInteger(code)) throw new Error(NOT_DXF);
      else if (code === 0 && isEndOfFile(text, start, end)) break;
      if (count === room) {
        room *= 2;
        [codes, starts, ends] = [codes, starts, ends].map(list => {
          const longer = new Int32Array(room);
          longer.set(list);
          return longer;
        }) as [Int32Array<ArrayBuffer>, Int32Array<ArrayBuffer>, Int32Array<ArrayBuffer>];
      }
      codes[count] = code ?? 0;
      starts[count] = start;
      ends[count] = end;
      count++;
    }
    this.count = count;
    [this.codes, this.starts, this.ends] = [codes, starts, ends];
  }

  /** The value as it stands. */
  raw(i: number): string {
    return this.text.slice(this.starts[i], this.ends[i]);
  }

  string(i: number): string {
    return this.raw(i).trim();
  }

  /** The value as a number, or NaN. */
  number(i: number): number {
    return readNumber(this.text, this.starts[i]!, this.ends[i]!);
  }

  is(i: number, code: number, value: string): boolean {
    return this.codes[i] === code && this.string(i) === value;
  }
}

/** Whatever follows is no part of the drawing. */
const isEndOfFile = (text: string, from: number, to: number): boolean =>
  to - from < 9 && text.slice(from, to).trim() === 'EOF';

/** Nothing for an empty line, NaN for what is no number. */
function readCode(text: string, from: number, to: number): number | undefined {
  let value = 0;
  let digits = 0;
  for (let at = from; at < to; at++) {
    const char = text.charCodeAt(at);
    if (char >= ZERO && char <= 57) {
      value = value * 10 + char - ZERO;
      digits++;
    } else if (!isBlank(char)) return Number(text.slice(from, to).trim() || Number.NaN);
  }
  return digits ? value : undefined;
}

const POWERS = Array.from({ length: 23 }, (_, power) => 10 ** power);

/** The same as `Number`, several times faster for the plain decimals that drawings are full of. */
function readNumber(text: string, from: number, to: number): number {
  let at = from;
  while (at < to && isBlank(text.charCodeAt(at))) at++;
  const sign = text.charCodeAt(at);
  if (sign === MINUS || sign === PLUS) at++;
  let value = 0;
  let digits = 0;
  let point = -1;
  for (; at < to; at++) {
    const char = text.charCodeAt(at);
    if (char >= ZERO && char <= 57) {
      value = value * 10 + char - ZERO;
      digits++;
    } else if (char === DOT && point < 0) point = digits;
    else break;
  }
  while (at < to && isBlank(text.charCodeAt(at))) at++;
  const decimals = point < 0 ? 0 : digits - point;
  // Both numbers are exact up to here, so their quotient is the nearest there is.
  if (at < to || !digits || value > Number.MAX_SAFE_INTEGER || decimals > 22) {
    const rest = text.slice(from, to).trim();
    return rest ? Number(rest) : Number.NaN;
  }
  const size = decimals ? value / POWERS[decimals]! : value;
  return sign === MINUS ? -size : size;
}

/** What begins with a group of code 0: an entity, a table entry, a block. */
export class DxfObject {
  constructor(
    readonly type: string,
    readonly groups: Groups,
    /** Its groups without the first: from this one up to `to`. */
    readonly from: number,
    readonly to: number,
    /** What is embedded in it says something else with the same codes. */
    readonly embedded?: DxfObject,
  ) {}

  /** The first group of a code, or -1. */
  find(code: number): number {
    const { codes } = this.groups;
    for (let i = this.from; i < this.to; i++) if (codes[i] === code) return i;
    return -1;
  }

  has(code: number): boolean {
    return this.find(code) >= 0;
  }

  /** The first value of a code; the given one when it is missing or no number. */
  num(code: number, missing = 0): number {
    const i = this.find(code);
    const value = i < 0 ? missing : this.groups.number(i);
    return Number.isFinite(value) ? value : missing;
  }

  text(code: number, missing = ''): string {
    const i = this.find(code);
    return i < 0 ? missing : this.groups.string(i);
  }

  /** The drawing is read as seen from above: the third coordinate is left out. */
  point(code: number): Point {
    return { x: this.num(code), y: this.num(code + 10) };
  }

  /** The places of all groups of a code. */
  *all(code: number): Generator<number> {
    const { codes } = this.groups;
    for (let i = this.from; i < this.to; i++) if (codes[i] === code) yield i;
  }

  numbers(code: number): number[] {
    return [...this.all(code)].map(i => numberOr0(this.groups, i));
  }
}

export function numberOr0(groups: Groups, i: number): number {
  const value = groups.number(i);
  return Number.isFinite(value) ? value : 0;
}

/** A list of points: each group of the code begins one. */
export function dxfPoints({ groups, from, to }: DxfObject, code: number): Point[] {
  const points: Point[] = [];
  for (let i = from; i < to; i++) {
    if (groups.codes[i] === code) points.push({ x: numberOr0(groups, i), y: 0 });
    else if (groups.codes[i] === code + 10 && points.length) points.at(-1)!.y = numberOr0(groups, i);
  }
  return points;
}
