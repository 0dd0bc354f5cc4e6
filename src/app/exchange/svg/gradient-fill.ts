import { apply, invertMatrix, multiplyMatrix } from '../../core/geometry/matrix.ts';
import type { FillGradient, GradientStop, Matrix, Point } from '../../core/types/index.ts';
import { parseHexColor, rgbHex } from '../../lib/color.ts';
import { readCssColor } from '../../lib/css-color.ts';
import { rounded } from '../../lib/round.ts';
import { addressOf } from './named-by.ts';
import { nearestGradient, type Straight } from './nearest-gradient.ts';

/**
 * The fill that looks like a gradient of an SVG drawing; nothing when it has only one colour to show. `toBox` leads from
 * the painted element's own coordinates to fractions of its shape's box.
 */
export function gradientFill(gradient: Element, element: SVGGraphicsElement, toBox: Matrix): FillGradient | undefined {
  const isLinear = gradient instanceof SVGLinearGradientElement;
  if (!isLinear && !(gradient instanceof SVGRadialGradientElement)) return undefined;
  const chain = withInherited(gradient);
  const stops = stopsIn(chain);
  const own = (name: string) => chain.find(one => one.hasAttribute(name));
  const isOnPage = own('gradientUnits')?.getAttribute('gradientUnits') === 'userSpaceOnUse';
  const length = (name: 'x1' | 'y1' | 'x2' | 'y2' | 'cx' | 'cy' | 'fx' | 'fy' | 'r', usual: number): number => {
    const holder = own(name) as unknown as Record<typeof name, SVGAnimatedLength | undefined> | undefined;
    const value = holder?.[name]?.baseVal;
    if (!value) return isOnPage ? usual * viewLength(element, name) : usual;
    if (isOnPage) return value.value;
    const isPercentage = value.unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE;
    return value.valueInSpecifiedUnits / (isPercentage ? 100 : 1);
  };

  const { x, y, width, height } = element.getBBox();
  const turned = (own('gradientTransform') as SVGGradientElement | undefined)?.gradientTransform.baseVal.consolidate();
  const { a, b, c, d, e, f } = turned?.matrix ?? new DOMMatrix();
  const toElement = multiplyMatrix(isOnPage ? [1, 0, 0, 1, 0, 0] : [width, 0, 0, height, x, y], [a, b, c, d, e, f]);
  const toGradient = invertMatrix(multiplyMatrix(toBox, toElement));

  if (isLinear) {
    const [from, to] = [
      { x: length('x1', 0), y: length('y1', 0) },
      { x: length('x2', 1), y: length('y2', 0) },
    ];
    const way = { x: to.x - from.x, y: to.y - from.y };
    const at = (x: number, y: number) => {
      const p = apply(toGradient, { x, y });
      return ((p.x - from.x) * way.x + (p.y - from.y) * way.y) / (way.x ** 2 + way.y ** 2);
    };
    const [across, down] = [at(1, 0.5) - at(0, 0.5), at(0.5, 1) - at(0.5, 0)];
    const middle = at(0.5, 0.5);
    const reach = (Math.abs(across) + Math.abs(down)) / 2;
    const spread = own('spreadMethod')?.getAttribute('spreadMethod');
    return straight({ middle, across, down }, repeated(stops, spread, middle - reach, middle + reach));
  }
  const middle = { x: length('cx', 0.5), y: length('cy', 0.5) };
  const focus = { x: own('fx') ? length('fx', 0.5) : middle.x, y: own('fy') ? length('fy', 0.5) : middle.y };
  const away = circlesAround(middle, length('r', 0.5), focus);
  const nearest = nearestGradient((x, y) => away(apply(toGradient, { x, y })));
  if (!nearest || 'across' in nearest) return nearest && straight(nearest, stops);
  const { kind, focus: corner, place } = nearest;
  const shown = within(stops, place);
  return shown && { kind, focus: corner, stops: shown };
}

/** How far a point is on its way from the focus of a radial gradient to its edge. */
function circlesAround(middle: Point, radius: number, focus: Point): (point: Point) => number {
  const off = { x: focus.x - middle.x, y: focus.y - middle.y };
  const distance = Math.hypot(off.x, off.y);
  // A focus outside of the circle counts as one at its edge.
  const inside = distance < 0.99 * radius ? 1 : (0.99 * radius) / distance;
  const [fx, fy] = [off.x * inside, off.y * inside];
  return ({ x, y }) => {
    const [dx, dy] = [x - middle.x - fx, y - middle.y - fy];
    const square = dx * dx + dy * dy;
    const along = fx * dx + fy * dy;
    const rest = radius ** 2 - fx * fx - fy * fy;
    return square === 0 ? 0 : square / (Math.sqrt(along * along + square * rest) - along);
  };
}

/** A gradient has from others what it doesn't say itself. */
function withInherited(gradient: Element): Element[] {
  const chain: Element[] = [];
  const root = gradient.getRootNode() as ShadowRoot;
  for (let at: Element | null = gradient; at && !chain.includes(at); ) {
    chain.push(at);
    const next: string = addressOf(at);
    at = next.startsWith('#') ? root.getElementById(next.slice(1)) : null;
  }
  return chain;
}

function stopsIn(chain: readonly Element[]): GradientStop[] {
  const lists = chain.map(one => [...one.children].filter(child => child instanceof SVGStopElement));
  let last = 0;
  return (lists.find(({ length }) => length > 0) ?? []).flatMap(stop => {
    const style = getComputedStyle(stop);
    const color = readCssColor(style.stopColor);
    last = Math.max(last, Math.min(1, stop.offset.baseVal));
    const transparency = 1 - (color?.alpha ?? 0) * Number(style.stopOpacity);
    return color ? { pos: last, color: color.hex, transparency } : [];
  });
}

/** What a percentage of the view is one of. */
function viewLength(element: SVGElement, name: string): number {
  const { width = 1, height = 1 } = element.ownerSVGElement?.viewBox.baseVal ?? {};
  if (name === 'r') return Math.hypot(width, height) / Math.SQRT2;
  return name.includes('x') ? width : height;
}

/** So often a gradient begins anew at most: more stripes would be too fine to be seen. */
const MOST_ROUNDS = 20;

/** The stops of a gradient between two places on its way, where it may begin anew or turn back at its end. */
function repeated(stops: GradientStop[], spread: string | null | undefined, from: number, to: number): GradientStop[] {
  const [first, last] = [Math.floor(from), Math.ceil(to)];
  if ((spread !== 'repeat' && spread !== 'reflect') || !(last - first <= MOST_ROUNDS)) return stops;
  return Array.from({ length: last - first }, (_, i) => first + i).flatMap(round =>
    spread === 'reflect' && round % 2 !== 0
      ? stops.toReversed().map(stop => ({ ...stop, pos: round + 1 - stop.pos }))
      : stops.map(stop => ({ ...stop, pos: round + stop.pos })),
  );
}

function straight({ middle, across, down }: Straight, stops: GradientStop[]): FillGradient | undefined {
  const rise = Math.hypot(across, down);
  if (!(rise > 0) || !Number.isFinite(rise)) return undefined;
  const angle = (Math.atan2(down, across) * 180) / Math.PI;
  const placed = (span: number) => (pos: number) => (pos - middle) / span + 0.5;
  const isInside = stops.every(({ pos }) => Math.abs(placed(rise)(pos) - 0.5) < 0.5 + 1e-6);
  // Across a corner ours are shorter than the box: both corners keep their colours.
  const shown = within(stops, placed(isInside ? rise : Math.abs(across) + Math.abs(down)));
  return shown && { kind: 'linear', angle: rounded((angle + 360) % 360, 2), stops: shown };
}

/** Stops at other places; what lies before 0 or behind 1 ends there in the colour that it has there. */
function within(stops: readonly GradientStop[], place: (pos: number) => number): GradientStop[] | undefined {
  const placed = stops.map(stop => ({ ...stop, pos: place(stop.pos) }));
  const shown = placed.filter(({ pos }) => pos > 1e-6 && pos < 1 - 1e-6);
  // Where several stops share a place, the last begins and the first ends.
  const first = colorAt(placed, 0, ({ pos }) => pos > 1e-6);
  const last = colorAt(placed, 1, ({ pos }) => pos >= 1 - 1e-6);
  if (!first || !last) return undefined;
  const all = [first, ...shown, last];
  if (all.every(({ color, transparency }) => color === first.color && transparency === first.transparency))
    return undefined;
  return all.map(({ pos, color, transparency = 0 }) => ({
    pos: rounded(pos, 4),
    color,
    ...(transparency > 0.001 && { transparency: rounded(transparency, 3) }),
  }));
}

function colorAt(
  stops: readonly GradientStop[],
  pos: number,
  isBehind: (stop: GradientStop) => boolean,
): GradientStop | undefined {
  const next = stops.findIndex(isBehind);
  const [before, behind] = next < 0 ? [stops.at(-1), stops.at(-1)] : [stops[next - 1] ?? stops[next], stops[next]];
  if (!before || !behind) return undefined;
  const part = behind.pos > before.pos ? (pos - before.pos) / (behind.pos - before.pos) : 0;
  const mix = (a: number, b: number) => a + (b - a) * part;
  const [from, to] = [parseHexColor(before.color), parseHexColor(behind.color)];
  return {
    pos,
    color: rgbHex(mix(from[0], to[0]), mix(from[1], to[1]), mix(from[2], to[2])),
    transparency: mix(before.transparency ?? 0, behind.transparency ?? 0),
  };
}
