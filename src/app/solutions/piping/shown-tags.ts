import { rectsIntersect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { indexOf } from '../../core/recalc/page-index.ts';
import { obstaclesNear } from '../../core/routing/obstacles.ts';
import { routeHitsObstacle } from '../../core/routing/ortho.ts';
import { textBeside } from '../../core/routing/texts-in-way.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { pidKind, tagOf } from './tags.ts';

/** Whether a tag beside a valve would lie on something else. `base` is the page without it. */
function isCrowded(doc: Doc, base: Page, valve: Shape): boolean {
  const tag = textBeside(doc, { ...base, shapes: { ...base.shapes, [valve.id]: valve } }, valve);
  if (!tag) return false;
  const isOther = (id: string) => id !== valve.id && base.shapes[id] !== undefined;
  const isTaken = ({ id, r }: { id: string; r: typeof tag }) => {
    const text = textBeside(doc, base, base.shapes[id]!);
    return rectsIntersect(r, tag) || Boolean(text && rectsIntersect(text, tag));
  };
  const around = { x: tag.x - 1, y: tag.y - 1, w: tag.w + 2, h: tag.h + 2 };
  return (
    obstaclesNear(base, around).some(other => !other.isHeading && isOther(other.id) && isTaken(other)) ||
    indexOf(base)
      .lines.near(tag)
      .some(({ id }) => isOther(id) && routeHitsObstacle(pageRoutePoints(base, base.shapes[id]!), [tag]))
  );
}

/** Valves that have just been tagged show that beside them only where there is room; lists name them all the same. */
export function hideCrowdedTags(doc: Doc, page: Page, base: Page, ids: readonly string[]): void {
  for (const id of ids) {
    const [was, shape] = [base.shapes[id]!, page.shapes[id]!];
    if (pidKind(was) !== 'valve' || plainTextOf(was) !== '') continue;
    const valve = plain(shape);
    if (plainTextOf(valve) === tagOf(valve) && tagOf(valve) && isCrowded(plain(doc), base, valve)) delete shape.text;
  }
}
