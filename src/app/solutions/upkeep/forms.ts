import { descendants } from '../../core/model/tree.ts';
import { frameStance, normalAngle, setStance, stanceInto, stanceOutOf } from '../../core/pages/stance.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { turnEnds } from './turned-ends.ts';

/** Drawing procedures whose cells say what they mean by their order. */
const FORMS = new Set(
  (
    'calDay calMonth calThumb calWeek calYear chart colorKey dbTable dgLegend fcf formGrid ganeProcess hoq idef0Box ' +
    'isaBubble legend lineKey partsList pertNode qualityChart sipoc titleBlock titleBlockSheet umlClass'
  ).split(' '),
);

/** An instrument's balloon is read upright, with the line in it level. */
const isBalloon = (name: string) => name === 'isaBubble';

const standsAlike = (a: Shape, b: Shape) =>
  (a.angle ?? 0) === (b.angle ?? 0) && !a.flipX === !b.flipX && !a.flipY === !b.flipY;

/** Lets a form stand unmirrored on the page, and a balloon upright. Gives what it is when it did. */
function straighten(doc: Doc, before: Page, base: Page, page: Page, id: string): string | undefined {
  const was = before.shapes[id];
  const shape = base.shapes[id];
  const geom = shape && shape.kind !== 'line' ? geomOf(doc, shape) : undefined;
  if (!shape || geom?.t !== 'gen' || !FORMS.has(geom.g)) return undefined;
  const frame = frameStance(base, shape);
  const { angle, flipX, flipY } = stanceOutOf(frame, shape);
  const isLevel = !isBalloon(geom.g) || !angle;
  if (!flipX && !flipY && isLevel) return undefined;
  const draft = page.shapes[id]!;
  // What was read from the right is so in the mirror, too.
  const old = was && normalAngle(stanceOutOf(frameStance(before, was), was).angle ?? 0);
  const isAsRead = !flipX !== !flipY && old === normalAngle((angle ?? 0) + 180);
  const turn = isAsRead ? old : angle;
  setStance(draft, stanceInto(frame, { angle: isBalloon(geom.g) ? 0 : turn }));
  // An edit that changes nothing then leaves no step.
  for (const flip of ['flipX', 'flipY'] as const) {
    if (draft[flip] === false && was?.[flip] === undefined) delete draft[flip];
  }
  return geom.g;
}

// They go along with what is mirrored or turned around them, but their cells keep their order.
recalcHooks.add(({ doc, before, base, page, changed }) => {
  if (!before) return;
  const upright = new Map<string, boolean>();
  for (const id of [...changed]) {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!was || !now || standsAlike(was, now)) continue;
    for (const one of [id, ...descendants(base, id)]) {
      const form = straighten(doc, before, base, page, one);
      if (!form) continue;
      changed.add(one);
      upright.set(one, !isBalloon(form));
    }
  }
  if (upright.size > 0) turnEnds({ doc, before, base, page, changed }, upright);
});
