/*
 * Writes basic SVG shapes as path text and has parsePath read it, so that all outlines come out as
 * the same kind of segments. Lengths are base values in user units, with animation left out.
 * Coordinates stay the element's own: its transform is not applied here.
 */
import { parsePath } from '../../core/geometry/path.ts';
import type { Segments } from '../../core/types/index.ts';

/** The outline of an element that is drawn; empty for any other. */
export function outlineOf(element: Element): Segments {
  if (element instanceof SVGPathElement) return parsePath(element.getAttribute('d') ?? '');
  if (element instanceof SVGPolylineElement || element instanceof SVGPolygonElement) {
    const points = Array.from(element.points, ({ x, y }) => `${x} ${y}`);
    // Points 0,0 and 10,0 become "M0 0L10 0"; a single point draws nothing.
    return parsePath(points.length > 1 ? `M${points.join('L')}${element.localName === 'polygon' ? 'Z' : ''}` : '');
  }
  const length = (value: SVGAnimatedLength) => value.baseVal.value;
  if (element instanceof SVGLineElement) {
    const [x1, y1, x2, y2] = [element.x1, element.y1, element.x2, element.y2].map(length);
    return parsePath(`M${x1} ${y1}L${x2} ${y2}`);
  }
  if (element instanceof SVGRectElement) {
    const [x, y, w, h] = [element.x, element.y, element.width, element.height].map(length) as [
      number,
      number,
      number,
      number,
    ];
    const [rx, ry] = radiiOf(element, w, h);
    return w > 0 && h > 0 ? roundedBox(x, y, w, h, rx, ry) : [];
  }
  if (element instanceof SVGCircleElement) return ellipse(length(element.cx), length(element.cy), length(element.r));
  if (element instanceof SVGEllipseElement) {
    const [rx, ry] = [length(element.rx), length(element.ry)];
    return ellipse(length(element.cx), length(element.cy), rx, ry);
  }
  return [];
}

/** Either radius of a corner follows the other where it isn't given. */
function radiiOf(element: SVGRectElement, w: number, h: number): [number, number] {
  const given = (name: 'rx' | 'ry') => {
    const value = getComputedStyle(element).getPropertyValue(name);
    // A radius set only in a style sheet leaves the attribute's value at 0, so the computed style
    // is read instead.
    return value === 'auto' || value === '' ? undefined : element[name].baseVal.value || Number.parseFloat(value);
  };
  const [rx, ry] = [given('rx'), given('ry')];
  // A missing radius follows the other before either is limited: rx 8 alone in a box of 10 by 40
  // gives 5 and 8.
  return [Math.min(rx ?? ry ?? 0, w / 2), Math.min(ry ?? rx ?? 0, h / 2)];
}

function roundedBox(x: number, y: number, w: number, h: number, rx: number, ry: number): Segments {
  if (!(rx > 0 && ry > 0)) return parsePath(`M${x} ${y}h${w}v${h}h${-w}Z`);
  const corner = (dx: number, dy: number) => `a${rx} ${ry} 0 0 1 ${dx} ${dy}`;
  // Begins behind the top left corner and runs clockwise; at the largest radius the straight parts
  // have length 0.
  return parsePath(
    `M${x + rx} ${y}h${w - 2 * rx}${corner(rx, ry)}v${h - 2 * ry}${corner(-rx, ry)}` +
      `h${2 * rx - w}${corner(-rx, -ry)}v${2 * ry - h}${corner(rx, -ry)}Z`,
  );
}

function ellipse(cx: number, cy: number, rx: number, ry = rx): Segments {
  if (!(rx > 0 && ry > 0)) return [];
  // Two half arcs are needed, since an arc that ends where it begins draws nothing. With cx 10 and
  // rx 5 they run from 5 to 15 and back.
  const half = (width: number) => `a${rx} ${ry} 0 1 1 ${width} 0`;
  return parsePath(`M${cx - rx} ${cy}${half(2 * rx)}${half(-2 * rx)}Z`);
}
