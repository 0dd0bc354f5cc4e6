import clipping, { type MultiPolygon } from 'polygon-clipping';
import { flattenPath } from '../../core/geometry/path.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { topSel } from '../../ui/selection.ts';
import { outlinePolygons, safePolygonOp, toRing, worldPaths } from './outline.ts';
import { parallelOutlines } from './parallel-outline.ts';
import { closedRings, inBounds, opResultShape } from './result-shape.ts';

const LARGEST = 100;
const SMALLEST = 0.001;

/** Draws parallel outlines inside and outside the selected shapes, in inches; asks for the distance without one. */
export function offsetShapes(distance?: number | string): void {
  if (distance === undefined) {
    askDistance();
    return;
  }
  const d = Number(distance);
  if (!Number.isFinite(d) || d === 0 || Math.abs(d) > LARGEST) return;
  const { doc, docPage } = store;
  const results = topSel().flatMap(id => {
    const shape = docPage.shapes[id]!;
    const outlines = outlinesOf(doc, docPage, shape);
    return [d, -d].flatMap(by => {
      const moved = outlines.flatMap(outline => parallelOutlines(outline, by));
      const bounds = pointsBounds(moved.flat());
      return bounds.w < SMALLEST && bounds.h < SMALLEST ? [] : { shape, moved, bounds };
    });
  });
  if (results.length === 0) return;
  store.exec('Offset', (draft, page) =>
    results.map(({ shape: source, moved, bounds }) => {
      const segs = inBounds(closedRings(moved), bounds);
      const shape = opResultShape(draft, page, [{ segs, fill: false, stroke: true }], bounds, source, 'Offset');
      delete shape.text;
      if (shape.style?.line) shape.style = { line: shape.style.line };
      else delete shape.style;
      page.root.push(shape.id);
      return shape.id;
    }),
  );
}

/** What the shape covers; when it is not filled, what each of its lines would cover. */
function outlinesOf(doc: Doc, page: Page, shape: Shape): MultiPolygon[] {
  const outline = outlinePolygons(doc, page, shape);
  if (outline.length > 0) return [outline];
  return worldPaths(doc, page, shape)
    .flatMap(({ segs }) => flattenPath(segs, 0.003))
    .filter(({ pts }) => pts.length > 2)
    .map(({ pts }) => safePolygonOp(() => clipping.union([[toRing(pts)]])));
}

function askDistance(): void {
  store.openDialog('prompt', {
    title: 'Offset',
    label: 'Offset distance (inches)',
    value: '0.125',
    onOk: (text: string) => {
      const distance = Number(text);
      // The dialog closes first.
      if (distance > 0) setTimeout(() => run('op.offset', distance));
    },
  });
}
