import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { centerOf, pointsBounds } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { putLabel } from '../../core/model/label-point.ts';
import { addPage, freePageName } from '../../core/pages/page-list.ts';
import { makeRoute } from '../../core/routing/route.ts';
import type { ConnEnd, Doc, LineStyle, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
import { parseXml } from '../../lib/xml.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import {
  arrowsOf,
  BPMN_PPI,
  BPMN_TASK_TYPES,
  bpmnChildren,
  bpmnDescendants,
  connectorMaster,
  elementMaster,
  isDashed,
  isHeld,
  isOpenActivity,
  LETTERS,
  USUAL_HEADING,
} from './elements.ts';
import { markEvent } from './event-marks.ts';
import { lostDetails } from './lost-details.ts';
import { placeLabel } from './place-label.ts';

const NOT_BPMN = 'This file is not BPMN 2.0 XML that Orvandel can read.';
const NO_LAYOUT =
  "This BPMN file has no diagram layout (BPMN DI), so Orvandel can't place its shapes. Lay it out in a BPMN modeler first.";

/** Inches around a diagram. */
const MARGIN = 0.5;
/** Inches in which the name of a pool can be read. */
const LEAST_HEADING = 0.15;
/** Inches across a pool in which its name would be cut into pieces. */
const NARROW = 1;

interface Source {
  /** All elements with an id, by it. */
  byId: ReadonlyMap<string, Element>;
  /** How many elements of a name no shape stands for. */
  leftOut: Map<string, number>;
}

/** Makes a drawing of a BPMN file as its diagrams lay it out, one page for each. Throws with a message for the user. */
export function bpmnToDoc(text: string, fileName: string): { doc: Doc; warnings: string[] } {
  const root = readDefinitions(text);
  const planes = bpmnDescendants(root, 'BPMNPlane').filter(plane => bpmnChildren(plane, 'BPMNShape').length > 0);
  if (planes.length === 0) throw new Error(NO_LAYOUT);
  const byId = new Map<string, Element>();
  const elements = [root, ...root.getElementsByTagName('*')];
  for (const element of elements) {
    const id = element.getAttribute('id');
    if (id && !byId.has(id)) byId.set(id, element);
  }
  const source: Source = { byId, leftOut: new Map() };
  const doc = update(makeFromTemplate(templateById('bpmn'), 'us'), draft => {
    draft.props.title = fileName.replace(/\.(?:bpmn|xml)$/i, '');
    for (const [i, plane] of planes.entries()) {
      const page = i === 0 ? draft.pages[0]! : addPage(draft, draft.pages.at(-1)!.id);
      const name = nameOfPlane(plane, byId);
      if (name) {
        // Its first name is in nobody's way.
        page.name = '';
        page.name = freePageName(draft, 1, number => (number === 1 ? name : `${name} ${number}`));
      }
      drawPlane(draft, page, plane, source);
    }
  });
  const warning = [leftOutNote(source.leftOut), lostDetails(elements)].filter(Boolean).join(' ');
  return { doc, warnings: warning ? [warning] : [] };
}

function readDefinitions(text: string): Element {
  let root: Element | undefined;
  try {
    root = parseXml(text).documentElement;
  } catch {
    // Not even XML.
  }
  if (root?.localName !== 'definitions') throw new Error(NOT_BPMN);
  return root;
}

const nameOfPlane = (plane: Element, byId: Source['byId']): string | undefined =>
  plane.parentElement?.getAttribute('name')?.trim() ||
  byId
    .get(plane.getAttribute('bpmnElement') ?? '')
    ?.getAttribute('name')
    ?.trim() ||
  undefined;

function leftOutNote(leftOut: ReadonlyMap<string, number>): string {
  if (leftOut.size === 0) return '';
  const list = [...leftOut].map(([name, count]) => `${count} ${name}`).join(', ');
  return `Left out ${list}: Orvandel has no BPMN shape for ${leftOut.size === 1 ? 'it' : 'them'}.`;
}

// A diagram

/** A number from an attribute; a missing one is 0. */
const numberAt = (element: Element, name: string): number => Number(element.getAttribute(name) || 0);

const isFinitePoint = ({ x, y }: Point): boolean => Number.isFinite(x) && Number.isFinite(y);

/** Where a shape or a label is shown. */
function boundsOf(shown: Element): Rect | undefined {
  const [bounds] = bpmnChildren(shown, 'Bounds');
  if (!bounds) return undefined;
  const [x, y, w, h] = ['x', 'y', 'width', 'height'].map(name => numberAt(bounds, name)) as [
    number,
    number,
    number,
    number,
  ];
  return [x, y, w, h].every(Number.isFinite) ? { x, y, w, h } : undefined;
}

const waypointsOf = (edge: Element): Point[] =>
  bpmnChildren(edge, 'waypoint')
    .map(point => ({ x: numberAt(point, 'x'), y: numberAt(point, 'y') }))
    .filter(isFinitePoint);

/** From the units of a diagram to page inches. */
type ToPage = (p: Point) => Point;

/** Where the text of a shape or connector is shown on the page, if the file says so. */
function labelOf(shown: Element, toPage: ToPage): Rect | undefined {
  const [label] = bpmnChildren(shown, 'BPMNLabel');
  const box = label && boundsOf(label);
  return box && box.w > 0 && box.h > 0 ? { ...toPage(box), w: box.w / BPMN_PPI, h: box.h / BPMN_PPI } : undefined;
}

function drawPlane(doc: Doc, page: Page, plane: Element, source: Source): void {
  const shapes = bpmnChildren(plane, 'BPMNShape');
  const edges = bpmnChildren(plane, 'BPMNEdge');
  const corners = shapes.flatMap(shown => {
    const box = boundsOf(shown);
    return box ? [box, { x: box.x + box.w, y: box.y + box.h }] : [];
  });
  const points = [...corners, ...edges.flatMap(waypointsOf)];
  if (points.length === 0) return;
  const extent = pointsBounds(points);
  const toPage: ToPage = ({ x, y }) => ({
    x: (x - extent.x) / BPMN_PPI + MARGIN,
    y: (y - extent.y) / BPMN_PPI + MARGIN,
  });
  page.w = Math.max(page.w, rounded(extent.w / BPMN_PPI + 2 * MARGIN, 3));
  page.h = Math.max(page.h, rounded(extent.h / BPMN_PPI + 2 * MARGIN, 3));

  const placed = placeElements(doc, page, shapes, toPage, source);
  joinContainers(placed, source);
  for (const shape of placed.values()) if (shape.name === 'Pool') fitHeading(shape, page);
  for (const edge of edges) drawEdge(doc, page, edge, toPage, placed, source);
}

const elementOf = (shown: Element, { byId }: Source): Element | undefined =>
  byId.get(shown.getAttribute('bpmnElement') ?? '');

/** Whether an element lies behind others: the lower, the farther. */
function depthOf(element: Element | undefined, shown: Element): number {
  const name = element?.localName ?? '';
  const behind = ['participant', 'lane', 'group'].indexOf(name);
  if (behind >= 0) return behind;
  if (element && isOpenActivity(element, shown)) return OPEN_ACTIVITY;
  // An event on the edge of an activity can be listed before that one.
  return name === 'boundaryEvent' ? 5 : 4;
}

const OPEN_ACTIVITY = 3;

const areaOf = (shown: Element): number => {
  const { w, h } = boundsOf(shown) ?? { w: 0, h: 0 };
  return w * h;
};

/** Places the shapes of a diagram; gives them by the ids of their elements. */
function placeElements(
  doc: Doc,
  page: Page,
  shapes: readonly Element[],
  toPage: ToPage,
  source: Source,
): Map<string, Shape> {
  const placed = new Map<string, Shape>();
  const inOrder = shapes
    .map(shown => ({ shown, element: elementOf(shown, source) }))
    .map(entry => ({ ...entry, depth: depthOf(entry.element, entry.shown) }))
    // Of activities that hold others the smaller one lies in front.
    .sort((a, b) => a.depth - b.depth || (a.depth === OPEN_ACTIVITY ? areaOf(b.shown) - areaOf(a.shown) : 0));
  for (const { shown, element } of inOrder) {
    const box = boundsOf(shown);
    if (!element || !box) continue;
    const master = builtinMaster(elementMaster(element, shown) ?? '');
    if (!master) {
      if (!isOnlyFrame(element, shapes)) leaveOut(element, source);
      continue;
    }
    const { x, y } = toPage({ x: box.x + box.w / 2, y: box.y + box.h / 2 });
    const shape = placeMaster(doc, page, master, x, y, {
      w: Math.max(0.1, box.w / BPMN_PPI),
      h: Math.max(0.1, box.h / BPMN_PPI),
      text: textOfElement(element, source),
    });
    setLetters(shape);
    dress(shape, element, shown);
    const label = labelOf(shown, toPage);
    if (label && master.id !== 'bpmn.pool') placeLabel(shape, label);
    placed.set(element.getAttribute('id')!, shape);
  }
  return placed;
}

/** Whether an element is there only to hold others, and these are shown themselves. */
function isOnlyFrame(element: Element, shapes: readonly Element[]): boolean {
  if (element.localName !== 'process') return false;
  const shown = new Set(shapes.map(shape => shape.getAttribute('bpmnElement')));
  const steps = Array.from(element.children).filter(child => elementMaster(child, child));
  return steps.every(step => shown.has(step.getAttribute('id')));
}

function leaveOut({ localName }: Element, { leftOut }: Source): void {
  leftOut.set(localName, (leftOut.get(localName) ?? 0) + 1);
}

function textOfElement(element: Element, { byId }: Source): string {
  const name = element.getAttribute('name') ?? '';
  if (element.localName === 'textAnnotation') return bpmnChildren(element, 'text')[0]?.textContent?.trim() ?? '';
  if (element.localName !== 'group') return name;
  return byId.get(element.getAttribute('categoryValueRef') ?? '')?.getAttribute('value') || name;
}

function setLetters(shape: Shape): void {
  shape.style = { ...shape.style, char: { ...shape.style?.char, size: LETTERS } };
}

function setLine(shape: Shape, line: LineStyle): void {
  shape.style = { ...shape.style, line: { ...shape.style?.line, ...line } };
}

/** Gives a shape what its element says beyond its text. */
function dress(shape: Shape, element: Element, shown: Element): void {
  const name = element.localName;
  shape.user = { ...shape.user, bpmnId: element.getAttribute('id')! };
  const type = shape.data?.find(({ key }) => key === 'TaskType');
  if (type && Object.hasOwn(BPMN_TASK_TYPES, name)) type.value = BPMN_TASK_TYPES[name]!;
  if (isHeld(name)) shape.user.bpmnElement = name;
  if (name.endsWith('Event')) markEvent(shape, element);
  if (name === 'callActivity') setLine(shape, { weight: 3 });
  if (isDashed(element)) setLine(shape, { pattern: 2 });
  if (name !== 'participant' && name !== 'lane') return;
  shape.name = name === 'lane' ? 'Lane' : 'Pool';
  if (shown.getAttribute('isHorizontal') === 'false') headTo(shape, 'top');
}

/** Puts the heading of a pool or lane on one of its sides; its text runs along it. */
function headTo(pool: Shape, side: 'top' | 'left'): void {
  pool.cont!.heading = side;
  pool.sol = { ...pool.sol, dir: side === 'top' ? 'v' : 'h' };
  const direction = side === 'top' ? 'horizontal' : 'vertical';
  pool.style = { ...pool.style, block: { ...pool.style?.block, direction } };
}

/** The heading of a pool or lane ends where its lanes and steps begin. A narrow pool that holds nothing is nothing but heading. */
function fitHeading(pool: Shape, page: Page): void {
  const { members } = pool.cont!;
  const isDown = pool.cont!.heading === 'top';
  const breadth = isDown ? pool.w : pool.h;
  if (members.length === 0 && breadth < NARROW) {
    headTo(pool, isDown ? 'left' : 'top');
    pool.cont!.headingSize = breadth;
    return;
  }
  const starts = members
    .map(id => page.shapes[id]!)
    .map(({ x, y, w, h }) => (isDown ? y - h / 2 - (pool.y - pool.h / 2) : x - w / 2 - (pool.x - pool.w / 2)));
  const room = Math.min(...starts.filter(start => start > LEAST_HEADING));
  pool.cont!.headingSize = Math.min(room, USUAL_HEADING);
}

/** Makes each shape a member of the smallest larger container that its centre lies in. */
function joinContainers(placed: ReadonlyMap<string, Shape>, { byId }: Source): void {
  const containers = [...placed.values()].filter(({ cont }) => cont).sort((a, b) => a.w * a.h - b.w * b.h);
  for (const [id, shape] of placed) {
    // An event on the edge of an activity is beside its steps.
    const beside = placed.get(byId.get(id)?.getAttribute('attachedToRef') ?? '');
    const home = containers.find(
      container =>
        container !== beside &&
        container.w * container.h > shape.w * shape.h &&
        Math.abs(shape.x - container.x) <= container.w / 2 &&
        Math.abs(shape.y - container.y) <= container.h / 2,
    );
    if (!home) continue;
    shape.memberOf = home.id;
    home.cont!.members.push(shape.id);
  }
}

// Connectors

const textIn = (element: Element, name: string): string => bpmnChildren(element, name)[0]?.textContent?.trim() ?? '';

/** The ids of the elements that an element joins. */
function endsOf(element: Element): [source: string, target: string] {
  const activity = element.parentElement?.getAttribute('id') ?? '';
  if (element.localName === 'dataInputAssociation') return [textIn(element, 'sourceRef'), activity];
  if (element.localName === 'dataOutputAssociation') return [activity, textIn(element, 'targetRef')];
  return [element.getAttribute('sourceRef') ?? '', element.getAttribute('targetRef') ?? ''];
}

function drawEdge(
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
  const glue = (shape: Shape | undefined): ConnEnd | undefined => shape && { shape: shape.id };
  Object.assign(line, makeRoute(points));
  line.conn = {
    route: routeStyle(points) ?? line.conn!.route,
    dynamic: true,
    jumps: false,
    textPos: 0.5,
    ...(begin && { begin: glue(begin) }),
    ...(end && { end: glue(end) }),
  };
  const label = text && labelOf(edge, toPage);
  if (label) putLabel(line, centerOf(label));
  line.user = { ...line.user, bpmnId: element.getAttribute('id')! };
  setLine(line, arrowsOf(element));
}

/** The style of a route with bends; one without has that of its master. */
function routeStyle(points: readonly Point[]): 'rightAngle' | 'straight' | undefined {
  if (points.length < 3) return undefined;
  const isSquare = points.every((p, i) => {
    const last = points[i - 1] ?? p;
    return Math.abs(p.x - last.x) < 0.001 || Math.abs(p.y - last.y) < 0.001;
  });
  return isSquare ? 'rightAngle' : 'straight';
}
