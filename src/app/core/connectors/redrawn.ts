import { isEqual } from '../equal.ts';
import { pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { worldMatrix } from '../model/frame.ts';
import type { WorkPage } from '../model/work-page.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { Conn, Doc, Page, Shape } from '../types/index.ts';
import { sharesAnswer } from './reading/answers.ts';
import { endPorts } from './route/port.ts';

/** Fields that neither move a shape nor lead a connector elsewhere. */
const LOOKS: ReadonlySet<string> = new Set<keyof Shape>([
  'alt',
  'comments',
  'data',
  'dlink',
  'former',
  'links',
  'name',
  'quick',
  'style',
  'styleRefs',
  'text',
  'tip',
]);

/** Fields that say where a shape is in its group: another group needs others for the same place on the page. */
const IN_GROUP: ReadonlySet<string> = new Set<keyof Shape>([
  'parent',
  'x',
  'y',
  'angle',
  'flipX',
  'flipY',
  'begin',
  'end',
  'route',
]);

/** Less than this is no difference, in inches. */
const TOLERANCE = 1e-9;

/** Whether two records of a shape have one outline, and the same places for connectors: what is written in them may differ. */
export function hasSameFigure(doc: Doc, a: Shape, b: Shape): boolean {
  const [one, other] = [a, b].map(shape => {
    const { paths, cxn, text } = shapeGeometry(doc, shape);
    return [paths.map(({ segs }) => segs), cxn, text];
  });
  return isEqual(one, other);
}

/** Whether a connector joins the same places in the same manner, wherever its text stands and whether it jumps over others. */
export function joinsAlike(a: Conn | undefined, b: Conn | undefined): boolean {
  if (!a || !b) return a === b;
  const [one, other] = [a, b].map(({ textPos: _, textFree: __, textOffset: ___, jumps: ____, ...rest }) => rest);
  return isEqual(one, other);
}

/** Whether a connector may still end at the same places, with the same texts there. */
function endsAsBefore({ doc, page, before }: WorkPage, old: Shape, now: Shape): boolean {
  const { dynamic, route } = now.conn ?? {};
  if (!dynamic || route === 'straight' || !isEqual(old.sol?.ends, now.sol?.ends)) return false;
  const portsOf = (on: Page, line: Shape) =>
    (['begin', 'end'] as const).map(end => endPorts(doc, on, line.conn?.[end], line[end] ?? line, line));
  return isEqual(portsOf(before!, old), portsOf(page, now));
}

/**
 * Whether only the text, the look or the group of a shape changed, so that connectors stay where they run. A new group is no
 * more than that round what stands where it stood.
 */
export function isOnlyRedrawn(work: WorkPage, id: string): boolean {
  const { doc, page, before } = work;
  const now = page.shapes[id];
  const old = before?.shapes[id];
  if (!old && now?.children?.length) return now.children.every(member => isOnlyRedrawn(work, member));
  // One that is the same was moved by its group, or its master changed.
  if (!now || !old || now === old) return false;
  const isRegrouped = now.parent !== old.parent;
  /** The box of a line follows from its route, which is compared below. */
  const isRounded = (key: string) => now.kind === 'line' && (key === 'w' || key === 'h');
  /** What a diagram type knows of a shape, such as its number, leads lines elsewhere only where it says how they run. */
  const isKnowledge = (key: string) => key === 'sol' && (now.kind !== 'line' || endsAsBefore(work, old, now));
  const isFree = (key: string) =>
    LOOKS.has(key) || isKnowledge(key) || (isRegrouped && (IN_GROUP.has(key) || isRounded(key)));
  const isKept = (key: string) =>
    isFree(key) ||
    isEqual(now[key as keyof Shape], old[key as keyof Shape]) ||
    (key === 'conn' && joinsAlike(now.conn, old.conn));
  if (!Object.keys(now).every(isKept) || !Object.keys(old).every(isKept)) return false;
  if (now.kind === 'line') {
    if (now.text !== old.text && sharesAnswer(work, now)) return false;
    const [is, was] = [pageRoutePoints(page, now), pageRoutePoints(before!, old)];
    return is.length === was.length && is.every((p, i) => pointDistance(p, was[i]!) < TOLERANCE);
  }
  const was = worldMatrix(before!, old);
  if (worldMatrix(page, now).some((value, i) => Math.abs(value - was[i]!) > TOLERANCE)) return false;
  const hasSameLook = ['sol', ...LOOKS].every(key => now[key as keyof Shape] === old[key as keyof Shape]);
  return hasSameLook || hasSameFigure(doc, old, now);
}
