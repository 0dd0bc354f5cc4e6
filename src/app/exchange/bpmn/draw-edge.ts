import { heldGlue } from '../../canvas/snap/glue.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { makeRoute } from '../../core/connectors/route/route.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { putLabel } from '../../core/model/label-point.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { arrowsOf, bpmnChildren, connectorMaster, isDrawnAsOther } from './elements.ts';
import { keepParts } from './kept-parts.ts';
import { setLetters, setLine } from './place-elements.ts';
import { elementOf, labelOf, leaveOut, type Source, type ToPage, waypointsOf } from './shown.ts';

const textIn = (element: Element, name: string): string => bpmnChildren(element, name)[0]?.textContent?.trim() ?? '';

/** The ids of the elements that an element joins. */
function endsOf(element: Element): [source: string, target: string] {
  const activity = element.parentElement?.getAttribute('id') ?? '';
  if (element.localName === 'dataInputAssociation') return [textIn(element, 'sourceRef'), activity];
  if (element.localName === 'dataOutputAssociation') return [activity, textIn(element, 'targetRef')];
  return [element.getAttribute('sourceRef') ?? '', element.getAttribute('targetRef') ?? ''];
}

/** Draws the connector that an edge of a diagram shows between shapes, which are given by the ids of their elements. */
export function drawEdge(
  doc: Doc,
  page: Page,
  edge: Element,
  toPage: ToPage,
  placed: ReadonlyMap<string, Shape>,
  source: Source,
): void {
  const element = elementOf(edge, source);
  if (!element) return;
  const master = builtinMaster(connectorMaster(element) ?? '');
  if (!master) {
    leaveOut(element, source);
    return;
  }

  const [from, to] = endsOf(element);
  const shapeAt = (id: string, shownAs: string) => {
    const shown = source.byId.get(edge.getAttribute(shownAs) ?? '');
    return placed.get(id) ?? placed.get(shown?.getAttribute('bpmnElement') ?? '');
  };
  const begin = shapeAt(from, 'sourceElement');
  const end = shapeAt(to, 'targetElement');
  let points = waypointsOf(edge).map(toPage);
  if (points.length < 2) {
    if (!begin || !end) return;
    points = [begin, end].map(({ x, y }) => ({ x, y }));
  }

  const text = element.getAttribute('name');
  const line = placeMaster(doc, page, master, 0, 0, text ? { text } : {});
  setLetters(line);
  // Bends that somebody gave a line stay, and so do its places at the shapes, as long as these suit it.
  const isBent = points.length > 2;
  const glue = (shape: Shape, at: Point): ConnEnd =>
    isBent ? heldGlue(doc, page, { shape: shape.id }, at) : { shape: shape.id };
  Object.assign(line, makeRoute(points));
  line.conn = {
    route: routeStyle(points) ?? line.conn!.route,
    dynamic: true,
    jumps: false,
    textPos: 0.5,
    ...(isBent && { manual: points.map(p => ({ ...p })) }),
    ...(begin && { begin: glue(begin, points[0]!) }),
    ...(end && { end: glue(end, points.at(-1)!) }),
  };
  const label = text && labelOf(edge, toPage);
  if (label) putLabel(line, centerOf(label));
  line.user = { ...line.user, bpmnId: element.getAttribute('id')! };
  if (isDrawnAsOther(element.localName)) line.user.bpmnElement = element.localName;
  keepParts(line, element, source);
  const arrows = arrowsOf(element);
  if (arrows.endArrow) setLine(line, arrows);
}

/** Inches by which a part of a route may miss being upright or level: many are drawn by hand. */
const ASKEW = 0.06;

/** The style of a route with bends; one without has that of its master. */
function routeStyle(points: readonly Point[]): 'rightAngle' | 'straight' | undefined {
  if (points.length < 3) return undefined;
  const isSquare = points.every((p, i) => {
    const last = points[i - 1] ?? p;
    return Math.min(Math.abs(p.x - last.x), Math.abs(p.y - last.y)) < ASKEW;
  });
  return isSquare ? 'rightAngle' : 'straight';
}
