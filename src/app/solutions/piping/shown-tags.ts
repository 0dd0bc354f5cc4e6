import { obstaclesNear } from '../../core/connectors/route/obstacles.ts';
import { routeHitsObstacle } from '../../core/connectors/route/ortho.ts';
import { textBeside } from '../../core/connectors/route/texts-in-way.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { indexOf } from '../../core/model/page-index.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape, TextBlock } from '../../core/types/index.ts';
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

/** Inches that a tag takes above a valve, and how wide it may be. */
const ABOVE = 0.2;
const WIDEST = 1;

/** The place of a tag above a valve; nothing where signals come from there. */
function aboveOf(doc: Doc, valve: Shape): TextBlock | undefined {
  const { w, h } = valve;
  const conns = masterOf(doc, valve)?.conns;
  const hasActuator = Array.isArray(conns) && conns.some(({ dir }) => dir && dir.y < 0);
  return hasActuator ? undefined : { x: 0.5 - WIDEST / w / 2, y: -ABOVE / h, w: WIDEST / w, h: ABOVE / h };
}

/**
 * Valves that have just been tagged show that below them, or above where there is no room. Where there is none either, lists
 * name them all the same.
 */
export function hideCrowdedTags(doc: Doc, page: Page, base: Page, ids: readonly string[]): void {
  for (const id of ids) {
    const [was, shape] = [base.shapes[id]!, page.shapes[id]!];
    if (pidKind(was) !== 'valve' || plainTextOf(was) !== '') continue;
    const [now, valve] = [plain(doc), plain(shape)];
    if (plainTextOf(valve) !== tagOf(valve) || !tagOf(valve) || !isCrowded(now, base, valve)) continue;
    const textBlock = valve.textBlock ? undefined : aboveOf(now, valve);
    if (textBlock && !isCrowded(now, base, { ...valve, textBlock })) shape.textBlock = textBlock;
    else delete shape.text;
  }
}
