/*
 * Builds one small version 11 drawing in memory from nested records and sub-streams. The helpers
 * lay out record bodies by hand, at byte offsets that have to agree with the code that reads them;
 * record heads, pointers and the compound file around them come last, when `sampleDrawing` passes
 * the whole tree to `drawingFile`. Things refer to each other by plain numbers, so a changed id or
 * list order needs the same change wherever it is referred to.
 */
import { RECORD } from '../record-types.ts';
import {
  body,
  type Chunk,
  cells,
  drawingFile,
  join,
  type Stream,
  shape,
  text,
  textBlock,
  wide,
  xform,
} from './drawing-file.ts';

/**
 * The text begins behind four bytes and ends with a 16-bit zero; `localNames` writes its texts
 * without those four bytes.
 */
const name = (id: number, value: string): Chunk => ({
  type: RECORD.NAME2,
  id,
  data: join([0, 0, 0, 0], wide(value), [0, 0]),
});

/** Names for the things of a list: pairs of a name's number and an id. */
const names = (...pairs: [nameId: number, target: number][]): Stream => ({
  type: RECORD.NAMEIDX,
  chunks: [
    {
      type: RECORD.NAMEIDX,
      data: join(
        body(4, [0, 'u32', pairs.length]),
        ...pairs.map(([nameId, target]) => body(13, [0, 'u32', nameId], [4, 'u32', nameId], [8, 'u32', target])),
      ),
    },
  ],
});

/**
 * A cell takes nine bytes, a unit code and a 64-bit float. The first five fill bytes 0 to 44, so
 * the one with the other unit starts at 45 and ends the 54 bytes.
 */
const pageSheet = (...inside: Chunk[]): Stream => ({
  type: RECORD.PAGE_SHEET,
  chunks: [
    {
      type: RECORD.PAGE_SHEET,
      inside: [
        { type: RECORD.PAGE_PROPS, data: body(54, ...cells(0, 65, 8.5, 11, 0.1, -0.1, 1), ...cells(45, 70, 2)) },
        ...inside,
      ],
    },
  ],
});

/**
 * Follows the newer layout in `readCharFormat`: count at 0, font number at 4, colour at 6, style
 * bits at 11 and size at 18. Font 4 is the id of the FONT_IX record below. The 27 bytes reach just
 * far enough for the flags read at 26.
 */
const run = (length: number, size: number): Uint8Array =>
  body(27, [0, 'u32', length], [4, 'u16', 4], [6, 'u8', 2], [11, 'u8', 1], [18, 'f64', size]);

/** What says that the begin (11) or the end (12) of a connector is glued to a shape. */
export const glue = (idx: number, target: number) => {
  // The first piece is one byte and two 32-bit numbers, so the second starts at 9. Its five bytes
  // end at 13, which leaves a zero as the last of 15. With the six bytes of the block's head that
  // makes the length 21.
  const content = body(15, [0, 'u8', 0x74], [1, 'u32', 0x6000004e], [5, 'u32', target]);
  content.set(body(5, [0, 'u8', 0x7a], [1, 'u32', 0x40000073]), 9);
  return join(body(6, [0, 'u32', 21], [4, 'u8', 2], [5, 'u8', idx]), content);
};

/**
 * The line runs from 0, 0 to 1, 0.5, the far corner of the width and height given to `xform`.
 * Further records follow the geometry.
 */
const box = (...further: Chunk[]): Chunk[] => [
  xform(2, 3, 1, 0.5),
  {
    type: RECORD.GEOM_LIST,
    inside: [
      { type: RECORD.GEOMETRY, id: 0, data: new Uint8Array([1]) },
      { type: RECORD.MOVE_TO, id: 1, data: body(18, ...cells(0, 65, 0, 0)) },
      { type: RECORD.LINE_TO, id: 2, data: body(18, ...cells(0, 65, 1, 0.5)) },
      { type: RECORD.POLYLINE_TO, id: 3, data: body(29, ...cells(0, 65, 1, 1)) },
    ],
  },
  ...further,
];

/** A field that shows a text of the sheet. */
const fieldList = (index: number): Chunk => ({
  type: RECORD.FIELD_LIST,
  inside: [{ type: RECORD.TEXT_FIELD, id: 0, data: body(54, [7, 'u8', 231], [8, 'i32', index]) }],
});

/**
 * Ids count from 0 in the order of the values, and `fieldList` refers to a text by that number.
 */
const localNames = (...values: string[]): Chunk => ({
  type: RECORD.NAME_LIST,
  inside: values.map((value, id) => ({ type: RECORD.NAME, id, data: join(wide(value), [0, 0]) })),
});

/**
 * The value is 2 with unit 70, millimetres. Text numbers follow the rule in `str`: -1 gives an
 * empty text, while -3 points to a block of the record itself, here the one with idx 2 behind the
 * 36 fixed bytes.
 */
const property: Chunk = {
  type: RECORD.CUST_LIST,
  inside: [
    {
      type: RECORD.CUST_PROP,
      id: 4,
      data: join(
        body(
          36,
          [0, 'u8', 70],
          [1, 'f64', 2],
          [9, 'i32', -1],
          [13, 'i32', -3],
          [17, 'i32', -1],
          [21, 'i32', -1],
          [25, 'u8', 2],
        ),
        textBlock(2, 'Cost & size'),
      ),
    },
  ],
};

/**
 * A binary drawing with a style, a master with a field in its text, and two pages: one with a group, an instance of
 * the master that has a field of its own, and a connector glued to both; one for the background.
 */
export function sampleDrawing(others: Record<string, Uint8Array> = {}): Uint8Array {
  // How the numbers connect: name 1 goes to page 1 and name 2 to shape 8; the first page names 2
  // as its background. Shape 8 stands in group 7 and takes shape 5 of master 0. Its field shows
  // "First", the same text as the page's name. Run lengths may count past the text: "one\ntwo" has
  // 7 characters, but its paragraph takes 8 and its character runs 3 and 9.
  return drawingFile(
    [
      {
        type: RECORD.NAME_LIST2,
        chunks: [{ type: RECORD.NAME_LIST2, inside: [name(1, 'First'), name(2, 'Box <1>')] }],
      },
      {
        type: RECORD.FONT_IX,
        chunks: [
          { type: RECORD.FONT_IX, id: 4, data: join(new Uint8Array(6), [65, 114, 105, 97, 108, 32, 67, 69, 0]) },
        ],
      },
      { type: RECORD.COLORS, data: join([0, 0, 3, 0], [0, 0, 0, 0, 255, 255, 255, 0, 0x12, 0x34, 0xab, 0]) },
      {
        type: RECORD.STYLES,
        kids: [
          {
            type: RECORD.STYLE_SHEET,
            chunks: [
              {
                type: RECORD.STYLE_SHEET,
                id: 3,
                data: body(54, [34, 'u32', 3], [42, 'u32', 0], [50, 'u32', 0xffffffff]),
                inside: [{ type: RECORD.LINE, data: body(29, ...cells(0, 50, 0.01), [9, 'u8', 2], [14, 'u8', 1]) }],
              },
            ],
          },
        ],
      },
      {
        type: RECORD.STENCILS,
        kids: [
          {
            type: RECORD.STENCIL_PAGE,
            kids: [
              pageSheet(),
              shape(5, [
                ...box(text('No. \ufffc!')),
                { type: RECORD.CHAR_LIST, inside: [{ type: RECORD.CHAR_IX, id: 0, data: run(7, 0.1) }] },
                localNames('0'),
                fieldList(0),
              ]),
            ],
          },
        ],
      },
      {
        type: RECORD.PAGES,
        kids: [
          names([1, 1]),
          {
            type: RECORD.PAGE,
            packed: true,
            data: body(12, [8, 'u32', 2]),
            kids: [
              pageSheet({
                type: RECORD.NAMEIDX,
                data: join(body(4, [0, 'u32', 1]), body(13, [0, 'u32', 2], [4, 'u32', 2], [8, 'u32', 8])),
              }),
              shape(7, [xform(4, 4, 2, 2)], { type: RECORD.GROUP }),
              shape(8, [...box(), localNames('First'), fieldList(0), property], {
                parent: 7,
                master: 0,
                masterShape: 5,
              }),
              shape(9, [
                { type: RECORD.XFORM_1D, data: body(36, ...cells(0, 65, 1, 1, 2, 2)) },
                { type: RECORD.MISC, data: join(new Uint8Array(45), glue(11, 8), glue(12, 7)) },
                text('one\ntwo'),
                {
                  type: RECORD.CHAR_LIST,
                  inside: [3, 9].map((length, id) => ({ type: RECORD.CHAR_IX, id, data: run(length, 0.2) })),
                },
                { type: RECORD.PARA_LIST, inside: [{ type: RECORD.PARA_IX, id: 0, data: body(60, [0, 'u32', 8]) }] },
              ]),
            ],
          },
          { type: RECORD.PAGE, background: true, data: body(12, [8, 'u32', 0xffffffff]), kids: [pageSheet()] },
        ],
      },
    ],
    others,
  );
}
