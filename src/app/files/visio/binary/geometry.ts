import { ByteReader } from '../../../lib/byte-reader.ts';
import { readBlocks } from './blocks.ts';
import type { VsdCell, VsdRow, VsdSection } from './model.ts';
import { RECORD } from './record-types.ts';
import { kidsInOrder, recordId, type VisioRecord } from './records.ts';
import { cellsOf, flag, type SheetSource } from './sheet-source.ts';
import { numberText } from './value-text.ts';

const MAX_POINTS = 100_000;

/** Stands in the place of the points of a curve that has those of its master. */
const AS_MASTER = 0xfffffffe;

/** Rows whose further cells are values with units, from offset 18 on. */
const MEASURED = new Map<number, readonly [type: string, cells: string]>([
  [RECORD.MOVE_TO, ['MoveTo', '']],
  [RECORD.LINE_TO, ['LineTo', '']],
  [RECORD.ARC_TO, ['ArcTo', 'A']],
  [RECORD.ELL_ARC_TO, ['EllipticalArcTo', 'ABCD']],
  [RECORD.ELLIPSE, ['Ellipse', 'ABCD']],
  [RECORD.INF_LINE, ['InfiniteLine', 'AB']],
]);

/** One geometry section of a shape. */
export function readGeometry(source: SheetSource, record: VisioRecord, ix: number): VsdSection {
  const section: VsdSection = { n: 'Geometry', ix, cells: [], rows: [] };
  for (const kid of kidsInOrder(record)) {
    const reader = new ByteReader(kid.data);
    if (kid.type === RECORD.GEOMETRY) {
      const flags = reader.u8(0);
      const [NoFill, NoLine, NoShow, NoSnap] = [1, 2, 4, 8].map(bit => flag(flags & bit));
      section.cells.push(...cellsOf({ NoFill, NoLine, NoShow, NoSnap }));
    } else {
      const row = readRow(source, kid.type, reader);
      if (row) section.rows.push({ t: row.t, ix: recordId(kid), cells: [...cellsOf(pointOf(reader)), ...row.cells] });
    }
  }
  const isRenumbered = inTheirOrder(section.rows);
  const keeps = keptRows(record, section.rows);
  // Rows of the master that go by their ids have no place among those that go by theirs.
  if (keeps && !(isRenumbered && keeps.length)) section.keeps = keeps;
  return section;
}

/** Rows that an outline can begin with, and those that are one by themselves. */
const STARTS = new Set(['MoveTo', 'SplineStart']);
const WHOLE = new Set(['Ellipse', 'InfiniteLine']);

/** The rows of the master that an outline goes on having; nothing when that isn't said. */
function keptRows({ order, kids }: VisioRecord, [first, ...more]: readonly VsdRow[]): number[] | undefined {
  if (!first) return undefined;
  const own = new Set(kids.map(({ id }) => id));
  if (order.length) return order.filter(id => !own.has(id));
  return WHOLE.has(first.t!) || (STARTS.has(first.t!) && more.length) ? [] : undefined;
}

/**
 * Rows are drawn in the order of their numbers: where ids of records tell another one, their places count instead. Gives
 * whether they do.
 */
function inTheirOrder(rows: VsdRow[]): boolean {
  const isRising = rows.every(({ ix = 0 }, i) => i === 0 || ix > (rows[i - 1]!.ix ?? 0));
  if (!isRising) for (const [i, row] of rows.entries()) row.ix = i + 1;
  return !isRising;
}

const pointOf = (reader: ByteReader) => ({ X: reader.cell(0), Y: reader.cell(9) });

/** The type of a row, and its cells but X and Y. */
function readRow(source: SheetSource, type: number, reader: ByteReader): Pick<VsdRow, 't' | 'cells'> | null {
  const measured = MEASURED.get(type);
  if (measured) {
    const values = measured[1].split('').map((name, i) => [name, reader.cell(18 + 9 * i)]);
    return { t: measured[0], cells: cellsOf(Object.fromEntries(values)) };
  }
  const [A, B, C, D] = [18, 26, 34, 42].map(at => reader.f64(at));
  switch (type) {
    case RECORD.SPLINE_START:
      return { t: 'SplineStart', cells: cellsOf({ A, B, C, D: reader.u8(42) }) };
    case RECORD.SPLINE_KNOT:
      return { t: 'SplineKnot', cells: cellsOf({ A }) };
    case RECORD.POLYLINE_TO:
      if (reader.u8(19) === 0x8b && reader.u32(23) === AS_MASTER) return { t: 'PolylineTo', cells: [] };
      return curve('PolylineTo', [], 'A', polyline(source, reader));
    case RECORD.NURBS_TO:
      if (reader.u8(51) === 0x8a && reader.u32(55) === AS_MASTER)
        return { t: 'NURBSTo', cells: cellsOf({ A, B, C, D }) };
      return curve('NURBSTo', cellsOf({ A, B, C, D }), 'E', nurbs(source, reader));
    default:
      return null;
  }
}

/** A row whose points stand in a formula; a straight line when they are missing. */
function curve(t: string, cells: VsdCell[], name: string, formula: string | null) {
  return formula ? { t, cells: [...cells, { n: name, v: '0', f: formula }] } : { t: 'LineTo', cells: [] };
}

const formulaOf = (name: string, values: readonly number[]) =>
  `${name}(${values.map(value => (Number.isFinite(value) ? numberText(value) : '0')).join(', ')})`;

/** The formula of the points in a shape data record; null when it is missing or holds something else. */
function sharedPoints(source: SheetSource, id: number, mark: number, make: (body: ByteReader) => string) {
  const record = source.data.get(id);
  if (!record || record.data[0] !== mark) return null;
  const { pointFormulas } = source.tables;
  let formula = pointFormulas.get(record);
  if (formula === undefined) {
    formula = make(new ByteReader(record.data));
    pointFormulas.set(record, formula);
  }
  return source.tables.shared(formula);
}

const valuesAt = (reader: ByteReader, offset: number, count: number) =>
  Array.from({ length: Math.max(0, count) }, (_, i) => reader.f64(offset + 8 * i));

/** How many points there are: as many as are said, as far as they fit behind the head. */
const pointCount = (reader: ByteReader, countAt: number, head: number, size: number) =>
  Math.min(reader.u32(countAt), Math.floor((reader.n - head) / size));

function polyline(source: SheetSource, reader: ByteReader): string | null {
  if (reader.u8(19) === 0x8b) {
    return sharedPoints(source, reader.u32(23), 0x80, body => {
      const points = valuesAt(body, 22, 2 * pointCount(body, 18, 22, 16));
      return formulaOf('POLYLINE', [body.u8(16), body.u8(17), ...points]);
    });
  }
  const block = readBlocks(reader, 29).find(({ type, idx }) => type === 2 && idx === 2);
  if (!block) return null;
  const tagged = new TaggedValues(block.body);
  const values = [tagged.next(), tagged.next()];
  for (let count = 0; tagged.more && count < MAX_POINTS; count++) {
    values.push(tagged.next());
    if (!tagged.ended) values.push(tagged.next());
  }
  return formulaOf('POLYLINE', values);
}

function nurbs(source: SheetSource, reader: ByteReader): string | null {
  /** Degree, types and points from where the last knot stands on. */
  const plain = (body: ByteReader, knotAt: number, countAt: number, head: number) => {
    const points = valuesAt(body, head, 4 * pointCount(body, countAt, head, 32));
    return [body.f64(knotAt), body.u16(knotAt + 8), body.u8(knotAt + 10), body.u8(knotAt + 11), ...points];
  };
  if (reader.u8(51) === 0x8a) {
    return sharedPoints(source, reader.u32(55), 0x82, body => formulaOf('NURBS', plain(body, 16, 28, 32)));
  }
  const body = readBlocks(reader, 61).find(({ type, idx }) => type === 2 && idx === 6)?.body;
  if (!body) return null;
  if (body[0] === 0x8a) return formulaOf('NURBS', plain(new ByteReader(body), 1, 13, 17));

  const tagged = new TaggedValues(body);
  const values = [tagged.next(), tagged.short(), tagged.short(), tagged.short()];
  for (let count = 0; tagged.more && count < MAX_POINTS; count++) {
    values.push(tagged.next(), tagged.next(), tagged.next(false), tagged.next(false));
  }
  return formulaOf('NURBS', values);
}

/** Numbers that each follow a tag: 0x20 stands before a float, other tags before a short number. */
class TaggedValues {
  private readonly reader: ByteReader;
  private at = 0;

  constructor(body: Uint8Array) {
    this.reader = new ByteReader(body);
  }

  get ended(): boolean {
    return this.at >= this.reader.n;
  }

  get more(): boolean {
    return !this.ended && this.reader.u8(this.at) !== 0x81;
  }

  /** A number; where no short one may stand, an unknown tag stands for 0 alone. */
  next(shortAllowed = true): number {
    const tag = this.reader.u8(this.at);
    if (tag === 0x20) {
      this.at += 9;
      return this.reader.f64(this.at - 8);
    }
    if (!shortAllowed && tag !== 0x62) {
      this.at++;
      return 0;
    }
    return this.short();
  }

  /** A short number, whatever its tag. */
  short(): number {
    this.at += 3;
    return this.reader.u16(this.at - 2);
  }
}
