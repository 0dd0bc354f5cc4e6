import { filledTogether } from '../../../core/geometry/even-odd.ts';
import type { Segment, Segments } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import { sameEndPoint } from './raw-shape.ts';
import { geometryRowsToSegs } from './read-geometry.ts';
import type { ShapeCells } from './shape-cells.ts';

/** A path in the shape's own frame: inches, y upwards. */
export interface Outline {
  segs: Segments;
  fill: boolean;
  stroke: boolean;
}

/** What a shape's sections draw, without hidden ones; `isOwn` tells that the program itself wrote the shape. */
export function readOutlines(context: VisioImportContext, cells: ShapeCells, isOwn = false): Outline[] {
  const found: Outline[] = [];
  for (const { section, rows, fromMaster } of cells.geometry) {
    const isOn = (name: string) => section.cells.get(name)?.v === '1';
    if (isOn('NoShow')) continue;
    const segs = geometryRowsToSegs(context, rows, fromMaster, cells.frame);
    // Sections that only say where a line would begin draw nothing.
    if (segs.every(([type]) => type === 0)) continue;
    found.push({ segs: isOwn ? withoutClosingLines(segs) : segs, fill: !isOn('NoFill'), stroke: !isOn('NoLine') });
  }
  return isOwn ? found : filledTogether(found);
}

/** The program writes a line back to where a figure began in place of the mark that closes it. */
const withoutClosingLines = (segs: Segments): Segments => {
  let start: Segment | undefined;
  return segs.filter((seg, i) => {
    if (seg[0] === 0) start = seg;
    return !(seg[0] === 1 && segs[i + 1]?.[0] === 3 && sameEndPoint(start, seg));
  });
};

export const isOpen = (segs: Segments): boolean => segs.at(-1)![0] !== 3 && !sameEndPoint(segs[0], segs.at(-1));
