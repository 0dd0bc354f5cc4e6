import { rotateAbout } from '../core/geometry/matrix.ts';
import type { Wrap } from '../core/text/layout.ts';
import type { Matrix, Page, Shape, TextRect } from '../core/types/index.ts';
import { connectorLabelRect } from './label-frame.ts';
import { planLabel } from './plan/plan-label.ts';
import { textTurn } from './text-turn.ts';

/** The rectangle in which a line's text is laid out, in the coordinates of the line's parent, and how it is turned there. */
export function lineTextPlace(page: Page, line: Shape): { rect: TextRect; turn?: Matrix; wrap: Wrap } {
  const plan = planLabel(line);
  if (plan) {
    const { x, y, w, h, angle } = plan;
    const rect = { l: x - w / 2, t: y - h / 2, r: x + w / 2, b: y + h / 2 };
    return { rect, turn: rotateAbout(-angle, plan), wrap: true };
  }
  const { rect, center } = connectorLabelRect(line);
  const place = { l: rect.l + center.x, t: rect.t + center.y, r: rect.r + center.x, b: rect.b + center.y };
  return { rect: place, turn: textTurn(page, line, place) ?? undefined, wrap: line.conn?.textWidth !== undefined };
}
