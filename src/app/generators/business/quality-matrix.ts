import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Rect, ResolvedGeom, Segments, Shape, TextItem } from '../../core/types/index.ts';
import { fillPath } from '../colored-paths.ts';
import { drawing, textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { enlarged } from '../magnified.ts';
import { measuredWidth } from '../text-width.ts';
import { themeParagraph, themeText } from './themed-text.ts';

const { rect, line, P } = PATH_KIT;

const upTo = (count: number, first = 0) => Array.from({ length: count }, (_, i) => i + first);

const outlined = (segs: Segments, color: string) => fillPath(segs, color, true, true);

/** What a House of Quality relates. */
export interface QualityHouse {
  needs: readonly string[];
  weights: readonly string[];
  /** What the columns measure. */
  measures: readonly string[];
  /** For each need a sign for each column, or a space. */
  relations: readonly string[];
}

/** How strongly a need depends on what is measured. */
export const QUALITY_SIGNS = ['●', '○', '△'] as const;

/** What the house shows until it is filled in. */
export const SAMPLE_HOUSE: QualityHouse = {
  needs: upTo(5, 1).map(number => `Need ${number}`),
  weights: upTo(5).map(() => ''),
  measures: upTo(6, 1).map(number => `H${number}`),
  relations: ['● △   ', ' ○    ', '   ●  ', ' △  ○ ', '  ○  ●'],
};

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    hoq?: QualityHouse;
  }
}

/** The House of Quality: five needs by six characteristics under a roof that relates the characteristics. */
GENERATORS.hoq = (shape, w, h) => enlarged((w, h) => drawHouse(shape, w, h), letterScale(shape, 9), w, h);

function drawHouse({ sol }: Shape, w: number, h: number): ResolvedGeom {
  const { needs: names, weights, measures, relations } = { ...SAMPLE_HOUSE, ...sol?.hoq };
  const said = (texts: readonly string[], at: number) => String(texts[at] ?? '');
  const title = 0.12 * h;
  const needs = 0.3 * w;
  const top = 0.3 * h;
  const col = 0.1 * w;
  const row = (0.58 * h) / 5;
  const bottom = top + 5 * row;
  const right = needs + 6 * col;
  /** Half a column up the roof; the ridge ends below the title. */
  const rise = Math.min(0.45 * col, (top - title - 0.02 * h) / 6);

  const roof = line({ x: needs, y: top }, { x: needs + 3 * col, y: top - 6 * rise }, { x: right, y: top });
  const lattice = upTo(5, 1).flatMap(m => [
    ...line({ x: needs + m * col, y: top }, { x: needs + ((m + 6) * col) / 2, y: top - (6 - m) * rise }),
    ...line({ x: needs + m * col, y: top }, { x: needs + (m * col) / 2, y: top - m * rise }),
  ]);
  const rules = [
    ...upTo(7).flatMap(m => line({ x: needs + m * col, y: top }, { x: needs + m * col, y: h })),
    ...upTo(6).flatMap(m => line({ x: 0, y: top + m * row }, { x: w, y: top + m * row })),
    ...line({ x: w, y: top }, { x: w, y: bottom }),
    ...line({ x: needs, y: h }, { x: right, y: h }),
  ];
  const items: TextItem[] = [
    themeText(0, top - 0.25, needs, 0.22, 'Customer Needs', 7, { bold: true }),
    themeText(right, top - 0.25, col, 0.22, 'Wt.', 7, { bold: true }),
    ...upTo(6).map(c => themeParagraph(needs + c * col, bottom, col, h - bottom, said(measures, c), 6)),
    ...upTo(5).flatMap(r => [
      themeParagraph(0.04, top + r * row, needs - 0.08, row, said(names, r), 7, { align: 'left' }),
      themeText(right, top + r * row, col, row, said(weights, r)),
      ...upTo(6).map(c => themeText(needs + c * col, top + r * row, col, row, said(relations, r).charAt(c).trim(), 8)),
    ]),
  ].filter(({ text }) => text !== '');
  const paths = [
    outlined([...roof, [3]], '@var+70'),
    outlined(rect(needs, top, 6 * col, 5 * row), '#ffffff'),
    outlined(rect(0, top, needs, 5 * row), '@var+80'),
    P([...lattice, ...rules], 'line', false),
  ];
  return drawing(paths, textRect(0, 0, w, title), undefined, items);
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** What the columns of a SIPOC table hold, a line for each entry. */
    sipoc?: string[];
  }
}

/** The heads of a SIPOC table's columns. */
export const SIPOC = ['Suppliers', 'Inputs', 'Process', 'Outputs', 'Customers'];

GENERATORS.sipoc = (shape, w, h) => enlarged((w, h) => drawSipoc(shape, w, h), letterScale(shape, 9), w, h);

function drawSipoc({ sol }: Shape, w: number, h: number): ResolvedGeom {
  const col = w / SIPOC.length;
  const header = Math.min(0.35, 0.15 * h);
  const dividers = upTo(4, 1).flatMap(k => line({ x: k * col, y: 0 }, { x: k * col, y: h }));
  const top = header + 0.37;
  const items = SIPOC.flatMap((name, c) => [
    themeText(c * col, 0, col, header, name, 8, { bold: true, color: 'light' }),
    themeText(c * col, header + 0.05, col, 0.3, name[0]!, 22, { bold: true, color: '@var+60' }),
    ...listed(String(sol?.sipoc?.[c] ?? ''), { x: c * col + 0.05, y: top, w: col - 0.1, h: h - top - 0.04 }),
  ]);
  const paths = [
    outlined(rect(0, 0, w, h), '#ffffff'),
    outlined(rect(0, 0, w, header), '@var'),
    P(dividers, 'line', false),
  ];
  // A text that was typed on the whole table, before its columns had their own, stays where it was.
  return drawing(paths, sol?.sipoc ? textRect(0, h, w, h + 0.3) : textRect(0, header, w, h), undefined, items);
}

/** Lines below each other, in letters so small that all find room. */
function listed(text: string, { x, y, w, h }: Rect): TextItem[] {
  const lines = text.split('\n').filter(line => line.trim());
  if (lines.length === 0 || h <= 0) return [];
  const rowsAt = (size: number) => lines.map(line => Math.ceil(measuredWidth(line, size) / (0.9 * w)));
  const heightAt = (size: number) => (rowsAt(size).reduce((sum, rows) => sum + rows, 0) * 1.2 * size) / 72;
  let size = 8;
  while (size > 4 && heightAt(size) > h) size -= 0.5;
  return [{ x, y, w, h, text: lines.join('\n'), size, color: '@dk1', align: 'left', vAlign: 'top' }];
}
