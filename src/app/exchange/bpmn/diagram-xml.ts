import { apply } from '../../core/geometry/matrix.ts';
import { centerOf, clamp, pointDistance, unionRect, unitVector } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { parentMatrix, shapeBounds } from '../../core/model/frame.ts';
import { labelPoint } from '../../core/model/label-point.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { masterIdOf } from '../../core/process/steps.ts';
import { textWidth } from '../../core/text/measure.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { BPMN_PPI, LETTERS, USUAL_HEADING } from './elements.ts';
import { labelBeside } from './place-label.ts';
import { flowId, nodeId } from './process-writer.ts';
import { tag } from './tag.ts';
import type { Written } from './written.ts';

/** Where everything is on the page. `root` is the element that the diagram shows. */
export function diagramOf(page: Page, written: Written, root: string): string {
  const { steps, flows, pools, lanes, notes, groups } = written;
  const elements = new Map(steps.map(({ shape, element }) => [shape, element]));
  const isEvent = (shape: Shape) => elements.get(shape)?.endsWith('Event') === true;
  const boxOf = (shape: Shape) => {
    const box = shapeBounds(page, shape);
    if (shape.cont?.kind === 'cff' && shape.sol?.dir !== 'v') return headedBox(page, shape, lanes) ?? box;
    return isEvent(shape) ? roundBox(box) : box;
  };
  const shown = (shape: Shape, more = {}) => {
    const id = nodeId(shape);
    return tag('bpmndi:BPMNShape', { id: `${id}_di`, bpmnElement: id, ...more }, [
      bounds(boxOf(shape)),
      ...label(labelBeside(shape)),
    ]);
  };
  const flow = (line: Shape, from: Shape, to: Shape) => {
    const points = pageRoutePoints(page, line);
    const [first, last] = [points[0]!, points.at(-1)!];
    const reach = (end: Point, shape: Shape) => {
      const box = boxOf(shape);
      if (isEvent(shape)) return onCircle(box, end);
      const near = { x: clamp(end.x, box.x, box.x + box.w), y: clamp(end.y, box.y, box.y + box.h) };
      return elements.get(shape)?.endsWith('Gateway') ? near : outOfBox(box, near);
    };
    const way = [reach(first, from), ...points.slice(1, -1), reach(last, to)];
    return tag('bpmndi:BPMNEdge', { id: `${flowId(line)}_di`, bpmnElement: flowId(line) }, [
      ...way.map(({ x, y }) => tag('di:waypoint', { x: units(x), y: units(y) })),
      ...label(labelBesideLine(page, line)),
    ]);
  };
  return tag('bpmndi:BPMNDiagram', { id: 'BPMNDiagram_1', name: page.name }, [
    tag('bpmndi:BPMNPlane', { id: 'BPMNPlane_1', bpmnElement: root }, [
      ...[...pools, ...lanes].map(lane => shown(lane, { isHorizontal: String(isLevel(lane)) })),
      ...steps.map(({ shape }) => shown(shape, masterIdOf(shape) === 'bpmn.expandedSub' ? { isExpanded: 'true' } : {})),
      ...[...notes, ...groups].map(shape => shown(shape)),
      ...flows.map(({ line, from, to }) => flow(line, from, to)),
    ]),
  ]);
}

/** Whether the steps in a pool or lane follow each other across the page. One that holds nothing has its name along it. */
const isLevel = ({ cont, sol, w, h }: Shape): boolean => (cont?.members.length ? sol?.dir !== 'v' : w > h);

/** Page inches in whole units of a diagram, halves away from zero. */
const units = (inches: number): number => Math.sign(inches) * Math.round(Math.abs(inches) * BPMN_PPI) + 0;

const bounds = ({ x, y, w, h }: Rect): string =>
  tag('dc:Bounds', { x: units(x), y: units(y), width: units(w), height: units(h) });

const label = (place: Rect | undefined): string[] => (place ? [tag('bpmndi:BPMNLabel', {}, [bounds(place)])] : []);

/** Events are round, also where the page has a wide shape for them. */
function roundBox(box: Rect): Rect {
  const size = Math.min(box.w, box.h);
  const { x, y } = centerOf(box);
  return { x: x - size / 2, y: y - size / 2, w: size, h: size };
}

/** A chart with its title above has the name of a pool beside its lanes. */
function headedBox(page: Page, chart: Shape, lanes: readonly Shape[]): Rect | undefined {
  const inside = lanes.filter(({ memberOf }) => memberOf === chart.id).map(lane => shapeBounds(page, lane));
  const box = inside.reduce<Rect | undefined>((all, lane) => (all ? unionRect(all, lane) : lane), undefined);
  return box && { ...box, x: box.x - USUAL_HEADING, w: box.w + USUAL_HEADING };
}

/** The place on the nearest side of a box for one in it, as the ends of lines at a wavy edge are. */
function outOfBox({ x, y, w, h }: Rect, p: Point): Point {
  const [left, right, top, bottom] = [p.x - x, x + w - p.x, p.y - y, y + h - p.y];
  const least = Math.min(left, right, top, bottom);
  if (least <= 0) return p;
  if (least === left || least === right) return { x: least === left ? x : x + w, y: p.y };
  return { x: p.x, y: least === top ? y : y + h };
}

/** Inches between the end of a line and a circle that it touches. */
const TOUCHING = 0.03;

/** The end of a line that may stop at the text below an event, or at a wider shape, led on to the event. */
function onCircle(circle: Rect, end: Point): Point {
  const middle = centerOf(circle);
  const radius = circle.w / 2;
  if (Math.abs(pointDistance(middle, end) - radius) < TOUCHING) return end;
  const way = unitVector({ x: end.x - middle.x, y: end.y - middle.y });
  return { x: middle.x + way.x * radius, y: middle.y + way.y * radius };
}

/** Where the text of a connector stands that was moved from the middle of the line. */
function labelBesideLine(page: Page, line: Shape): Rect | undefined {
  const { textPos = 0.5, textOffset } = line.conn ?? {};
  const text = plainTextOf(line);
  if (!text || (textPos === 0.5 && !textOffset)) return undefined;
  const lines = text.split('\n');
  const size = line.style?.char?.size ?? LETTERS;
  const w = Math.max(...lines.map(one => textWidth(one, { size }))) / 72;
  const h = (1.2 * size * lines.length) / 72;
  const { x, y } = apply(parentMatrix(page, line), labelPoint(line));
  return { x: x - w / 2, y: y - h / 2, w, h };
}
