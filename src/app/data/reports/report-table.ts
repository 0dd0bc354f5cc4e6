import { activeLayers } from '../../core/model/active-layers.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { CharStyle, Doc, Page, Point, Shape, Style } from '../../core/types/index.ts';
import type { Report, ReportRow } from './run-report.ts';

const ROW_H = 0.22;
const [NARROWEST, WIDEST] = [0.8, 1.8];
/** What a table keeps from the left and top edges of the page. */
const MARGIN = 0.5;
/** Points at the left and right, and above and below. */
const [BESIDE, ABOVE] = [3, 1];

interface Look {
  bold?: boolean;
  size?: number;
  fill?: string;
  align?: 'left' | 'center' | 'right';
}

const LOOKS: Record<'title' | 'header' | ReportRow['kind'], Look> = {
  title: { bold: true, size: 11, fill: '#dde6f3', align: 'center' },
  header: { bold: true, fill: '#e7e6e6' },
  row: {},
  group: { bold: true, fill: '#f2f2f2' },
  subtotal: { bold: true },
  total: { bold: true, fill: '#f2f2f2' },
};

const styleOf = ({ bold, size = 8, fill = '#ffffff', align = 'left' }: Look): Style => ({
  fill: { type: 'solid', color: fill },
  line: { color: '#a6a6a6', weight: 0.5 },
  char: { size, color: '#000000', ...(bold && { bold }) },
  para: { align },
  block: { vAlign: 'middle', marginL: BESIDE, marginR: BESIDE, marginT: ABOVE, marginB: ABOVE },
});

/** Puts a report as a table of shapes on a draft page, around a page point; gives the id of its group. */
export function reportTable(doc: Doc, page: Page, { title, header, rows }: Report, center: Point): string {
  const columnW = Math.min(WIDEST, Math.max(NARROWEST, (page.w - 1) / header.length));
  const width = columnW * header.length;
  const { font } = themeOf(doc, page);
  const heightOf = (text: string, w: number, look: Look): number => {
    const char: CharStyle = { font, ...styleOf(look).char };
    const room = w * 72 - 2 * BESIDE;
    // Most texts are short: no letter is wider than its size.
    if (text.length * char.size! < room && !text.includes('\n')) return ROW_H;
    return Math.max(ROW_H, (layoutText(textOf(text), char, {}, room, 0, 'top').h + 2 * ABOVE) / 72);
  };

  const group = nextShapeId(doc);
  const children: string[] = [];
  let top = 0;
  const add = (texts: readonly string[], look: Look, numbers: readonly boolean[] = []) => {
    const w = texts.length === 1 ? width : columnW;
    const h = Math.max(...texts.map(text => heightOf(text, w, look)));
    for (const [column, text] of texts.entries()) {
      const cell: Shape = {
        id: nextShapeId(doc),
        kind: 'shape',
        name: 'Report Cell',
        parent: group,
        x: column * w + w / 2,
        y: top + h / 2,
        w,
        h,
        geom: { t: 'preset', p: 'rect' },
        style: styleOf(numbers[column] ? { ...look, align: 'right' } : look),
        text: textOf(text),
      };
      // Frozen, or the edit would go through all that thousands of cells hold.
      page.shapes[cell.id] = Object.freeze(cell);
      children.push(cell.id);
    }
    top += h;
  };
  add([title], LOOKS.title);
  add(header, LOOKS.header);
  for (const { kind, cells, shown = cells, numbers } of rows) add(shown, LOOKS[kind], numbers);

  const layers = activeLayers(page);
  page.shapes[group] = {
    id: group,
    kind: 'group',
    name: `Report: ${title}`,
    x: Math.max(center.x, MARGIN + width / 2),
    y: Math.max(center.y, MARGIN + top / 2),
    w: width,
    h: top,
    children,
    sol: { report: true },
    ...(layers.length > 0 && { layers }),
  };
  page.root.push(group);
  return group;
}
