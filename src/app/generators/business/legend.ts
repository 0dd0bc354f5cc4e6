import { multiplyMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { newDoc } from '../../core/model/create.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import type { ColorRef, Point, Rect, ResolvedPath, Shape, TextItem } from '../../core/types/index.ts';
import { guarded } from '../../lib/guarded.ts';
import { fillPath } from '../colored-paths.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { magnified } from '../magnified.ts';
import { formGround, onForm } from '../own-look.ts';
import { textWidth } from '../text-width.ts';

/** A row of a legend: a colour, or a master with its count in the label. */
export interface LegendRow {
  kind: string;
  label: string;
  color?: ColorRef;
  master?: string;
  /** The master's size. */
  mw?: number;
  mh?: number;
  line?: ColorRef;
  fill?: ColorRef;
  text?: string;
  /** An icon of a data graphic, by its set and its place there; data graphics draw it. */
  icon?: { set: string; i: number };
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    rows?: LegendRow[];
  }
}

const { rect, P } = PATH_KIT;

interface Drawn {
  paths: ResolvedPath[];
  items: TextItem[];
}

/** Inches. */
export const TITLE_H = 0.32;
export const ROW_H = 0.22;

/** Points. */
const LETTERS = 8;

/** How much larger than usual a legend is drawn: all of it grows with its letters. */
export const legendScale = (shape: Pick<Shape, 'style'>): number => letterScale(shape, LETTERS);

/** Beside the label of a row, and the most that a column takes. */
const BESIDE_LABEL = 0.44;
const WIDEST_COLUMN = 2.4;
const LEAST_SCALE = 0.3;

/**
 * How the rows of a legend stand in its box: one below the other, in further columns where the box is too low for that, and
 * smaller where it is too narrow, too. Places are in parts of `scale`.
 */
export function legendPlaces(shape: Pick<Shape, 'style'>, labels: readonly LegendRow[], w: number, h: number) {
  const count = labels.length;
  const longest = Math.max(0, ...labels.map(({ label }) => textWidth(label, LETTERS)));
  const wanted = Math.min(WIDEST_COLUMN, longest + BESIDE_LABEL);
  const usual = legendScale(shape);
  const inColumn = (k: number) => Math.max(1, Math.floor((h / k - TITLE_H) / ROW_H + 0.05));
  let scale = usual;
  let columns = Math.ceil(count / inColumn(scale)) || 1;
  const isTight = () => w / scale / columns < wanted - 1e-6 || h / scale < TITLE_H + ROW_H;
  while (isTight() && scale > LEAST_SCALE * usual) {
    scale *= 0.95;
    columns = Math.ceil(count / inColumn(scale)) || 1;
  }
  const rows = inColumn(scale);
  const width = w / scale / columns;
  return { scale, width, at: (i: number) => ({ x: width * Math.floor(i / rows), y: TITLE_H + ROW_H * (i % rows) }) };
}

GENERATORS.dgLegend = (shape, w, h) => {
  const rows = shape.sol?.rows ?? [];
  const places = legendPlaces(shape, rows, w, h);
  const k = places.scale;
  const { paths, items } = magnified(drawLegend(shape, rows, w / k, h / k, places), k);
  return onPaper(drawing(paths, textRect(0, 0, w, k * TITLE_H), [], items));
};

type Places = Pick<ReturnType<typeof legendPlaces>, 'width' | 'at'>;

function drawLegend(
  shape: Shape,
  legendRows: readonly LegendRow[],
  w: number,
  h: number,
  { width, at }: Places,
): Drawn {
  const rows = legendRows.map((row, i) => drawRow(row, at(i), width));
  const title: TextItem = {
    x: 0.08,
    y: 0.04,
    w: w - 0.1,
    h: 0.24,
    text: 'Legend',
    size: 9,
    bold: true,
    align: 'left',
    color: '@dk1',
    isTitle: true,
  };
  return {
    paths: [formGround(shape, P(rect(0, 0, w, h), 'white')), ...rows.flatMap(row => row.paths)],
    items: [title, ...rows.flatMap(row => row.items)].flatMap(item =>
      // The letters of a symbol stand on its own fill.
      item.color === '@dk1' ? onForm(shape, [item]) : item,
    ),
  };
}

function drawRow(row: LegendRow, { x, y }: Point, w: number): Drawn {
  const { paths, items } = sample(row, x, y);
  const label: TextItem = {
    x: x + 0.34,
    y,
    w: w - 0.4,
    h: ROW_H,
    text: row.label,
    size: 8,
    align: 'left',
    color: '@dk1',
  };
  return { paths, items: [...items, label] };
}

function sample(row: LegendRow, x: number, y: number): Drawn {
  if (row.color) {
    const outline = { strokeColor: '#7f7f7f', strokeW: 0.5 };
    return { paths: [fillPath(rect(x + 0.1, y + 0.04, 0.16, 0.14), row.color, true, true, outline)], items: [] };
  }
  if (row.icon) return { paths: [], items: [] };
  const symbol = legendSymbol(row, x + 0.07, y + 0.02, 0.22, 0.18);
  if (symbol.paths.length || symbol.items.length) return symbol;
  return { paths: [fillPath(rect(x + 0.1, y + 0.08, 0.16, 0.06), '@accent2')], items: [] };
}

/** A miniature of the row's master, as large as fits into the box; nothing when there is no such built-in master. */
function legendSymbol(row: LegendRow, x: number, y: number, w: number, h: number): Drawn {
  const paths = guarded('Drawing a legend symbol', () => miniature(row, { x, y, w, h })) ?? [];
  if (!row.master || !row.text) return { paths, items: [] };
  // Some symbols are letters only.
  const size = paths.length ? 5 : 8;
  const text: TextItem = { x: x - 0.05, y, w: w + 0.1, h, text: row.text, size, color: row.line ?? LINE };
  return { paths, items: [text] };
}

const LINE = '#404040';

function miniature({ master, mw, mh, line = LINE, fill = '#ffffff' }: LegendRow, box: Rect): ResolvedPath[] {
  if (!master || !mw || !mh) return [];
  const size = { w: mw, h: mh };
  const shape = { id: 'symbol', kind: 'shape' as const, name: '', x: 0, y: 0, ...size, master };
  const visible = shapeGeometry(newDoc(), shape).paths.filter(({ stroke, tone }) => stroke || tone !== 'none');
  const drawn = visible.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);
  const area = drawn && drawn.w > 1e-6 && drawn.h > 1e-6 ? drawn : { x: 0, y: 0, ...size };
  const fit = Math.min(box.w / area.w, box.h / area.h);
  const M = multiplyMatrix(
    multiplyMatrix(
      translateMatrix(box.x + (box.w - fit * area.w) / 2, box.y + (box.h - fit * area.h) / 2),
      scaleMatrix(fit),
    ),
    translateMatrix(-area.x, -area.y),
  );
  const color = ({ color, tone, isMark }: ResolvedPath): ColorRef | undefined => {
    if (isMark) return line;
    if (color || tone === 'none' || tone === 'line') return color;
    if (tone === 'white') return '#ffffff';
    return tone === 'text' || tone === 'darker' || tone === 'dark' ? line : fill;
  };
  // The colours of the legend are none of the symbol's.
  return visible.map(path => ({
    ...path,
    usual: undefined,
    isMark: undefined,
    segs: transformSegs(path.segs, M),
    color: color(path),
    strokeColor: path.strokeColor ?? line,
    strokeW: Math.min(path.strokeW ?? 0.5, 0.6),
  }));
}
