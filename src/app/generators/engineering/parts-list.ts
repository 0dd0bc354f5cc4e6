import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import { layoutText } from '../../core/text/layout.ts';
import type { Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { formGround, onForm } from '../own-look.ts';
import { typedRows } from '../typed-rows.ts';
import { drawn, INK, stroke } from './strokes.ts';

/** Where its columns begin and end, in fractions of its width. */
export const PARTS_COLUMNS = [
  { head: 'ITEM', from: 0, to: 0.1 },
  { head: 'QTY', from: 0.1, to: 0.2 },
  { head: 'PART NUMBER', from: 0.2, to: 0.5 },
  { head: 'DESCRIPTION', from: 0.5, to: 1 },
];

/** The rows above the heads in which parts begin, the first part first; the last line of the text stands on the heads. */
function partRows({ text, style }: Shape, width: number): number[] {
  if (!text) return [];
  const { marginL = 4, marginR = 4 } = style?.block ?? {};
  const { lines } = layoutText(
    text,
    { size: 7, ...style?.char },
    style?.para ?? {},
    72 * width - marginL - marginR,
    0,
    'top',
  );
  return text.paras.flatMap(({ runs }, para) =>
    runs.some(({ t, f }) => t.trim() || f) ? [lines.length - lines.findIndex(line => line.para === para)] : [],
  );
}

/** A parts list that grows upwards from its heads. */
GENERATORS.partsList = (shape, w, h) => {
  const { scale, rowH, count } = typedRows(shape, h);
  const above = (row: number) => h - row * rowH;
  const rules = [
    ...Array.from({ length: count - 1 }, (_, i) => stroke([0, above(i + 1)], [w, above(i + 1)])),
    ...PARTS_COLUMNS.slice(1).map(({ from }) => stroke([from * w, 0], [from * w, h])),
  ];
  const heads = PARTS_COLUMNS.map(({ head, from, to }): TextItem => {
    const place = { x: from * w, y: above(1), w: (to - from) * w, h: rowH };
    return { ...place, text: head, size: 6 * scale, bold: true, color: INK, oneLine: true };
  });
  const room = w * (1 - PARTS_COLUMNS[1]!.from);
  const numbers = partRows(shape, room).map((row, i): TextItem => {
    const place = { x: 0, y: above(row + 1), w: 0.1 * w, h: rowH };
    return { ...place, text: String(i + 1), size: 7 * scale, color: INK };
  });
  const paths = [formGround(shape, PATH_KIT.P(PATH_KIT.rect(0, 0, w, h), 'white')), drawn(...rules)];
  // Beside the numbers.
  return drawing(
    paths,
    textRect(PARTS_COLUMNS[1]!.from * w, 0, w, h - rowH),
    undefined,
    onForm(shape, [...heads, ...numbers]),
  );
};
