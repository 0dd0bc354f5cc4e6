/*
 * Turns the bytes of a Windows metafile into SVG text by replaying its records on a player.
 * wmfToSvg checks the header and walks the records twice: first for the window and the units,
 * which the player needs before it draws, then to run the handler that HANDLERS has for a record.
 * Handlers read their parameters through WmfRecord and change the player, its state or the table
 * of created objects. That table lives for one call, and the order of creations and removals
 * decides which object a later selection finds.
 */
import { ByteReader } from '../byte-reader.ts';
import { ansiStringAt } from '../byte-text.ts';
import { bgrToHex } from '../color.ts';
import { dibToBmp } from './bitmap.ts';
import type { GraphicsObject, MetafileDC } from './device.ts';
import type { Box } from './figures.ts';
import { lettersOf } from './letters.ts';
import { MetafilePlayer, type Mirror } from './player.ts';

const PLACEABLE = 0x9ac6cdd7;
/**
 * Bounds each walk by itself. Reaching it ends the walk like the end of the file, and what was
 * drawn until then is kept.
 */
const MAX_RECORDS = 2_000_000;
/** A line is so wide at least in a picture that doesn't say how large it is: part of its larger side. */
const THINNEST_PART = 1 / 1000;
/** Units in an inch by map mode; the others have none of their own. */
const PER_INCH: Record<number, number> = { 2: 254, 3: 2540, 4: 100, 5: 1000, 6: 1440 };

/** The parameters of one record, as signed 16-bit words or by byte. */
class WmfRecord extends ByteReader {
  readonly name: number;

  constructor(name: number, parameters: Uint8Array) {
    super(parameters);
    this.name = name;
  }

  /**
   * The index counts words, while u8, u16, i16, u32 and color take byte offsets: p(3) reads the
   * bytes 6 and 7.
   */
  p(index: number): number {
    return this.i16(2 * index);
  }

  /** A point whose y stands at the index, x behind it. */
  point(index: number): [number, number] {
    return [this.p(index + 1), this.p(index)];
  }

  /** A box whose bottom stands at the index, with right, top and left behind it. */
  box(index: number): Box {
    // Turned round to left, top, right, bottom.
    return [this.p(index + 3), this.p(index + 2), this.p(index + 1), this.p(index)];
  }

  color(offset: number): string {
    return bgrToHex(this.u32(offset));
  }

  /** Points with x first, as many as there are. */
  points(index: number, count: number): number[] {
    // A count beyond the record is cut to what fits: 10 bytes with index 1 hold 2.5 - 0.5 = 2
    // points, even if the record claims 500.
    const fit = Math.max(0, Math.min(count, Math.floor(this.n / 4 - index / 2)));
    return Array.from({ length: 2 * fit }, (_, i) => this.p(index + i));
  }
}

/** An object that can be created but not drawn with, such as a palette. */
type Slot = GraphicsObject | 'other' | undefined;

type Handler = (player: MetafilePlayer, record: WmfRecord, objects: Slots) => void;

/** Created objects are known by their place, and take the first free one. */
class Slots {
  private readonly list: Slot[] = [];
  /**
   * No place below this one is empty, so a search can start here. The place itself may be taken.
   */
  private free = 0;

  /**
   * After three additions and remove(1), the next object gets place 1 and the one after it place
   * 3.
   */
  add(object: Slot) {
    while (this.list[this.free]) this.free++;
    this.list[this.free] = object;
  }

  /**
   * An 'other' keeps its place, so that the numbers of later objects stay right, but it is
   * answered like an empty one.
   */
  get(index: number): GraphicsObject | undefined {
    const object = this.list[index];
    return object === 'other' ? undefined : object;
  }

  remove(index: number) {
    // The index comes from the file; without this check a large one would lengthen the list.
    if (index < this.list.length) this.list[index] = undefined;
    this.free = Math.min(this.free, index);
  }
}

/**
 * The index counts words, the other two bytes. A record no longer than the larger of these draws
 * nothing: with 20 and 22, one of 22 bytes is passed over. The size stands before the position.
 */
const picture =
  (index: number, bitmapAt: number, least = 0): Handler =>
  (player, record) => {
    if (record.n <= Math.max(least, bitmapAt)) return;
    const [width, height] = record.point(index);
    const [x, y] = record.point(index + 2);
    player.image(x, y, width, height, dibToBmp(record.d.subarray(bitmapAt)));
  };

const textOut: Handler = (player, record) => {
  const length = Math.max(0, record.p(0));
  // Text is padded to whole words, and the position follows it: 5 letters end at byte 7, so y is
  // at 8 and x at 10.
  const after = 2 + length + (length & 1);
  const [x, y] = [record.i16(after + 2), record.i16(after)];
  player.text({ x, y, options: 0, ...lettersOf(record.d.subarray(2, 2 + length), player.dc.font) });
};

const extTextOut: Handler = (player, record) => {
  const [y, x, length] = [record.p(0), record.p(1), Math.max(0, record.p(2))];
  const options = record.u16(6);
  // Only with one of these bits do eight bytes of rectangle stand before the text, so a wrong
  // choice here would misplace the text and the advances too.
  const boxed = (options & 6) !== 0;
  const start = boxed ? 16 : 8;
  // With a rectangle and 3 letters this is 16 + 3 + 1 = 20. Advances are used only if all of them
  // are there.
  const advancesAt = start + length + (length & 1);
  const advances =
    length && record.ok(advancesAt, 2 * length)
      ? Array.from({ length }, (_, i) => record.i16(advancesAt + 2 * i))
      : undefined;
  player.text({
    x,
    y,
    options,
    rect: boxed ? [record.i16(8), record.i16(10), record.i16(12), record.i16(14)] : undefined,
    ...lettersOf(record.d.subarray(start, start + length), player.dc.font, advances),
  });
};

const pen: Handler = (_player, record, objects) =>
  objects.add({ type: 'pen', style: record.u16(0), width: record.p(1), color: record.color(6), cosmetic: false });

const brush: Handler = (_player, record, objects) =>
  objects.add({ type: 'brush', style: record.u16(0), color: record.color(2), hatch: record.u16(6) });

const bitmapBrush: Handler = (_player, record, objects) =>
  objects.add({ type: 'brush', style: 6, color: '#9a9a9a', bmp: dibToBmp(record.d.subarray(4)) });

/**
 * Words up to byte 9, then single bytes from 10. The name has at most 32 bytes from 18, and an
 * empty one becomes Arial.
 */
const font: Handler = (_player, record, objects) =>
  objects.add({
    type: 'font',
    height: record.p(0),
    escapement: record.p(2),
    weight: record.p(4),
    italic: record.u8(10) !== 0,
    underline: record.u8(11) !== 0,
    strikeOut: record.u8(12) !== 0,
    charset: record.u8(13),
    face: ansiStringAt(record.d.subarray(18, 50)) || 'Arial',
  });

const polygons: Handler = (player, record) => {
  // A record can't hold more counts than it has words, which bounds the loop whatever the file
  // claims.
  const count = Math.min(record.u16(0), record.n / 2);
  const figures: number[][] = [];
  let at = 1 + count;
  for (let i = 0; i < count; i++) {
    const points = record.points(at, record.u16(2 + 2 * i));
    // Moves by the words really read, two for a point. With figures of 3 and 4 points the first
    // begins at word 3 and the second at 3 + 6 = 9.
    at += points.length;
    figures.push(points);
  }
  player.polygons(figures);
};

/**
 * Takes up a place just as a pen or brush does; without it all later objects would be found under
 * wrong numbers.
 */
const other: Handler = (_player, _record, objects) => objects.add('other');

const arcs =
  (kind: 'arc' | 'chord' | 'pie'): Handler =>
  (player, record) =>
    player.arc(kind, record.box(4), record.point(2), record.point(0));

/** Changes the state by what the record says. */
const set =
  (change: (record: WmfRecord, dc: MetafileDC) => Partial<MetafileDC>): Handler =>
  ({ dc }, record) => {
    // Changed in place, on the state that the player has at this record, so later records see it.
    Object.assign(dc, change(record, dc));
  };

/** Records by their number in the published format; all others are passed over. */
const HANDLERS = new Map<number, Handler>([
  [0x020b, set(record => ({ wOrg: record.point(0) }))],
  [0x020c, set(record => ({ wExt: record.point(0) }))],
  [0x020d, set(record => ({ vOrg: record.point(0) }))],
  [0x020e, set(record => ({ vExt: record.point(0) }))],
  [0x020f, set((record, dc) => ({ wOrg: [dc.wOrg[0] + record.p(1), dc.wOrg[1] + record.p(0)] }))],
  [0x0103, set(record => ({ mapMode: record.p(0) }))],
  [0x0102, set(record => ({ bkMode: record.p(0) }))],
  [0x0106, set(record => ({ fill: record.p(0) }))],
  [0x012e, set(record => ({ align: record.u16(0) }))],
  [0x0209, set(record => ({ text: record.color(0) }))],
  [0x0201, set(record => ({ bk: record.color(0) }))],
  [0x001e, player => player.save()],
  [0x0127, (player, record) => player.restore(record.p(0))],

  [0x0214, (player, record) => player.moveTo(...record.point(0))],
  [0x0213, (player, record) => player.lineTo(...record.point(0))],
  [0x041b, (player, record) => player.rectangle(record.box(0))],
  [0x0418, (player, record) => player.ellipse(record.box(0))],
  [0x061c, (player, record) => player.rectangle(record.box(2), record.p(1), record.p(0))],
  [0x0817, arcs('arc')],
  [0x081a, arcs('pie')],
  [0x0830, arcs('chord')],
  [0x0324, (player, record) => player.polygons([record.points(1, record.u16(0))])],
  [0x0325, (player, record) => player.polyline(record.points(1, record.u16(0)))],
  [0x0538, polygons],

  [0x02fa, pen],
  [0x02fc, brush],
  [0x02fb, font],
  [0x00f7, other],
  [0x01f9, other],
  [0x06ff, other],
  [0x0142, bitmapBrush],
  [0x012d, (player, record, objects) => player.select(objects.get(record.u16(0)))],
  [0x01f0, (_player, record, objects) => objects.remove(record.u16(0))],

  [0x0416, (player, record) => player.clipBox(record.box(0))],
  [0x0521, textOut],
  [0x0a32, extTextOut],
  [0x0f43, picture(7, 22)],
  [0x0b41, picture(6, 20, 22)],
  [0x0940, picture(4, 16, 18)],
]);

/**
 * Ends without an error at a record with number 0, or one that is too short or reaches past the
 * end. The parameters are views of the file's bytes.
 */
function* recordsOf(file: ByteReader, start: number): Generator<WmfRecord> {
  let at = start;
  for (let count = 0; count < MAX_RECORDS; count++) {
    // Sizes count words and include the 6 bytes of size and number: 5 words are 10 bytes, 4 of
    // them parameters. A size of 0 would keep the walk in one place, hence the check for less than
    // 6.
    const size = 2 * file.u32(at);
    const name = file.u16(at + 4);
    if (!name || size < 6 || !file.ok(at, size)) return;
    yield new WmfRecord(name, file.d.subarray(at + 6, at + size));
    at += size;
  }
}

/** A Windows metafile as SVG text; null when the bytes are none or say nothing of the picture's size. */
export function wmfToSvg(bytes: Uint8Array): string | null {
  const file = new ByteReader(bytes);
  const placeable = file.u32(0) === PLACEABLE;
  const start = placeable ? 22 : 0;
  const type = file.u16(start);
  // The header's own length in words: 9 are the 18 bytes skipped before the first record.
  if ((type !== 1 && type !== 2) || file.u16(start + 2) !== 9) return null;

  // The last window of the file says which way its axes run, before anything is drawn.
  let origin = [0, 0];
  let extent = [0, 0];
  let perInch = placeable ? file.u16(14) : 0;
  // The last origin and extent win, but the units stay with the first that are known, and those of
  // a placeable header come before any map mode.
  for (const record of recordsOf(file, start + 18)) {
    if (record.name === 0x020b) origin = record.point(0);
    else if (record.name === 0x020c) extent = record.point(0);
    else if (record.name === 0x0103) perInch ||= PER_INCH[record.p(0)] ?? 0;
  }
  // Without a placeable header the corners are undefined, boxOf gets NaN for the width and answers
  // null, and the window is used instead.
  const bounds = placeable ? [6, 8, 10, 12].map(at => file.i16(at)) : [];
  let box = boxOf(bounds[0]!, bounds[1]!, bounds[2]!, bounds[3]!);
  box ??= boxOf(origin[0]!, origin[1]!, origin[0]! + extent[0]!, origin[1]! + extent[1]!);
  if (!box) return null;

  const player = new MetafilePlayer({ logical: true, mirror: mirrorOf(box, extent) });
  // Without known units, lines get a least width from the picture: 5 for a larger side of 5000.
  if (perInch) player.perInch = perInch;
  else player.thinnest = Math.max(box.width, box.height) * THINNEST_PART;
  const objects = new Slots();
  for (const record of recordsOf(file, start + 18)) HANDLERS.get(record.name)?.(player, record, objects);
  return player.document(box.x, box.y, box.width, box.height);
}

interface PictureBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The box between two corners; null when it has no width or no height. */
function boxOf(x1: number, y1: number, x2: number, y2: number): PictureBox | null {
  // The corners may come in any order, as a window with a negative extent has them.
  const [width, height] = [Math.abs(x2 - x1), Math.abs(y2 - y1)];
  return width && height ? { x: Math.min(x1, x2), y: Math.min(y1, y2), width, height } : null;
}

function mirrorOf({ x, y, width, height }: PictureBox, [across = 0, down = 0]: number[]): Mirror | null {
  if (across >= 0 && down >= 0) return null;
  const [mx, my] = [across < 0 ? -1 : 1, down < 0 ? -1 : 1] as const;
  // Mirrors about the middle of the box, so the picture stays inside it. With y = -500 and height
  // 500 the shift is -500, which takes 0 to -500 and -500 to 0.
  const shift = `${mx < 0 ? 2 * x + width : 0} ${my < 0 ? 2 * y + height : 0}`;
  return { x: mx, y: my, transform: `translate(${shift}) scale(${mx} ${my})` };
}
