/*
 * Turns records whose values stand at fixed offsets into named cells of a sheet. The record type
 * picks a reader from a table, the reader takes its values straight from the body, and the
 * resulting cells are appended to the sheet. Files up to version 5 use shorter layouts with
 * palette colours alone, so several readers branch on the flags of the shared document tables.
 * Connector glue takes another path: it is written to the sheet itself and not returned as a cell.
 */
import { ByteReader } from '../../../lib/byte-reader.ts';
import { decodeAnsi, decodeUtf16 } from '../../../lib/byte-text.ts';
import { rgbHex } from '../../../lib/color.ts';
import { readBlocks } from './blocks.ts';
import type { VsdCell, VsdSheet } from './model.ts';
import { RECORD } from './record-types.ts';
import type { VisioRecord } from './records.ts';
import { cellOf, cellsOf, flag, type SheetSource, transparency } from './sheet-source.ts';

/**
 * The sheet is passed along for the reader that notes glued ends; the others just return cells.
 */
type CellReader = (source: SheetSource, reader: ByteReader, out: VsdSheet) => VsdCell[];

/**
 * The place of a name is the offset of its byte in the record: LockWidth is byte 0, LockFormat
 * byte 12. Inserting or moving a name would shift the meaning of those behind it.
 */
const PROTECTION_CELLS = [
  'LockWidth',
  'LockHeight',
  'LockMoveX',
  'LockMoveY',
  'LockAspect',
  'LockDelete',
  'LockBegin',
  'LockEnd',
  'LockRotate',
  'LockCrop',
  'LockVtxEdit',
  'LockTextEdit',
  'LockFormat',
  'LockGroup',
  'LockCalcWH',
  'LockSelect',
];

/** Values with units, one after the other from an offset on. */
function measures(reader: ByteReader, offset: number, names: string): VsdCell[] {
  // Each value takes 9 bytes, the first of which is handed on as its unit. In a list read from 0,
  // the fourth name therefore begins at 27.
  return names.split(' ').flatMap((name, i) => cellOf(name, reader.cell(offset + 9 * i), reader.u8(offset + 9 * i)));
}

/**
 * Newer records have four colour bytes behind the palette index, so later fields move by 4: the
 * pattern from 10 to 14, the rounding from 11 to 15.
 */
const line: CellReader = ({ tables }, reader) => {
  if (tables.old) {
    return [
      ...measures(reader, 0, 'LineWeight'),
      ...cellsOf({ LineColor: tables.pal(reader.u8(9)), LinePattern: reader.u8(10) }),
      ...measures(reader, 11, 'Rounding'),
      ...cellsOf({
        EndArrowSize: reader.u8(20),
        BeginArrow: reader.u8(21),
        EndArrow: reader.u8(22),
        LineCap: reader.u8(23),
      }),
    ];
  }
  const { color, alpha } = tables.rgba(reader, 9, 10);
  // Bytes 24 to 27 count only together: a body of 27 bytes gives none of these four cells a value.
  // The size at 28 is tested by itself, as a record may end before it.
  const ends = reader.ok(24, 4);
  return [
    ...measures(reader, 0, 'LineWeight'),
    ...cellsOf({ LineColor: color, LineColorTrans: transparency(alpha), LinePattern: reader.u8(14) }),
    ...measures(reader, 15, 'Rounding'),
    ...cellsOf({
      EndArrowSize: ends ? reader.u8(24) : undefined,
      BeginArrow: ends ? reader.u8(25) : undefined,
      EndArrow: ends ? reader.u8(26) : undefined,
      LineCap: ends ? reader.u8(27) : undefined,
      BeginArrowSize: reader.ok(28, 1) ? reader.u8(28) : undefined,
    }),
  ];
};

/**
 * The shadow offsets start out as those of the context, and only a version 11 record can replace
 * them.
 */
const fill: CellReader = ({ tables, ctx }, reader) => {
  let [shadowX, shadowY] = [ctx.shadowX, ctx.shadowY];
  if (tables.old) {
    const colors = [0, 1, 3, 4].map(at => tables.pal(reader.u8(at)));
    return cellsOf({
      FillForegnd: colors[0],
      FillBkgnd: colors[1],
      FillPattern: reader.u8(2),
      ShdwForegnd: colors[2],
      ShdwBkgnd: colors[3],
      ShdwForegndTrans: transparency(0),
      ShdwPattern: reader.u8(5),
      ShapeShdwOffsetX: shadowX,
      ShapeShdwOffsetY: shadowY,
    });
  }
  // A colour takes 5 bytes here, a palette index and four colour bytes: the front at 0, the back
  // at 5, then the pattern at 10 and the shadow colours at 11 and 16.
  const front = tables.rgba(reader, 0, 1);
  const back = tables.rgba(reader, 5, 6);
  const shadow = tables.rgba(reader, 11, 12);
  // 18 bytes are two values of 9 bytes, at 23 and 32.
  const own = tables.wide && reader.ok(23, 18);
  if (own) {
    const [x, y] = [reader.cell(23), reader.cell(32)];
    // Shadows of the first type are the page's.
    const isOwn = reader.u8(22) !== 0 || x !== 0 || y !== 0;
    // Both offsets are replaced together or not at all. Type 0 with offsets 0 and 0 keeps those of
    // the context; type 0 with 0.5 and 0 takes both from the record.
    if (Number.isFinite(x) && Number.isFinite(y) && isOwn) [shadowX, shadowY] = [x, y];
  }
  return cellsOf({
    FillForegnd: front.color,
    FillBkgnd: back.color,
    FillForegndTrans: transparency(front.alpha),
    FillBkgndTrans: transparency(back.alpha),
    FillPattern: reader.u8(10),
    ShdwForegnd: shadow.color,
    ShdwBkgnd: tables.rgba(reader, 16, 17).color,
    ShdwForegndTrans: transparency(shadow.alpha),
    ShdwPattern: reader.u8(21),
    ShapeShdwType: own ? reader.u8(22) : undefined,
    ShapeShdwOffsetX: shadowX,
    ShapeShdwOffsetY: shadowY,
  });
};

const textBlock: CellReader = ({ tables }, reader) => {
  const index = reader.u8(37);
  let color = '0';
  let trans: number | undefined;
  // 0 and 255 leave the background at '0' without a transparency. Other indexes count from 1, so 1
  // names palette entry 0. Old files have no colour bytes; the zeros put in their place lead to
  // the palette.
  if (index !== 0 && index !== 255) {
    const [r, g, b, a] = tables.old ? [0, 0, 0, 0] : [38, 39, 40, 41].map(at => reader.u8(at));
    trans = transparency(a!);
    color = r || g || b || a ? rgbHex(r!, g!, b!) : tables.pal(index - 1);
  }
  // Four margins of 9 bytes fill 0 to 35, which is why the alignment stands at 36.
  return [
    ...measures(reader, 0, 'LeftMargin RightMargin TopMargin BottomMargin'),
    ...cellsOf({ VerticalAlign: reader.u8(36), TextBkgnd: color, TextBkgndTrans: trans }),
    ...(tables.old ? [] : measures(reader, 42, 'DefaultTabStop')),
    ...cellsOf({ TextDirection: !tables.old && reader.ok(63, 1) ? flag(reader.u8(63)) : undefined }),
  ];
};

/** Also finds the shapes that the ends of a connector are glued to; plain lines have no such glue. */
const misc: CellReader = ({ tables }, reader, out) => {
  const blocks = tables.old ? [] : readBlocks(reader, tables.wide ? 45 : 23);
  for (const { type, idx, body } of blocks) {
    const glue = new ByteReader(body);
    // The body must match fixed bytes at 0, 1, 9 and 10 before the four bytes at 5 are taken as
    // the shape id.
    const glued = glue.u8(0) === 0x74 && glue.u32(1) === 0x6000004e && glue.u8(9) === 0x7a;
    if (type !== 2 || glue.n < 15 || !glued || glue.u32(10) !== 0x40000073) continue;
    // Index 11 is the begin and 12 the end. Blocks with other indexes fill the begin first, and
    // after that the end.
    const end = idx === 11 ? 'begin' : idx === 12 ? 'end' : out.begin === undefined ? 'begin' : 'end';
    out[end] = glue.u32(5);
  }
  const isGlued = out.begin !== undefined || out.end !== undefined;
  return cellsOf({ HideText: flag(reader.u8(0) & 0x20), ObjType: isGlued ? 2 : undefined });
};

const layerMember: CellReader = ({ tables }, reader) => {
  // The length counts characters, not bytes: 3 characters take bytes 14 to 19 in UTF-16, but 14 to
  // 16 in an ANSI text.
  const length = reader.u8(13);
  const text = tables.wide
    ? decodeUtf16(reader.d.subarray(14, 14 + 2 * length))
    : decodeAnsi(reader.d.subarray(14, 14 + length));
  return cellsOf({ LayerMember: text.replace(/\0+$/, '') || undefined });
};

/**
 * Seven values of 9 bytes end at 63, where the flips of XFORM follow if the record is long enough.
 * Protection bytes above 1 are not taken as values. A drawing scale that is 0 or not finite
 * becomes 1, and its unit stands one byte before the number.
 */
const READERS = new Map<number, CellReader>([
  [
    RECORD.XFORM,
    (_source, reader) => [
      ...measures(reader, 0, 'PinX PinY Width Height LocPinX LocPinY Angle'),
      ...(reader.ok(63, 2) ? cellsOf({ FlipX: flag(reader.u8(63)), FlipY: flag(reader.u8(64)) }) : []),
    ],
  ],
  [RECORD.XFORM_1D, (_source, reader) => measures(reader, 0, 'BeginX BeginY EndX EndY')],
  [
    RECORD.TXT_XFORM,
    (_source, reader) => measures(reader, 0, 'TxtPinX TxtPinY TxtWidth TxtHeight TxtLocPinX TxtLocPinY TxtAngle'),
  ],
  [RECORD.LINE, line],
  [RECORD.FILL, fill],
  [RECORD.TEXT_BLOCK, textBlock],
  [RECORD.MISC, misc],
  [
    RECORD.PROTECTION,
    (_source, reader) =>
      PROTECTION_CELLS.flatMap((name, i) =>
        cellOf(name, reader.ok(i, 1) && reader.u8(i) < 2 ? reader.u8(i) : undefined),
      ),
  ],
  [RECORD.LAYER_MEMBER, layerMember],
  [RECORD.FOREIGN_TYPE, (_source, reader) => measures(reader, 0, 'ImgOffsetX ImgOffsetY ImgWidth ImgHeight')],
  [
    RECORD.PAGE_PROPS,
    (_source, reader) => [
      ...measures(reader, 0, 'PageWidth PageHeight ShdwOffsetX ShdwOffsetY PageScale'),
      ...cellOf('DrawingScale', Number.isFinite(reader.f64(46)) ? reader.f64(46) || 1 : 1, reader.u8(45)),
    ],
  ],
]);

/** Adds the cells of a record with a fixed layout; false when it has none. */
export function readFixedRecord(source: SheetSource, record: VisioRecord, out: VsdSheet): boolean {
  const read = READERS.get(record.type);
  if (!read) return false;
  // Cells are appended without a look at those already there, so a second record of the same type
  // adds its cells behind the first ones.
  out.cells.push(...read(source, new ByteReader(record.data), out));
  return true;
}
