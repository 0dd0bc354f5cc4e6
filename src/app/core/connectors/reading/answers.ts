import { pageRoutePoints } from '../../model/bounds.ts';
import { hasText } from '../../model/rich-text.ts';
import type { WorkPage } from '../../model/work-page.ts';
import type { Shape } from '../../types/index.ts';
import { isSamePlace } from '../route/route.ts';

/** Steps at which a process goes on in one of several ways. */
const DECISION = /^\w+\.decision$|^bpmn\.(?:gateway|exclusive|inclusive)$/;

/** Decisions have so few answers that each can leave at a side of its own. */
const MOST = 4;

/**
 * The other connectors that leave a decision, where this one or they have an answer: each has a first leg of its own, and one
 * without a text would read as the answer with which it shares that.
 */
export function otherAnswers(work: WorkPage, { id, conn, text }: Shape): string[] {
  const from = conn?.begin && work.get(conn.begin.shape);
  if (!from || !DECISION.test(from.master ?? '')) return [];
  const others = (work.index.glued.get(from.id) ?? []).filter(other => {
    const line = work.get(other);
    return other !== id && line?.conn?.begin?.shape === from.id && (hasText({ text }) || hasText(line));
  });
  return others.length < MOST ? others : [];
}

/** Whether a connector runs out of a decision as another one with an answer does. */
export function sharesAnswer(work: WorkPage, line: Shape): boolean {
  const beginOf = (shape: Shape) => pageRoutePoints(work.page, shape)[0];
  const begin = beginOf(line);
  return otherAnswers(work, line).some(other => {
    const place = beginOf(work.get(other)!);
    return begin && place && isSamePlace(begin, place);
  });
}
