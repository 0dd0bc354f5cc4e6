/*
 * Keeps the record in `gg` of the guides that shapes lie on in step with edits. The hook sorts
 * changed shapes: top-level ones that were placed while the guides stayed the same go to
 * glueToGuides, which looks for glue afresh; others that have glue go through validGlue, which can
 * only drop parts of it. Lines are glued by their ends, other shapes per axis, by the fraction of
 * their bounds that lies on the guide.
 */
import { isEqual } from '../../core/equal.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Guide, GuideGlue, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isStraight, liveGuides } from './guides.ts';

const isOn = (value: number, pos: number) => Math.abs(value - pos) <= 1e-6;

/** Glues top-level shapes of a draft page to the guides on which they lie, and frees them from others. */
export function glueToGuides(page: Page, ids: readonly string[]): void {
  const { glue, glueTo } = store.view;
  // With glue switched off the list is empty, and the shapes passed in lose the glue they had.
  const guides = glue && glueTo.guides !== false ? liveGuides(page, 'glue') : [];
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape || shape.parent) continue;
    const found = guides.length > 0 ? glueOf(page, shape, guides) : {};
    const isNone = Object.values(found).every(part => part === undefined);
    if (isNone) {
      if (shape.gg) delete shape.gg;
    } else if (!isEqual(plain(shape.gg), found)) shape.gg = found;
  }
}

const glueOf = (page: Page, shape: Shape, guides: readonly Guide[]): GuideGlue =>
  shape.kind === 'line' ? glueOfLine(shape, guides) : glueOfBox(shapeBounds(page, shape), guides);

function glueOfLine(line: Shape, guides: readonly Guide[]): GuideGlue {
  const glued: GuideGlue = {};
  for (const end of ['begin', 'end'] as const) {
    const p = line[end];
    if (!p || line.conn?.[end]) continue;
    const guide = guides.find(guide => isStraight(guide) && isOn(guide.vertical ? p.x : p.y, guide.pos));
    if (guide) glued[end] = guide.id;
  }
  return glued;
}

function glueOfBox({ x, y, w, h }: Rect, guides: readonly Guide[]): GuideGlue {
  const glued: GuideGlue = {};
  for (const guide of guides) {
    const { id: g, pos, py = 0, vertical } = guide;
    if (guide.point) {
      for (const a of [0, 0.5, 1]) {
        for (const b of [0, 0.5, 1]) {
          // Both coordinates must fit, and a point replaces what lines gave before it, so both
          // axes hang on the same guide.
          if (isOn(x + a * w, pos) && isOn(y + b * h, py)) Object.assign(glued, { x: { g, at: a }, y: { g, at: b } });
        }
      }
    } else if (isStraight(guide)) {
      const axis = vertical ? 'x' : 'y';
      // The middle goes first, which decides for a box without extent, where all three fit. With x
      // 2 and w 4, a guide at 6 misses 4 and 2 and gives 1.
      const at = [0.5, 0, 1].find(at => isOn(vertical ? x + at * w : y + at * h, pos));
      if (at !== undefined) glued[axis] ??= { g, at };
    }
  }
  return glued;
}

/** What still holds of a shape's glue to guides. */
function validGlue(page: Page, shape: Shape, guides: ReadonlyMap<string, Guide>): GuideGlue {
  const old = shape.gg!;
  const valid: GuideGlue = {};
  if (shape.kind === 'line') {
    for (const end of ['begin', 'end'] as const) {
      const guide = guides.get(old[end] ?? '');
      const p = shape[end];
      if (guide && p && !shape.conn?.[end] && isOn(guide.vertical ? p.x : p.y, guide.pos)) valid[end] = guide.id;
    }
    return valid;
  }
  const { x, y, w, h } = shapeBounds(page, shape);
  const across = guides.get(old.x?.g ?? '');
  const down = guides.get(old.y?.g ?? '');
  // Only the fraction glued before is tried: with `at` 1, x 2 and a guide at 6, widening w from 4
  // to 5 moves that edge to 7 and frees the axis.
  if (across && isOn(x + old.x!.at * w, across.pos)) valid.x = old.x;
  if (down && isOn(y + old.y!.at * h, down.point ? (down.py ?? 0) : down.pos)) valid.y = old.y;
  return valid;
}

const PLACE = ['x', 'y', 'w', 'h', 'begin', 'end', 'angle'] as const;

/**
 * Ends are compared by identity, so a new point object counts as placed even when its coordinates
 * are equal.
 */
const isPlaced = (was: Shape | undefined, is: Shape) => !was || PLACE.some(key => was[key] !== is[key]);

/** Shapes are glued to the guides that an edit put them on, and those that left their guides are free. */
recalcHooks.add(({ before, page, changed, base }) => {
  let guides: Map<string, Guide> | undefined;
  // Guides that move take their shapes along, and collect no others.
  const mayGlue = before !== undefined && before.guides === base.guides && base.guides.length > 0;
  const placed: string[] = [];
  for (const id of changed) {
    const now = base.shapes[id];
    if (mayGlue && now && !now.parent && isPlaced(before.shapes[id], now)) {
      placed.push(id);
      continue;
    }
    if (!now?.gg) continue;
    const shape = plain(page.shapes[id]);
    if (!shape?.gg) continue;
    // Unlike liveGuides, this takes in hidden guides, so hiding one doesn't free its shapes here.
    guides ??= new Map(base.guides.map(guide => [guide.id, guide]));
    const valid = validGlue(page, shape, guides);
    // The keys of `valid` are among the old ones, so a smaller count means that something was
    // dropped, and an equal one needs no write.
    if (Object.keys(valid).length === 0) delete page.shapes[id]!.gg;
    else if (Object.keys(valid).length < Object.keys(shape.gg).length) page.shapes[id]!.gg = valid;
  }
  if (placed.length > 0) glueToGuides(page, placed);
});
