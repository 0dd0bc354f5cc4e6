/*
 * Turns an enhanced metafile into SVG by replaying its records in the order of the bytes. emfToSvg
 * checks the header, works out the scale and the picture's box, then cuts out one record after
 * another and gives it to the handler listed under its type. Handlers read fields at fixed offsets
 * and change player.dc, call a drawing method of the MetafilePlayer, or store pens, brushes and
 * fonts in a map under the handles the file gives. Record 37 selects from that map, so an object
 * must be stored, then selected, before a record draws with it.
 */
import { ByteReader } from '../byte-reader.ts';
import { upToZero, utf16StringAt } from '../byte-text.ts';
import { bgrToHex } from '../color.ts';
import { blendedBmp, dibToBmp } from './bitmap.ts';
import { compose, type GraphicsObject, IDENTITY, type Matrix, type MetafileDC, STOCK_OBJECTS } from './device.ts';
import type { Box } from './figures.ts';
import { type Letters, lettersOf, lettersOfGlyphs } from './letters.ts';
import { MetafilePlayer } from './player.ts';

const SIGNATURE = 0x464d4520;
/**
 * A record takes at least 8 bytes, so the loop ends with the bytes in any case; this limits the
 * work on files of over 16 MB.
 */
const MAX_RECORDS = 2_000_000;
/** The style of a pen that lists its dashes, of which Windows takes so many. */
const OWN_DASHES = 7;
const MOST_DASHES = 16;
/** The option of a text that gives the numbers of glyphs in its font in place of characters. */
const GLYPHS = 0x10;
/** A bitmap that lets what is there shine through. */
const BLEND = 114;
/** What a bit block transfer without a bitmap does to its box; everything else paints it with the brush. */
const KEEP = 0x00aa0029;
const BLACKNESS = 0x00000042;
const WHITENESS = 0x00ff0062;

/** One record of an enhanced metafile; offsets count from its start, and nothing beyond its end is read. */
class EmfRecord extends ByteReader {
  pair(offset: number): [number, number] {
    return [this.i32(offset), this.i32(offset + 4)];
  }

  box(offset: number): Box {
    return [...this.pair(offset), ...this.pair(offset + 8)];
  }

  color(offset: number): string {
    return bgrToHex(this.u32(offset));
  }

  matrix(offset: number): Matrix {
    return [0, 4, 8, 12, 16, 20].map(at => this.f32(offset + at)) as unknown as Matrix;
  }

  /** Up to `count` points, x and y in turn, as far as the record holds them. */
  points(offset: number, count: number, short: boolean): number[] {
    const size = short ? 2 : 4;
    // The count comes from the file and may be far too high: in a record of 44 bytes, points of 8
    // bytes from offset 28 come to (44 - 28) / 8 = 2, so 4 values at most. Math.max keeps an
    // offset beyond the end from giving a negative length.
    const values = 2 * Math.min(count, Math.max(0, Math.floor((this.n - offset) / (2 * size))));
    return Array.from({ length: values }, (_, i) =>
      short ? this.i16(offset + i * size) : this.i32(offset + i * size),
    );
  }

  /** The bitmap whose header and pixels are named by offset and size at two places; none when they lie outside. */
  bitmap(headerAt: number, bitsAt: number): Uint8Array | null {
    const [header, headerSize] = [this.u32(headerAt), this.u32(headerAt + 4)];
    const [bits, bitsSize] = [this.u32(bitsAt), this.u32(bitsAt + 4)];
    if (!headerSize || !bitsSize || !this.ok(header, headerSize) || !this.ok(bits, bitsSize)) return null;
    // Header and pixels may lie apart in the record. Here they are joined without a gap, so
    // headerSize is where the pixels begin and dibToBmp needn't work it out from the palette.
    const dib = new Uint8Array(headerSize + bitsSize);
    dib.set(this.d.subarray(header, header + headerSize));
    dib.set(this.d.subarray(bits, bits + bitsSize), headerSize);
    return dibToBmp(dib, headerSize);
  }
}

type Handler = (player: MetafilePlayer, record: EmfRecord, objects: Map<number, GraphicsObject>) => void;

const figures =
  (short: boolean, closed: boolean): Handler =>
  (player, record) => {
    // A record can't hold more counts than it has words of 32 bits, so a wrong number doesn't keep
    // the loop running for billions of rounds.
    const count = Math.min(record.u32(24), Math.floor(record.n / 4));
    const all: number[][] = [];
    // The numbers of points stand in a list from 32 on, and the points of all figures follow it.
    // Two figures of 3 and 4 short points start at 32 + 8 = 40 and 40 + 12 = 52.
    let at = 32 + 4 * count;
    for (let i = 0; i < count; i++) {
      const points = record.points(at, record.u32(32 + 4 * i), short);
      at += points.length * (short ? 2 : 4);
      all.push(points);
    }
    player.polygons(all, closed);
  };

const listed =
  (short: boolean, draw: (player: MetafilePlayer, points: number[]) => void): Handler =>
  (player, record) =>
    draw(player, record.points(28, record.u32(24), short));

const arcs =
  (kind: 'arc' | 'chord' | 'pie'): Handler =>
  (player, record) =>
    player.arc(kind, record.box(8), record.pair(24), record.pair(32));

/**
 * Multiplies both extents by a fraction, x from 8 and 12, y from 16 and 20: 100 with 3 over 2
 * becomes 150. A divisor of 0 counts as 1, which keeps infinity out of the state.
 */
const scaled = (extent: [number, number], record: EmfRecord): [number, number] => [
  (extent[0] * record.i32(8)) / (record.i32(12) || 1),
  (extent[1] * record.i32(16)) / (record.i32(20) || 1),
];

const bitmapBrush =
  (inTextColors: boolean): Handler =>
  (_player, record, objects) => {
    const bmp = record.bitmap(16, 24) ?? undefined;
    objects.set(record.u32(8), { type: 'brush', style: 6, color: '#9a9a9a', bmp, inTextColors });
  };

const clipRegion: Handler = (player, record) => {
  const size = record.u32(8);
  const mode = record.u32(12);
  // Other modes join or take away regions: their box says too little to clip by.
  if (mode !== 1 && mode !== 5) return;
  // Mode 5 replaces the clip, so the old one goes first; clipBox would otherwise clip within it.
  // Without a box in the record, nothing is clipped from here on.
  if (mode === 5) player.dc.clip = null;
  if (size >= 32) player.clipBox(record.box(32), true);
};

const blit: Handler = (player, record) => {
  const [x, y] = record.pair(24);
  const [width, height] = record.pair(32);
  // A header size of 0 means that the record brings no bitmap. One that has a size but can't be
  // read draws nothing, rather than falling through to the brush.
  if (record.u32(88)) {
    const bmp = record.bitmap(84, 92);
    // Only a blend record has its settings at 40, where the others have their operation; the last
    // of these bytes is 1 when the pixels bring their own opacity.
    const isBlended = record.u32(0) === BLEND && record.u8(43) === 1;
    if (bmp) player.image(x, y, width, height, isBlended ? blendedBmp(bmp) : bmp);
    return;
  }
  const operation = record.u32(40);
  if (operation === KEEP) return;
  const color = operation === BLACKNESS ? '#000000' : operation === WHITENESS ? '#ffffff' : undefined;
  player.fillBox([x, y, x + width, y + height], color);
};

const stretched =
  (sizeAt: number): Handler =>
  (player, record) => {
    // Record 80 draws the bitmap unscaled and has its size at 40; record 81 stretches it and gives
    // the size of the target at 72.
    const bmp = record.bitmap(48, 56);
    if (bmp) player.image(...record.pair(24), ...record.pair(sizeAt), bmp);
  };

const text =
  (wide: boolean): Handler =>
  (player, record) => {
    const length = record.u32(44);
    const start = record.u32(48);
    const options = record.u32(52);
    const rect = record.box(56);
    const bytes = record.d.subarray(start, start + length * (wide ? 2 : 1));
    // With 0x2000 each distance is a pair of x and y, 8 bytes long; only the x is read.
    const step = options & 0x2000 ? 8 : 4;
    const dx = record.u32(72);
    // The check also bounds length before an array of that size is made.
    const advances =
      dx && record.ok(dx, length * step) ? Array.from({ length }, (_, i) => record.i32(dx + i * step)) : undefined;
    const { font } = player.dc;
    let letters: Letters;
    if (options & GLYPHS) {
      const glyphs = Array.from({ length: bytes.length >> 1 }, (_, i) => record.u16(start + 2 * i));
      letters = { text: lettersOfGlyphs(glyphs, font), advances };
    } else letters = wide ? { text: utf16StringAt(bytes), advances } : lettersOf(upToZero(bytes), font, advances);
    player.text({
      x: record.i32(36),
      y: record.i32(40),
      options,
      rect: rect[2] > rect[0] ? rect : undefined,
      ...letters,
    });
  };

const font: Handler = (_player, record, objects) => {
  objects.set(record.u32(8), {
    type: 'font',
    height: record.i32(12),
    escapement: record.i32(20),
    weight: record.i32(28),
    italic: record.u8(32) !== 0,
    underline: record.u8(33) !== 0,
    strikeOut: record.u8(34) !== 0,
    charset: record.u8(35),
    face: utf16StringAt(record.d.subarray(40, 104)) || 'Arial',
  });
};

const transform: Handler = (player, record) => {
  // Mode 2 applies the given matrix before the world's, mode 3 after it. With a world that doubles
  // and a given one that moves by 5, x = 1 becomes (1 + 5) * 2 = 12 in mode 2 and 1 * 2 + 5 = 7 in
  // mode 3.
  const given = record.matrix(8);
  const mode = record.u32(32);
  if (mode === 1) player.dc.world = IDENTITY;
  else if (mode === 2) player.dc.world = compose(given, player.dc.world);
  else if (mode === 3) player.dc.world = compose(player.dc.world, given);
  else if (mode === 4) player.dc.world = given;
};

/** Changes the state by what the record says. */
const set =
  (change: (record: EmfRecord, dc: MetafileDC) => Partial<MetafileDC>): Handler =>
  ({ dc }, record) => {
    Object.assign(dc, change(record, dc));
  };

/** Records by their number in the published format; all others are passed over. */
const HANDLERS: Record<number, Handler> = {
  2: listed(false, (player, points) => player.curves(points)),
  3: listed(false, (player, points) => player.polygons([points])),
  4: listed(false, (player, points) => player.polyline(points)),
  5: listed(false, (player, points) => player.curvesTo(points)),
  6: listed(false, (player, points) => player.linesTo(points)),
  7: figures(false, false),
  8: figures(false, true),
  85: listed(true, (player, points) => player.curves(points)),
  86: listed(true, (player, points) => player.polygons([points])),
  87: listed(true, (player, points) => player.polyline(points)),
  88: listed(true, (player, points) => player.curvesTo(points)),
  89: listed(true, (player, points) => player.linesTo(points)),
  90: figures(true, false),
  91: figures(true, true),

  9: set(record => ({ wExt: record.pair(8) })),
  10: set(record => ({ wOrg: record.pair(8) })),
  11: set(record => ({ vExt: record.pair(8) })),
  12: set(record => ({ vOrg: record.pair(8) })),
  17: set(record => ({ mapMode: record.u32(8) })),
  18: set(record => ({ bkMode: record.u32(8) })),
  19: set(record => ({ fill: record.u32(8) })),
  20: set(record => ({ mix: record.u32(8) })),
  22: set(record => ({ align: record.u32(8) })),
  24: set(record => ({ text: record.color(8) })),
  25: set(record => ({ bk: record.color(8) })),
  31: set((record, dc) => ({ vExt: scaled(dc.vExt, record) })),
  32: set((record, dc) => ({ wExt: scaled(dc.wExt, record) })),
  33: player => player.save(),
  34: (player, record) => player.restore(record.i32(8)),
  35: set(record => ({ world: record.matrix(8) })),
  36: transform,
  57: set(record => ({ arcDir: record.u32(8) })),

  37: (player, record, objects) => {
    // The top bit marks stock objects, which no record creates: 0x80000007 is entry 7, the black
    // pen. Others come from the map, and for an unknown handle select gets undefined.
    const handle = record.u32(8);
    player.select(handle >= 0x80000000 ? STOCK_OBJECTS[handle - 0x80000000] : objects.get(handle));
  },
  38: (_player, record, objects) => {
    const [style, width, color] = [record.u32(12), record.i32(16), record.color(24)];
    objects.set(record.u32(8), { type: 'pen', style, width, color, cosmetic: false });
  },
  39: (_player, record, objects) => {
    const [style, color, hatch] = [record.u32(12), record.color(16), record.u32(20)];
    objects.set(record.u32(8), { type: 'brush', style, color, hatch });
  },
  40: (_player, record, objects) => void objects.delete(record.u32(8)),
  82: font,
  93: bitmapBrush(true),
  94: bitmapBrush(false),
  95: (_player, record, objects) => {
    const [style, width, color] = [record.u32(28), record.u32(32), record.color(40)];
    // Dashes are read only for the style that lists its own, and the limit keeps a wrong count
    // from making a huge array.
    const count = (style & 15) === OWN_DASHES ? Math.min(record.u32(48), MOST_DASHES) : 0;
    const dashes = Array.from({ length: count }, (_, i) => record.u32(52 + 4 * i));
    const pen = { type: 'pen', style, width, color, cosmetic: (style & 0x10000) === 0 } as const;
    objects.set(record.u32(8), dashes.some(dash => dash > 0) ? { ...pen, dashes } : pen);
  },

  27: (player, record) => player.moveTo(...record.pair(8)),
  54: (player, record) => player.lineTo(...record.pair(8)),
  42: (player, record) => player.ellipse(record.box(8)),
  43: (player, record) => player.rectangle(record.box(8)),
  44: (player, record) => player.rectangle(record.box(8), ...record.pair(24)),
  45: arcs('arc'),
  46: arcs('chord'),
  47: arcs('pie'),
  55: (player, record) => player.arcTo(record.box(8), record.pair(24), record.pair(32)),

  59: player => player.beginPath(),
  60: player => player.endPath(),
  61: player => player.closeFigure(),
  62: player => player.drawPath(true, false),
  63: player => player.drawPath(true, true),
  64: player => player.drawPath(false, true),
  68: player => player.abortPath(),

  30: (player, record) => player.clipBox(record.box(8)),
  67: (player, record) => player.clipPath(record.u32(8) === 5),
  75: clipRegion,

  76: blit,
  77: blit,
  [BLEND]: blit,
  80: stretched(40),
  81: stretched(72),
  83: text(false),
  84: text(true),
};

/** An enhanced metafile as SVG text; null when the bytes are none. */
export function emfToSvg(bytes: Uint8Array): string | null {
  const file = new EmfRecord(bytes);
  if (file.u32(0) !== 1 || file.u32(40) !== SIGNATURE) return null;

  const player = new MetafilePlayer();
  const [pixels, whole] = [file.i32(72), file.i32(80)];
  // Newer files say it in micrometres, too: of a small picture, whole millimetres are far off.
  const exact = file.u32(4) >= 108 ? file.i32(100) / 1000 : 0;
  // The micrometres count only within 1 mm of the whole number: 320 with 319600 gives 319.6, but
  // 320 with 500000, or with none, stays 320.
  const millimetres = exact > 0 && Math.abs(exact - whole) <= 1 ? exact : whole;
  if (pixels > 0 && millimetres > 0) player.pixPerMm = pixels / millimetres;
  player.perInch = player.pixPerMm * 25.4;
  let [left, top, right, bottom] = file.box(8);
  if (right <= left || bottom <= top) {
    [left, top, right, bottom] = file.box(24).map(value => (value * player.pixPerMm) / 100) as unknown as Box;
  }

  const objects = new Map<number, GraphicsObject>();
  let at = 0;
  for (let count = 0; count < MAX_RECORDS; count++) {
    const type = file.u32(at);
    const size = file.u32(at + 4);
    // Type 14 ends the file. A size below 8 can't even cover the record's type and size, and 0
    // would never move on. A record that runs past the end stops the loop too, and what was drawn
    // so far is still given back.
    if (type === 14 || size < 8 || !file.ok(at, size)) break;
    // The header is the first record to come by and is passed over, as type 1 has no handler. The
    // cut is a view, not a copy, and makes offsets count from the record's start.
    HANDLERS[type]?.(player, new EmfRecord(bytes.subarray(at, at + size)), objects);
    at += size;
  }
  // Both edges belong to the picture: 0 to 99 is 100 pixels wide.
  return player.document(left, top, Math.max(1, right - left + 1), Math.max(1, bottom - top + 1));
}
