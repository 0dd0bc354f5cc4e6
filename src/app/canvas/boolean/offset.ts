/*
 * Draws new outlines parallel to the selected shapes and leaves the shapes themselves as they are.
 * Without a distance the command only opens a dialog, whose answer runs the same command again
 * with a number. With one, each shape becomes polygons, parallelOutlines moves these both ways,
 * and a single store change adds what remains.
 */
import clipping, { type MultiPolygon } from 'polygon-clipping';
import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { store } from '../../core/store/store.ts';
import { fmtLen, parseLen, toUnits, unitOf } from '../../core/view/units.ts';
import { run } from '../../ui/commands.ts';
import { outsideLimits, unreadable } from '../../ui/field-problem.ts';
import { topSel } from '../../ui/selection.ts';
import { coveredPolygons, safePolygonOp, TOLERANCE, toRing, type WorldPath, worldPaths } from './outline.ts';
import { parallelOutlines } from './parallel-outline.ts';
import { inBounds, opResultShape } from './result-shape.ts';
import { SourceCurves } from './source-curves.ts';
import { tellNeeds } from './tell-needs.ts';

const LARGEST = 100;
const SMALLEST = 0.001;

/** Draws parallel outlines inside and outside the selected shapes, in inches; asks for the distance without one. */
export function offsetShapes(distance?: number | string): void {
  if (distance === undefined) {
    askDistance();
    return;
  }
  const d = Number(distance);
  // Zero, too large or unreadable values end the command silently; the dialog reports such
  // problems before it gets here.
  if (!Number.isFinite(d) || d === 0 || Math.abs(d) > LARGEST) return;
  const { doc, docPage } = store;
  const results = topSel().flatMap(id => {
    const shape = docPage.shapes[id]!;
    const paths = worldPaths(doc, docPage, shape);
    const curves = new SourceCurves(paths, TOLERANCE);
    const outlines = outlinesOf(paths);
    // A positive distance lies inside and a negative one outside, so the sign given only decides
    // which comes first. A square of 1 inch at 0.125 gives squares of 0.75 and 1.25; at 0.6
    // nothing is left inside and only the outer one is made.
    return [d, -d].flatMap(by => {
      const moved = outlines.flatMap(outline => parallelOutlines(outline, by, curves));
      const bounds = pathBounds(moved);
      return !bounds || (bounds.w < SMALLEST && bounds.h < SMALLEST) ? [] : { shape, moved, bounds };
    });
  });
  if (results.length === 0) {
    tellNeeds('Offset', 'a shape');
    return;
  }
  store.exec('Offset', (draft, page) =>
    results.map(({ shape: source, moved, bounds }) => {
      const segs = inBounds(moved, bounds);
      const shape = opResultShape(draft, page, [{ segs, fill: false, stroke: true }], bounds, source, 'Offset');
      delete shape.text;
      // Only the line style is kept from the source, since the result is an unfilled outline.
      if (shape.style?.line) shape.style = { line: shape.style.line };
      else delete shape.style;
      // opResultShape leaves the new shape out of the page order, so it has to be added here.
      page.root.push(shape.id);
      return shape.id;
    }),
  );
}

/** What the paths cover; when they are not filled, what each of their lines would cover. */
function outlinesOf(paths: readonly WorldPath[]): MultiPolygon[] {
  // Once one path is closed, open lines beside it add nothing. Otherwise each open line of three
  // or more points is closed into its own ring and offset separately; a straight line of two
  // points gives none.
  const outline = coveredPolygons(paths);
  if (outline.length > 0) return [outline];
  return paths
    .flatMap(({ segs }) => flattenPath(segs, TOLERANCE))
    .filter(({ pts }) => pts.length > 2)
    .map(({ pts }) => safePolygonOp(() => clipping.union([[toRing(pts)]])));
}

/** Inches offered at first. */
const USUAL = 0.125;

function askDistance(): void {
  const page = store.docPage;
  const unit = unitOf(page);
  const usual = toUnits(page, USUAL);
  store.openDialog('prompt', {
    title: 'Offset',
    label: `Offset distance (${unit.id === 'in' ? 'inches' : unit.abbr})`,
    value: String(usual === USUAL ? usual : Number(usual.toPrecision(1))),
    // The limits are checked in inches, after parseLen has read the text in the units of the page.
    problemOf: (text: string) => {
      const distance = parseLen(page, text);
      if (distance === null) return unreadable(text, 'length');
      return outsideLimits(distance, { above: 0, max: LARGEST }, 'length', inches => fmtLen(page, inches));
    },
    // The dialog closes first.
    onOk: (text: string) => setTimeout(() => run('op.offset', parseLen(page, text))),
  });
}
