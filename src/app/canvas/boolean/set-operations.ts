/*
 * Turns the selected shapes into polygons, runs a set operation on them and puts the result on the
 * page. An operation takes one MultiPolygon per shape and returns one per new shape, so
 * shapeOpCommand can treat them alike. Curves flattened for the operation are restored from the
 * source paths afterwards. Everything that can end the command early comes before store.exec, so a
 * refused command changes nothing.
 */
import clipping, { type MultiPolygon } from 'polygon-clipping';
import { pathBounds } from '../../core/geometry/path.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { descendants } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { topSel, twoD } from '../../ui/selection.ts';
import { coveringPaths, hasPlate, inkedArea } from './icon-area.ts';
import { coveredPolygons, polygonsBounds, ringPoints, safePolygonOp, TOLERANCE } from './outline.ts';
import { becomeOne, inBounds, opResultShape, replaceInRoot } from './result-shape.ts';
import { SourceCurves } from './source-curves.ts';
import { tellNeeds } from './tell-needs.ts';

/** Makes of the outlines of the shapes, in the order of the selection, what each new shape covers. */
export type SetOperation = (outlines: MultiPolygon[]) => MultiPolygon[];

/**
 * A failed operation yields one empty MultiPolygon, which shapeOpCommand later drops because it
 * has no bounds.
 */
const together =
  (operation: 'union' | 'xor' | 'intersection' | 'difference'): SetOperation =>
  ([first, ...others]) => [safePolygonOp(() => clipping[operation](first!, ...others))];

/** So many outlines are united at once. */
const GROUP = 16;

/** Neighbours first: together they have fewer sides, which the last step then reads. */
export const union: SetOperation = outlines => {
  const groups = outlines.length > GROUP ? neighbours(outlines) : [outlines];
  const parts = groups.flatMap(together('union'));
  return parts.length > 1 ? together('union')(parts) : parts;
};

/** Groups of outlines that lie near each other: strips from left to right, each cut from top to bottom. */
function neighbours(outlines: readonly MultiPolygon[]): MultiPolygon[][] {
  const placed = outlines.flatMap(outline => {
    const box = polygonsBounds(outline);
    // Outlines without points have no box and can be left out, as they add nothing to a union.
    return box ? { outline, box } : [];
  });
  placed.sort((a, b) => a.box.x - b.box.x);
  // The strip size is a multiple of GROUP, so only the last strip can leave a group short. With 40
  // outlines, the root of 2.5 rounds up to 2, giving strips of 32 and 8 and then groups of 16, 16
  // and 8.
  const strip = GROUP * Math.ceil(Math.sqrt(placed.length / GROUP));
  return inGroups(placed, strip)
    .flatMap(part =>
      inGroups(
        part.sort((a, b) => a.box.y - b.box.y),
        GROUP,
      ),
    )
    .map(group => group.map(({ outline }) => outline));
}

const inGroups = <T>(items: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, i) => items.slice(i * size, (i + 1) * size));

/**
 * What an odd number of outlines cover remains; where two overlap there is a hole.
 */
export const combine = together('xor');
export const intersect = together('intersection');
/**
 * The order of selection matters here: all later outlines are taken away from the first.
 */
export const subtract = together('difference');

/** Every region that the outlines divide each other into. */
export const fragment: SetOperation = ([first, ...others]) => {
  // The pieces are kept from overlapping each other: each new outline splits those it meets, and
  // only its part outside them is added. Two overlapping squares give three pieces: the shared
  // part and what is left of each.
  let pieces = [first!];
  for (const outline of others) {
    // Pieces whose boxes lie clear of the outline pass through unchanged, which saves two polygon
    // operations for each.
    const [apart, near] = [
      pieces.filter(piece => !mayMeet(piece, outline)),
      pieces.filter(piece => mayMeet(piece, outline)),
    ];
    const divided = near.flatMap(piece => [
      safePolygonOp(() => clipping.intersection(piece, outline)),
      safePolygonOp(() => clipping.difference(piece, outline)),
    ]);
    const rest = near.length > 0 ? safePolygonOp(() => clipping.difference(outline, ...near)) : outline;
    pieces = [...apart, ...divided, rest].filter(piece => piece.length > 0);
  }
  // Parts that don't touch become shapes of their own, while holes stay with their polygon. This
  // is how a single shape can be fragmented.
  return pieces.flat().map(polygon => [polygon]);
};

/**
 * Compares boxes only, so true means that the outlines might meet, not that they do.
 */
function mayMeet(a: MultiPolygon, b: MultiPolygon): boolean {
  const [boxA, boxB] = [polygonsBounds(a), polygonsBounds(b)];
  return boxA !== null && boxB !== null && rectsIntersect(boxA, boxB, 1e-9);
}

/** Replaces the selected shapes by what an operation makes of them. */
export function shapeOpCommand(label: string, operation: SetOperation): () => void {
  const isFragment = operation === fragment;
  return () => {
    const { doc, docPage } = store;
    const shapes = topSel()
      .map(id => docPage.shapes[id])
      .filter(twoD)
      .map(shape => ({ shape, paths: coveringPaths(doc, docPage, shape) }))
      .map(source => ({ ...source, outline: coveredPolygons(source.paths) }))
      .filter(({ outline }) => outline.length > 0);
    // Only shapes that cover an area count, so a selection of two can still be refused here.
    if (shapes.length < (isFragment ? 1 : 2)) {
      tellNeeds(label, isFragment ? 'a shape' : 'two shapes');
      return;
    }
    if (isFragment && shapes.length === 1 && topSel().some(id => docPage.shapes[id]?.kind === 'line')) {
      store.showToast(
        'Fragment divides areas where others lie over them: a line has no area. Trim cuts outlines at lines.',
      );
      return;
    }
    const used = shapes.map(({ shape }) => shape);
    const plated = used
      .flatMap(({ id }) => [id, ...descendants(docPage, id)])
      .some(id => hasPlate(doc, docPage, docPage.shapes[id]!));
    const paths = shapes.map(source => source.paths);
    const outlines = shapes.map(({ outline }) => outline);
    const curves = new SourceCurves(paths.flat(), TOLERANCE);
    const results = operation(outlines).flatMap(polygons => {
      const segs = ringPoints(polygons).flatMap(ring => curves.restore(ring, true));
      const bounds = pathBounds(segs);
      return bounds ? { bounds, segs } : [];
    });
    if (results.length === 0) {
      store.showToast(`${label} didn't produce any shape (the shapes may not overlap).`);
      return;
    }
    // Read before the change, while the first source is still on the page as it was.
    const ink = inkedArea(doc, docPage, used[0]!);
    const paint = (shape: Shape) => {
      if (ink) shape.style = { ...shape.style, ...deepCopy(ink) };
    };
    store.exec(label, (draft, page) => {
      const [only, ...more] = results;
      const look = { fill: true, stroke: true };
      // A single result keeps the first shape and its id, even if it consists of several separate
      // parts. Fragment makes new shapes even for one piece. becomeOne takes page inches, whereas
      // the new shapes below need fractions of their bounds.
      if (!isFragment && only && more.length === 0) {
        const id = becomeOne(draft, page, used, [{ ...look, segs: only.segs }]);
        paint(page.shapes[id]!);
        return [id];
      }
      const made = results.map(({ segs, bounds }) => {
        const paths = [{ ...look, segs: inBounds(segs, bounds) }];
        const shape = opResultShape(draft, page, paths, bounds, used[0]!, isFragment ? 'Fragment' : 'Sheet');
        delete shape.text;
        paint(shape);
        return shape.id;
      }) as [string, ...string[]];
      // The new shapes are not in the page order until this call, which also removes the old ones.
      replaceInRoot(
        draft,
        page,
        used.map(({ id }) => id),
        made,
      );
      return made;
    });
    // One text survives when the shapes become one, so the note needs at least two texts; after
    // Fragment a single lost text is enough.
    const notes = [
      ...(used.filter(hasText).length > (isFragment ? 0 : 1) ? [TEXTS_LEFT[isFragment ? 'none' : 'one']] : []),
      ...(plated ? ["Of an icon with a fill, the fill alone counts: the icon's lines are gone."] : []),
    ];
    if (notes.length > 0) store.showToast(notes.join(' '));
  };
}

const TEXTS_LEFT = {
  one: 'The new shape has the text of the first one only.',
  none: 'The pieces have no text.',
};
