import { centerOf, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { clearCallouts } from '../../core/layout/clear-callouts.ts';
import type { LayoutOptions } from '../../core/layout/layout-options.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { routePoints, shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { mapLinePoints, refitLine } from '../../core/model/line-points.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { type Alignment, alignShapes } from '../../core/pages/align.ts';
import { movePageContents, wayOntoSheet } from '../../core/pages/auto-size.ts';
import { withoutContents } from '../../core/pages/contents.ts';
import { companionsOf, moveShapes } from '../../core/pages/move.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';
import { selToArrange, topSel } from '../../ui/selection.ts';

for (const [id, label, icon, dialog] of [
  ['layoutDialog', 'Configure Layout...', 'settings', 'layout'],
  ['spacingDialog', 'Spacing Options...', 'moveH', 'spacing'],
  ['distributeDialog', 'Distribute Shapes...', 'distH', 'distribute'],
] as const) {
  def(id, { label, icon, run: () => store.openDialog(dialog) });
}

const ALIGNMENTS: readonly unknown[] = ['left', 'center', 'right', 'top', 'middle', 'bottom'] satisfies Alignment[];

def('alignDialog', {
  label: 'Align Shapes',
  icon: 'objCenter',
  keys: 'F8',
  run: (alignments?: readonly Alignment[]) => {
    if (!Array.isArray(alignments)) return store.openDialog('align');
    const ids = util.ids2d();
    if (ids.length < 2) return store.showToast('Select two or more shapes.');
    store.exec('Align Shapes', (_, page) => {
      for (const how of alignments) if (ALIGNMENTS.includes(how)) alignShapes(page, ids, how);
    });
  },
});

const isHeld = (page: Page, id: string): boolean => {
  const shape = page.shapes[id];
  return Boolean(shape?.prot?.x || shape?.prot?.y) || isOnLockedLayer(page, shape);
};

/**
 * Moves a drawing that was arranged back onto the sheets that it was on, if there is room; false when it has become too large
 * for a page of a fixed size.
 */
function ontoPaper(before: Page): boolean {
  const page = store.docPage;
  // It may have grown for the texts of lines alone, which are known only now, or a callout lies on a title behind the page.
  if (page.autoSize && (selToArrange().ids || page.root.some(id => isHeld(page, id)))) return true;
  // What lay beside the page was put aside.
  const wasThere = ({ id }: Shape) =>
    !before.shapes[id] ||
    rectsIntersect(keptBounds(before, before.shapes[id]), { x: 0, y: 0, w: before.w, h: before.h });
  const ids = page.root.filter(id => {
    const shape = page.shapes[id];
    return shape && !isScenery(shape) && wasThere(shape);
  });
  const shown = ids.filter(id => takesPart(page, page.shapes[id]!));
  const way = wayOntoSheet(store.doc, page, shown, page.autoBase ?? page, page.autoSize);
  if (way && (way.x !== 0 || way.y !== 0))
    store.exec('Re-Layout Page', (_, draft) => movePageContents(draft, ids, way.x, way.y), { arranges: true });
  return way !== null;
}

/** Arranges the chosen shapes of the page, or all, and keeps the drawing on its paper; `prepare` comes before, as a part of it. */
export function layOutPage(style: string, options: LayoutOptions, prepare?: (page: Page) => void): void {
  const before = store.docPage;
  let found = true;
  const arrange: Recipe = (doc, page) => {
    prepare?.(page);
    found = layoutShapes(doc, page, style, { ...options, ...selToArrange() });
  };
  let isWhole = true;
  store.asOneStep(() => {
    store.exec('Re-Layout Page', arrange, { arranges: true });
    if (!found || store.docPage === before) return;
    // Lines and their texts are known only now.
    store.exec('Re-Layout Page', (doc, page) => clearCallouts(doc, page, before), { arranges: true });
    isWhole = ontoPaper(before);
  });
  if (!found) store.showToast('There are no shapes to lay out on this page.');
  else if (!isWhole) store.showToast("The diagram doesn't fit on the page now. Choose a larger size, or less spacing.");
}

def('relayout', {
  label: 'Re-Layout Page',
  icon: 'relayout',
  run: (how: string | { style?: string; spacing?: number } = {}) => {
    const { style = 'flow-tb', spacing = 0 } = typeof how === 'string' ? { style: how } : how;
    layOutPage(style, spacing > 0 && spacing < 20 ? { spacing } : {});
  },
});

// Turning and mirroring the arrangement

/** Shapes that move less stay. */
const TOLERANCE = 1e-9;

/** Whether what a shape holds has an order of its own there, such as the steps in a lane or the dates on a timeline. */
const keepsOrder = (page: Page, shape: Shape): boolean =>
  (shape.cont !== undefined && shape.cont.kind !== 'container') || companionsOf(page, shape).length > 0;

/**
 * An undoable step that takes the centres of shapes to other places about their common centre; each shape stands there
 * as before. It is done with the selected shapes, or with all when there are not several.
 */
function rearrange(label: string, place: (offset: Point) => Point, mirrored: boolean): void {
  const now = store.docPage;
  const chosen = util.has2() ? topSel() : now.root.filter(id => now.shapes[id] && !isScenery(now.shapes[id]));
  const ids = withoutContents(now, chosen, keepsOrder);
  const boxes = new Map(ids.map(id => [id, shapeBounds(now, now.shapes[id]!)]));
  const all = [...boxes.values()].reduce<Rect | null>((sum, box) => unionRect(sum, box), null);
  if (!all) return;
  const middle = centerOf(all);
  const placed = ({ x, y }: Point): Point => {
    const offset = place({ x: x - middle.x, y: y - middle.y });
    return { x: middle.x + offset.x, y: middle.y + offset.y };
  };
  const stays = (point: Point) => {
    const to = placed(point);
    return Math.abs(to.x - point.x) < TOLERANCE && Math.abs(to.y - point.y) < TOLERANCE;
  };

  const arrange: Recipe = (_, page) => {
    for (const [id, box] of boxes) {
      const { kind, conn, arc, prot } = now.shapes[id]!;
      if (kind !== 'line') {
        const from = centerOf(box);
        if (stays(from)) continue;
        const to = placed(from);
        const way = { x: prot?.x ? 0 : to.x - from.x, y: prot?.y ? 0 : to.y - from.y };
        moveShapes(page, [id], way.x, way.y, { withMembers: keepsOrder(now, now.shapes[id]!) });
        continue;
      }
      if (routePoints(now.shapes[id]!).every(stays)) continue;
      const line = page.shapes[id]!;
      mapLinePoints(line, placed);
      refitLine(line);
      if (conn?.manual) delete line.conn!.manual;
      if (arc && mirrored) line.arc = -arc;
    }
  };
  const { doc } = store;
  store.exec(label, arrange, { arranges: true });
  if (store.doc === doc && ids.length < chosen.length) {
    store.showToast('The shapes of this diagram have an order of their own, so it can’t be turned or flipped.');
  }
}

def('rotateDiagram', {
  label: 'Rotate Diagram',
  icon: 'rotateLeft',
  run: (degrees = 90) => {
    const angle = (Number(degrees) * Math.PI) / 180;
    if (!Number.isFinite(angle)) return;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    rearrange('Rotate Diagram', ({ x, y }) => ({ x: x * cos + y * sin, y: y * cos - x * sin }), false);
  },
});

def('flipDiagram', {
  label: 'Flip Diagram',
  icon: 'flipH',
  run: (how?: 'v' | 'h' | boolean) => {
    const vertical = how === 'v' || how === false;
    rearrange('Flip Diagram', ({ x, y }) => (vertical ? { x, y: -y } : { x: -x, y }), true);
  },
});
