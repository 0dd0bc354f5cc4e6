import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { placeBasic } from '../../core/masters/place.ts';
import { isHighlighter, isInk } from '../../core/model/ink.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { placeLine } from '../tools/new-line.ts';
import { pathBox, placePath } from '../tools/new-path.ts';
import { type Recognized, recognizeStroke } from './recognize.ts';
import { inkPoints, topInk } from './stroke.ts';

/** The sides of a rectangle or an ellipse are at least so long, in inches. */
const SMALLEST = 0.1;

/** Puts the shape that a stroke looks like on top of a draft page; gives its id. */
function place(doc: Doc, page: Page, look: Recognized): string {
  if (look.kind === 'line') return placeLine(doc, page, 'Line', look.a, look.b).id;
  if (look.kind === 'poly') return placePolygon(doc, page, look.pts);
  const { kind, x, y, w, h } = look;
  return placeBasic(doc, page, kind, x + w / 2, y + h / 2, Math.max(SMALLEST, w), Math.max(SMALLEST, h)).id;
}

function placePolygon(doc: Doc, page: Page, corners: readonly Point[]): string {
  const { box, inBox } = pathBox(corners);
  const name = corners.length === 3 ? 'Triangle' : 'Polygon';
  return placePath(doc, page, name, box, polylineToSegs(corners.map(inBox), true));
}

/** Replaces the selected strokes, or all when none is selected, by the shapes that they look like. */
export function inkToShape(): void {
  const now = store.docPage;
  const selected = store.selShapes.filter(isInk);
  const found = (selected.length > 0 ? selected : topInk(now)).flatMap(stroke => {
    const look = isHighlighter(stroke) ? null : recognizeStroke(inkPoints(now, stroke));
    return look ? { id: stroke.id, look } : [];
  });
  if (found.length === 0) {
    store.showToast('No strokes looked like a line or a shape. Draw closed shapes in one stroke.');
    return;
  }
  const isDone = store.exec('Ink to Shape', (doc, page) => {
    const made = found.map(({ look }) => place(doc, page, look));
    deleteShapes(
      page,
      found.map(({ id }) => id),
      { connectors: false },
    );
    return made;
  });
  if (isDone) store.showToast(`Converted ${found.length} stroke${found.length === 1 ? '' : 's'} to shapes.`);
}
