/*
 * Registers a recalculation hook for shapes with pins whose angle or flips differ between `before`
 * and `base`. The hook gathers the pins that hold lines, adds up how far each is from where its
 * line comes from, and takes the mirrored variant with the shortest sum. A part that was only
 * turned is then moved so that the middle between its two through pins is where it was. Geometry
 * is read from plain copies, while flips are written to the draft `page`.
 */
import { throughs } from '../../canvas/tools/onto-connector.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { centerOf, pointDistance } from '../../core/geometry/rect.ts';
import { parentMatrix, shapeBounds } from '../../core/model/frame.ts';
import { connectorsOf } from '../../core/model/glued-lines.ts';
import { firstState } from '../../core/model/keep-master.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { type Mirrors, unseenMirrors } from './alike-ends.ts';
import { hasPins } from './symbols.ts';

/**
 * A missing angle counts as 0 and a missing flip as false, so a flip that goes from undefined to
 * false is no turn.
 */
const isTurned = (a: Shape, b: Shape): boolean =>
  (a.angle ?? 0) !== (b.angle ?? 0) || Boolean(a.flipX) !== Boolean(b.flipX) || Boolean(a.flipY) !== Boolean(b.flipY);

/** The pins of a symbol at which lines are held, each with the place that its line comes from. */
function heldPins(doc: Doc, page: Page, id: string): { pin: number; from: Point }[] {
  return connectorsOf(page, new Set([id])).flatMap(line => {
    const { conn, ...ends } = page.shapes[line]!;
    return (['begin', 'end'] as const).flatMap(side => {
      const glue = conn![side];
      if (glue?.shape !== id || glue.point === undefined) return [];
      const other = side === 'begin' ? 'end' : 'begin';
      const far = page.shapes[conn![other]?.shape ?? ''];
      // A far end glued to a shape without a point gets index -1, finds no pin and falls back to
      // the centre of that shape.
      const at = far && (connPoints(doc, page, far)[conn![other]!.point ?? -1]?.p ?? centerOf(shapeBounds(page, far)));
      const free = ends[other] && apply(parentMatrix(page, page.shapes[line]!), ends[other]);
      const from = at ?? free;
      return from ? [{ pin: glue.point, from }] : [];
    });
  });
}

/**
 * What is turned or mirrored in a line stays in it. Where its ends look alike, the wires don't change sides: it looks as it
 * was turned, and each pin is where its wire comes from.
 */
recalcHooks.add(({ before, base, page, doc, changed, isGoingOn, now, move }) => {
  if (!before) return;
  for (const id of [...changed]) {
    const [was, is] = [before.shapes[id], base.shapes[id]];
    if (!was || !is || was.master !== is.master || !isTurned(was, is) || !hasPins(is)) continue;
    const drawing = plain(doc);
    const old = connPoints(drawing, before, was);
    // Shapes with four or more points are left as they were turned; of the others the first pair
    // of through pins counts.
    const [ends] = old.length < 4 ? throughs(old) : [];
    if (!ends) continue;
    const state = now();
    const held = heldPins(drawing, state, id);
    if (held.length === 0) continue;

    const mirrored = ({ flipX, flipY }: Mirrors): Shape => ({
      ...is,
      flipX: Boolean(is.flipX) !== Boolean(flipX),
      flipY: Boolean(is.flipY) !== Boolean(flipY),
    });
    // With pins at x 3.5 and 4.5 and lines from x 1 and 7, the way is 2.5 + 2.5 = 5; with the pins
    // swapped it is 3.5 + 3.5 = 7.
    const wayOf = (shape: Shape) => {
      const pins = connPoints(drawing, state, shape);
      return held.reduce((sum, { pin, from }) => sum + (pins[pin] ? pointDistance(pins[pin].p, from) : 0), 0);
    };
    const [best] = [is, ...unseenMirrors(drawing, is).map(mirrored)]
      .map(shape => ({ shape, way: wayOf(shape) }))
      .sort((a, b) => a.way - b.way);
    // A variant has to be shorter by more than rounding noise, so a tie keeps the turn as it was
    // made.
    const shape = best!.way < wayOf(is) - 1e-6 ? best!.shape : is;
    if (shape !== is) {
      for (const flip of ['flipX', 'flipY'] as const) {
        if (shape[flip] || was[flip] === false) page.shapes[id]![flip] = shape[flip]!;
        else delete page.shapes[id]![flip];
      }
    }

    const isAlone = Math.abs(was.x - is.x) + Math.abs(was.y - is.y) < 1e-6 && was.w === is.w && was.h === is.h;
    // A transistor stands beside its lines as much as in them.
    const isInLine = old.length === 2 || builtinMaster(firstState(is.master!))?.passes;
    if (!isAlone || !isInLine || isGoingOn) continue;
    const pins = connPoints(drawing, state, shape);
    const middle = (points: typeof pins) =>
      centerOf({
        x: points[ends[0].idx]!.p.x,
        y: points[ends[0].idx]!.p.y,
        w: points[ends[1].idx]!.p.x - points[ends[0].idx]!.p.x,
        h: points[ends[1].idx]!.p.y - points[ends[0].idx]!.p.y,
      });
    // If the pins lie 0.1 above the centre, a half turn puts them 0.1 below it, and the part moves
    // up by 0.2.
    const [from, to] = [middle(old), middle(pins)];
    if (pointDistance(from, to) > 1e-6) move([id], from.x - to.x, from.y - to.y);
  }
});
