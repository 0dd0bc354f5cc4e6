import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { ColorRef, ResolvedPath, TextItem } from '../core/types/index.ts';
import { drawing, onPaper, textRect } from './drawing.ts';

declare module '../core/types/solution.ts' {
  interface SolutionData {
    /** The rows of a colour key. */
    keyRows?: { color: ColorRef; label: string }[];
  }
}

const { rect, line, P } = PATH_KIT;

const HEADER = 0.28;

const COLORS = [1, 2, 3, 4].map(n => ({ color: `@accent${n}`, label: `Category ${n}` }));

const LINES = [
  { pattern: 1, label: 'Solid' },
  { pattern: 2, label: 'Dashed' },
  { pattern: 3, label: 'Dotted' },
  { pattern: 4, label: 'Dash-dot' },
];

const header = (text: string, w: number): TextItem => ({
  x: 0,
  y: 0,
  w,
  h: HEADER,
  text,
  size: 9,
  bold: true,
  color: '@dk1',
  align: 'center',
  isTitle: true,
});

const background = (w: number, h: number): ResolvedPath => ({ ...P(rect(0, 0, w, h)), color: '#ffffff' });

GENERATORS.colorKey = ({ sol }, w, h) => {
  const rows = sol?.keyRows ?? COLORS;
  const rowH = (h - HEADER) / rows.length;
  const size = Math.min(0.3, 0.7 * rowH);
  const swatches = rows.map(({ color }, i) => ({
    ...P(rect(0.1, HEADER + i * rowH + (rowH - size) / 2, size, size)),
    color,
  }));
  const labels = rows.map(
    ({ label }, i): TextItem => ({
      x: 0.2 + size,
      y: HEADER + i * rowH,
      w: w - size - 0.3,
      h: rowH,
      text: label,
      size: 8,
      color: '@dk1',
      align: 'left',
    }),
  );
  const items = [header('Key', w), ...labels];
  return onPaper(drawing([background(w, h), ...swatches], textRect(0, 0, w, HEADER), undefined, items));
};

GENERATORS.lineKey = (_shape, w, h) => {
  const rowH = (h - HEADER) / LINES.length;
  const samples = LINES.map(({ pattern }, i): ResolvedPath => {
    const y = HEADER + i * rowH + rowH / 2;
    const sample = P(line({ x: 0.1, y }, { x: 0.45 * w, y }), 'line', false);
    return { ...sample, strokeColor: '@dk1', strokeW: 1.25, ...(pattern > 1 && { dash: pattern }) };
  });
  const labels = LINES.map(
    ({ label }, i): TextItem => ({
      x: 0.5 * w,
      y: HEADER + i * rowH,
      w: 0.48 * w,
      h: rowH,
      text: label,
      size: 8,
      color: '@dk1',
      align: 'left',
    }),
  );
  const items = [header('Line Key', w), ...labels];
  return onPaper(drawing([background(w, h), ...samples], textRect(0, 0, w, HEADER), undefined, items));
};
