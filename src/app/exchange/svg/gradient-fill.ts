import { apply, enlargement, invertMatrix, multiplyMatrix } from '../../core/geometry/matrix.ts';
import type { FillGradient, GradientStop, Matrix, Point } from '../../core/types/index.ts';
import { parseHexColor, rgbHex } from '../../lib/color.ts';
import { readCssColor } from '../../lib/css-color.ts';
import { rounded } from '../../lib/round.ts';
import { addressOf } from './named-by.ts';

/** Where a gradient can have its middle, in fractions of the box. */
const FOCUS: readonly (readonly [NonNullable<FillGradient['focus']>, number, number])[] = [
  ['center', 0.5, 0.5],
  ['tl', 0, 0],
  ['tr', 1, 0],
  ['bl', 0, 1],
  ['br', 1, 1],
];
/** How far each kind reaches from the middle of the box, and from a corner. */
const REACH = [
  ['path', 0.52, 1.05],
  ['radial', 0.6, 1.15],
  ['rect', 0.75, 1.2],
] as const;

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
  const length = (name: 'x1' | 'y1' | 'x2' | 'y2' | 'cx' | 'cy' | 'r', usual: number): number => {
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
  const fromGradient = multiplyMatrix(toBox, toElement);

  if (isLinear) {
    const [from, to] = [
      { x: length('x1', 0), y: length('y1', 0) },
      { x: length('x2', 1), y: length('y2', 0) },
    ];
    return linear(from, to, invertMatrix(fromGradient), stops);
  }
  const middle = apply(fromGradient, { x: length('cx', 0.5), y: length('cy', 0.5) });
  return radial(middle, length('r', 0.5) * enlargement(fromGradient), stops);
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

function linear(from: Point, to: Point, toGradient: Matrix, stops: GradientStop[]): FillGradient | undefined {
  const way = { x: to.x - from.x, y: to.y - from.y };
  const square = way.x ** 2 + way.y ** 2;
  /** How far along the gradient a point of the box lies. */
  const at = (x: number, y: number) => {
    const p = apply(toGradient, { x, y });
    return ((p.x - from.x) * way.x + (p.y - from.y) * way.y) / square;
  };
  const middle = at(0.5, 0.5);
  const [across, down] = [at(1, 0.5) - at(0, 0.5), at(0.5, 1) - at(0.5, 0)];
  const rise = Math.hypot(across, down);
  if (!(rise > 0) || !Number.isFinite(rise)) return undefined;
  const angle = (Math.atan2(down, across) * 180) / Math.PI;
  const placed = (span: number) => (pos: number) => (pos - middle) / span + 0.5;
  const isInside = stops.every(({ pos }) => Math.abs(placed(rise)(pos) - 0.5) < 0.5 + 1e-6);
  // Across a corner ours are shorter than the box: both corners keep their colours.
  const shown = within(stops, placed(isInside ? rise : Math.abs(across) + Math.abs(down)));
  return shown && { kind: 'linear', angle: rounded((angle + 360) % 360, 2), stops: shown };
}

function radial(middle: Point, radius: number, stops: GradientStop[]): FillGradient | undefined {
  const distance = ([, x, y]: (typeof FOCUS)[number]) => Math.hypot(x - middle.x, y - middle.y);
  const [focus] = FOCUS.reduce((best, one) => (distance(one) < distance(best) ? one : best));
  const reach = ([, centred, cornered]: (typeof REACH)[number]) => (focus === 'center' ? centred : cornered);
  const off = (one: (typeof REACH)[number]) => Math.abs(reach(one) - radius);
  const nearest = REACH.reduce((best, one) => (off(one) < off(best) ? one : best));
  const shown = within(stops, pos => (pos * radius) / reach(nearest));
  return shown && { kind: nearest[0], focus, stops: shown };
}

/** Stops at other places; what lies before 0 or behind 1 ends there in the colour that it has there. */
function within(stops: readonly GradientStop[], place: (pos: number) => number): GradientStop[] | undefined {
  const placed = stops.map(stop => ({ ...stop, pos: place(stop.pos) }));
  const shown = placed.filter(({ pos }) => pos > 1e-6 && pos < 1 - 1e-6);
  const edges = [colorAt(placed, 0), colorAt(placed, 1)];
  const [first, last] = edges;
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

function colorAt(stops: readonly GradientStop[], pos: number): GradientStop | undefined {
  const next = stops.findIndex(stop => stop.pos >= pos);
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
