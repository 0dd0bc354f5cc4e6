import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { ResolvedGeom, Segments, TextItem } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, line, P } = PATH_KIT;

const across = (y: number, w: number): Segments => line({ x: 0, y }, { x: w, y });
const down = (x: number, from: number, to: number): Segments => line({ x, y: from }, { x, y: to });

GENERATORS.formGrid = (_shape, w, h, { kind = 'revision' }) =>
  kind === 'revision' ? revisionTable(w, h) : titleBlock(w, h);

const form = (w: number, h: number, rules: Segments, items: TextItem[], top: number, bottom: number): ResolvedGeom => {
  const paths = [P(rect(0, 0, w, h), 'white'), P(rules, 'line', false)];
  return drawing(paths, textRect(0, top, w, bottom), undefined, items);
};

const COLUMNS = [
  { head: 'Rev', from: 0, to: 0.12 },
  { head: 'Description', from: 0.12, to: 0.62 },
  { head: 'Date', from: 0.62, to: 0.82 },
  { head: 'By', from: 0.82, to: 1 },
];

function revisionTable(w: number, h: number): ResolvedGeom {
  const rowH = h / 6;
  const rules = [
    ...[1, 2, 3, 4, 5].flatMap(k => across(k * rowH, w)),
    ...COLUMNS.slice(1).flatMap(({ from }) => down(from * w, 0, h)),
  ];
  const heads = COLUMNS.map(
    ({ head, from, to }): TextItem => ({
      x: from * w,
      y: 0,
      w: (to - from) * w,
      h: rowH,
      text: head,
      size: 7,
      bold: true,
      color: '@dk1',
      align: 'center',
    }),
  );
  return form(w, h, rules, heads, rowH, h);
}

const CAPTIONS: [text: string, x: number, y: number][] = [
  ['COMPANY', 0, 0],
  ['PROJECT', 0, 0.32],
  ['DRAWING TITLE', 0, 0.56],
  ['DRAWING NO.', 0.5, 0.56],
  ['SCALE', 0, 0.78],
  ['DATE', 0.25, 0.78],
  ['DRAWN BY', 0.5, 0.78],
  ['SHEET', 0.75, 0.78],
];

function titleBlock(w: number, h: number): ResolvedGeom {
  const rules = [
    ...[0.32, 0.56, 0.78].flatMap(y => across(y * h, w)),
    ...down(0.5 * w, 0.56 * h, h),
    ...down(0.75 * w, 0.78 * h, h),
    ...down(0.25 * w, 0.78 * h, h),
  ];
  const captions = CAPTIONS.map(
    ([text, x, y]): TextItem => ({
      x: x * w + 0.04,
      y: y * h + 0.02,
      w: 0.5 * w,
      h: 0.14,
      text,
      size: 5,
      color: 'dim',
      align: 'left',
      vAlign: 'top',
    }),
  );
  return form(w, h, rules, captions, 0.05 * h, 0.32 * h);
}
