/*
 * Draws a sheet from the outside in: its edge, the border with zone marks in the margin, and a
 * title block that hangs in the bottom right corner of the border. Places within the block are
 * fractions that `at` converts, so the dividing lines, the captions and the size letter move
 * together when the sheet changes size.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Segments, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { formField } from '../form-field.ts';
import { formGround, onForm } from '../own-look.ts';
import { drawn, INK, stroke } from './strokes.ts';

const { rect, P } = PATH_KIT;

/** A drawing sheet: its edge, a border with numbered zones, and a title block in the corner. */
GENERATORS.titleBlockSheet = (shape, w, h, { size = 'B' }) => {
  // On a sheet of 11 by 8.5 the cap applies, as 0.04 * 8.5 is 0.34; the block then measures 4 by
  // 1.4, also at its caps.
  const margin = Math.min(0.3, 0.04 * Math.min(w, h));
  const [right, bottom] = [w - margin, h - margin];
  const blockW = Math.min(4, 0.45 * w);
  const blockH = Math.min(1.4, 0.22 * h);
  // Counts back from the corner of the border: at(1, 1) is that corner and at(0, 0) the top left
  // of the block.
  const at = (x: number, y: number) => [right - (1 - x) * blockW, bottom - (1 - y) * blockH] as const;
  const fields = [
    stroke(at(0, 0.4), at(1, 0.4)),
    stroke(at(0, 0.7), at(1, 0.7)),
    stroke(at(0.5, 0.4), at(0.5, 1)),
    stroke(at(0.75, 0.7), at(0.75, 1)),
  ];
  // Just the exact size `A` has 4 zones across; others, `A4` included, have 8.
  const { ticks, names } = zones(w, h, margin, size === 'A' ? 4 : 8);
  const [left, top] = at(0, 0);
  const paths = [
    P(rect(0, 0, w, h), 'none', false),
    P(rect(margin, margin, w - 2 * margin, h - 2 * margin), 'none', false),
    formGround(shape, P(rect(left, top, blockW, blockH), 'white')),
    drawn(...fields, ...ticks),
  ];
  const captions = FIELDS.flatMap(([caption, x, y, fieldW, fieldH]) =>
    formField(shape, caption, ...at(x, y), fieldW * blockW, fieldH * blockH),
  );
  // The same corner as that of SIZE in FIELDS, so the value stands in that field.
  const [sizeX, sizeY] = at(0.5, 0.7);
  const sizeItem: TextItem = {
    ...{ x: sizeX, y: sizeY, w: 0.25 * blockW, h: 0.3 * blockH },
    ...{ text: String(size), size: 12, bold: true, color: INK },
  };
  const title = textRect(left + 0.1, top, right - 0.1, top + 0.4 * blockH);
  // The empty list matters: leaving it out would give the sheet the four side points.
  return drawing(paths, title, [], [...names, ...onForm(shape, [...captions, sizeItem])]);
};

/** Their places and sizes in the title block. */
const FIELDS = [
  ['TITLE', 0, 0, 1, 0.4],
  ['DRAWN BY', 0, 0.4, 0.5, 0.3],
  ['DRAWING NO.', 0.5, 0.4, 0.5, 0.3],
  ['SCALE', 0, 0.7, 0.5, 0.3],
  ['SIZE', 0.5, 0.7, 0.25, 0.3],
  ['SHEET', 0.75, 0.7, 0.25, 0.3],
] as const;

/** Marks in the margin: numbers from right to left and letters from the top. */
function zones(w: number, h: number, margin: number, across: number): { ticks: Segments[]; names: TextItem[] } {
  // Eight across makes four rows, which take the letters A to D.
  const down = across / 2;
  const [zoneW, zoneH] = [(w - 2 * margin) / across, (h - 2 * margin) / down];
  const name = (text: string, x: number, y: number, nameW: number, nameH: number): TextItem => ({
    ...{ x, y, w: nameW, h: nameH },
    ...{ text, size: 7, color: INK },
  });
  const columns = Array.from({ length: across }, (_, i) => margin + i * zoneW);
  const rows = Array.from({ length: down }, (_, i) => margin + i * zoneH);
  // The first column and row begin at the border itself, so they get a name but no tick.
  return {
    ticks: [
      ...columns.slice(1).flatMap(x => [stroke([x, 0], [x, margin]), stroke([x, h - margin], [x, h])]),
      ...rows.slice(1).flatMap(y => [stroke([0, y], [margin, y]), stroke([w - margin, y], [w, y])]),
    ],
    names: [
      ...columns.map((x, i) => name(String(across - i), x, 0, zoneW, margin)),
      ...rows.map((y, i) => name('ABCDEFGH'[i]!, 0, y, margin, zoneH)),
    ],
  };
}
