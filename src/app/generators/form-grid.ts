/*
 * Draws two printed forms, a revision table and a title block, behind one generator that chooses
 * between them by `kind`. Each layout works out its rules, its lettering and the place of its
 * typed text from the box, and hands them to `form`, which puts the ground beneath the rules.
 */
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { ResolvedGeom, Segments, Shape, TextItem, TextRect } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';
import { formField } from './form-field.ts';
import { formGround, onForm } from './own-look.ts';
import { typedRows } from './typed-rows.ts';

const { rect, line, P } = PATH_KIT;

const across = (y: number, w: number): Segments => line({ x: 0, y }, { x: w, y });
const down = (x: number, from: number, to: number): Segments => line({ x, y: from }, { x, y: to });

// A `row` that is missing, zero or not a number becomes undefined, so that `typedRows` gets no
// height. Every other kind than 'revision' draws the title block.
GENERATORS.formGrid = (shape, w, h, { kind = 'revision', row }) =>
  kind === 'revision' ? revisionTable(shape, w, h, Number(row) || undefined) : titleBlock(shape, w, h);

const form = (shape: Shape, w: number, h: number, rules: Segments, items: TextItem[], text: TextRect): ResolvedGeom =>
  drawing(
    [formGround(shape, P(rect(0, 0, w, h), 'white')), P(rules, 'line', false)],
    text,
    undefined,
    onForm(shape, items),
  );

/** Where the columns of a revision table begin and end, in fractions of its width. */
export const REVISION_COLUMNS = [
  { head: 'Rev', from: 0, to: 0.12 },
  { head: 'Description', from: 0.12, to: 0.62 },
  { head: 'Date', from: 0.62, to: 0.82 },
  { head: 'By', from: 0.82, to: 1 },
];

function revisionTable(shape: Shape, w: number, h: number, row?: number): ResolvedGeom {
  const { scale, rowH, count } = typedRows(shape, h, row);
  // Only the inner edges are ruled, as the ground brings the outline: 6 rows need 5 lines across.
  const rules = [
    ...Array.from({ length: count - 1 }, (_, i) => across((i + 1) * rowH, w)).flat(),
    ...REVISION_COLUMNS.slice(1).flatMap(({ from }) => down(from * w, 0, h)),
  ];
  const heads = REVISION_COLUMNS.map(
    ({ head, from, to }): TextItem => ({
      x: from * w,
      y: 0,
      w: (to - from) * w,
      h: rowH,
      text: head,
      size: 7 * scale,
      bold: true,
      color: '@dk1',
      align: 'center',
      oneLine: true,
    }),
  );
  return form(shape, w, h, rules, heads, textRect(0, rowH, w, h));
}

/** Their places and sizes. */
const FIELDS = [
  ['COMPANY', 0, 0, 1, 0.32],
  ['PROJECT', 0, 0.32, 1, 0.24],
  ['DRAWING TITLE', 0, 0.56, 0.5, 0.22],
  ['DRAWING NO.', 0.5, 0.56, 0.5, 0.22],
  ['SCALE', 0, 0.78, 0.25, 0.22],
  ['DATE', 0.25, 0.78, 0.25, 0.22],
  ['DRAWN BY', 0.5, 0.78, 0.25, 0.22],
  ['SHEET', 0.75, 0.78, 0.25, 0.22],
] as const;

function titleBlock(shape: Shape, w: number, h: number): ResolvedGeom {
  const rules = [
    ...[0.32, 0.56, 0.78].flatMap(y => across(y * h, w)),
    ...down(0.5 * w, 0.56 * h, h),
    ...down(0.75 * w, 0.78 * h, h),
    ...down(0.25 * w, 0.78 * h, h),
  ];
  // `formField` compares these captions with labels in upper case, so a caption in small letters
  // would find no data.
  const items = FIELDS.flatMap(([caption, x, y, fieldW, fieldH]) =>
    formField(shape, caption, x * w, y * h, fieldW * w, fieldH * h),
  );
  // Typed text falls in the cell of the drawing title, which runs from 0.56 to 0.78 of the height;
  // starting at 0.61 leaves its caption free.
  return form(shape, w, h, rules, items, textRect(0, 0.61 * h, 0.5 * w, 0.78 * h));
}
