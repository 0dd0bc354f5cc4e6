import { multiplyMatrix } from '../../core/geometry/matrix.ts';
import { parsePath, transformSegs } from '../../core/geometry/path.ts';
import type { Matrix, Rect, Segments } from '../../core/types/index.ts';
import { type CssColor, readCssColor } from '../../lib/css-color.ts';
import type { Clip } from './cut-outline.ts';
import { UNSEEN } from './expand-uses.ts';
import { readText, type SvgText, separateTexts } from './read-svg-text.ts';

interface Part {
  element: SVGGraphicsElement;
  /** From the element's own coordinates to those of the drawing's view box. */
  matrix: Matrix;
}

export interface SvgStroke {
  color: CssColor;
  /** In the element's own coordinates, as the dashes are. */
  width: number;
  dashes: number[];
  cap: string;
  join: string;
  /** The width doesn't grow with the element. */
  fixed: boolean;
}

export interface SvgOutline extends Part {
  kind: 'outline';
  segs: Segments;
  fill?: CssColor;
  /** How much of any fill is seen, 0..1. */
  fillOpacity: number;
  stroke?: SvgStroke;
  evenOdd: boolean;
  /** What it is cut off at, in the coordinates of the view box. */
  clips: readonly Clip[];
}

export interface SvgPicture extends Part {
  kind: 'picture';
  address: string;
  /** In the element's own coordinates. */
  box: Rect;
  /** The outline that it is cut off at, in the same coordinates. */
  clip?: Segments;
  /** That outline is an ellipse. */
  isRound?: boolean;
  opacity: number;
}

export type SvgPart = SvgOutline | SvgPicture | (SvgText & Part);

export interface SvgReading {
  /** The colour that stands for a gradient, of all that it has. */
  ofGradient: (colors: readonly CssColor[]) => CssColor | undefined;
}

/** What a laid out drawing shows, back to front. */
export function readSvg(root: SVGSVGElement, reading: SvgReading): SvgPart[] {
  const parts: SvgPart[] = [];
  separateTexts(root);
  const toView = root.getScreenCTM()?.inverse();
  if (!toView) return parts;
  const outward = matrixOf(toView);
  const paint = painter(root, reading);

  const walk = (element: Element, above: number, around: readonly Clip[]): void => {
    if (UNSEEN.has(element.localName) || !(element instanceof SVGElement)) return;
    // Letters of the editor's own drawings that stand there once more, in another colour.
    if (element.hasAttribute('data-again')) return;
    const style = getComputedStyle(element);
    if (style.display === 'none') return;
    const opacity = above * Number(style.opacity);
    const part = element instanceof SVGGraphicsElement && element !== root ? partOf(element) : undefined;
    const clip = part && clipOf(part, style.clipPath);
    const clips = clip ? [...around, clip] : around;
    const isSeen = style.visibility === 'visible' && part !== undefined;
    if (element.localName === 'text') {
      if (isSeen) parts.push({ ...part, ...readText(element as SVGTextElement, opacity, paint) });
      return;
    }
    if (element.localName === 'image') {
      const picture = isSeen && pictureOf(part, opacity);
      if (picture) parts.push(picture);
      return;
    }
    const segs = isSeen ? outlineOf(element) : [];
    if (part && segs.length > 1) {
      const fillOpacity = opacity * Number(style.fillOpacity);
      const fill = element.localName === 'line' ? undefined : paint(style.fill, fillOpacity);
      const stroke = strokeOf(style, opacity, paint);
      if (fill || stroke)
        parts.push({
          kind: 'outline',
          ...part,
          segs,
          fill,
          fillOpacity,
          stroke,
          evenOdd: style.fillRule === 'evenodd',
          clips,
        });
    }
    for (const child of element.children) walk(child, opacity, clips);
  };

  const partOf = (element: SVGGraphicsElement): Part | undefined => {
    const toScreen = element.getScreenCTM();
    return toScreen ? { element, matrix: multiplyMatrix(outward, matrixOf(toScreen)) } : undefined;
  };

  walk(root, 1, []);
  return parts;
}

const matrixOf = ({ a, b, c, d, e, f }: DOMMatrixReadOnly): Matrix => [a, b, c, d, e, f];

/** Gives the colour of a fill or stroke as the web engine states it; nothing when there is nothing to see. */
export type Paint = (value: string, opacity: number) => CssColor | undefined;

function painter(root: SVGSVGElement, { ofGradient }: SvgReading): Paint {
  const gradients = new Map<string, CssColor | undefined>();
  const gradientColor = (id: string): CssColor | undefined => {
    if (!gradients.has(id)) gradients.set(id, ofGradient(stopsOf(root, id)));
    return gradients.get(id);
  };
  return (value, opacity) => {
    const reference = referenceIn(value);
    const color = reference === undefined ? readCssColor(value) : gradientColor(reference);
    const alpha = (color?.alpha ?? 0) * opacity;
    return alpha > 0.002 ? { hex: color!.hex, alpha } : undefined;
  };
}

/** The id in a value such as `url("#a")`. */
const referenceIn = (value: string): string | undefined => /^url\(["']?#([^"')]+)["']?\)/.exec(value)?.[1];

/** The element of the same drawing that a value such as `url("#a")` names. */
export function namedBy(element: Element, value: string): Element | null {
  const id = referenceIn(value);
  const root = element.getRootNode();
  return id !== undefined && root instanceof ShadowRoot ? root.getElementById(id) : null;
}

/** The colours of a gradient, which may have them from another; of a pattern the one that lies behind it. */
function stopsOf(root: SVGSVGElement, id: string): CssColor[] {
  const seen = new Set<Element>();
  let gradient = root.querySelector(`[id="${CSS.escape(id)}"]`);
  if (gradient?.localName === 'pattern') {
    const ground = gradient.querySelector('rect');
    const color = ground && readCssColor(getComputedStyle(ground).fill);
    return color ? [color] : [];
  }
  while (gradient && !seen.has(gradient)) {
    seen.add(gradient);
    const stops = [...gradient.children].filter(({ localName }) => localName === 'stop');
    if (stops.length > 0)
      return stops.flatMap(stop => {
        const style = getComputedStyle(stop);
        const color = readCssColor(style.stopColor);
        return color ? [{ hex: color.hex, alpha: color.alpha * Number(style.stopOpacity) }] : [];
      });
    const next = gradient.getAttribute('href') ?? gradient.getAttribute('xlink:href');
    gradient = next?.startsWith('#') ? root.querySelector(`[id="${CSS.escape(next.slice(1))}"]`) : null;
  }
  return [];
}

function strokeOf(style: CSSStyleDeclaration, opacity: number, paint: Paint): SvgStroke | undefined {
  const width = Number.parseFloat(style.strokeWidth);
  const color = width > 0 ? paint(style.stroke, opacity * Number(style.strokeOpacity)) : undefined;
  return (
    color && {
      color,
      width,
      dashes: style.strokeDasharray === 'none' ? [] : style.strokeDasharray.split(/[\s,]+/).map(Number.parseFloat),
      cap: style.strokeLinecap,
      join: style.strokeLinejoin,
      fixed: style.getPropertyValue('vector-effect') === 'non-scaling-stroke',
    }
  );
}

/** The clip that an element names, in the coordinates of the view box. */
function clipOf({ element, matrix }: Part, value: string): Clip | undefined {
  const named = namedBy(element, value);
  if (!(named instanceof SVGClipPathElement)) return undefined;
  // Lengths may also be parts of the element's box, which hardly anybody writes.
  if (named.clipPathUnits.baseVal !== SVGUnitTypes.SVG_UNIT_TYPE_USERSPACEONUSE) return undefined;
  const outlines = [...named.children].flatMap(child => {
    const own = child instanceof SVGGraphicsElement ? child.transform.baseVal.consolidate()?.matrix : undefined;
    const segs = outlineOf(child);
    return segs.length > 1 ? [transformSegs(segs, own ? multiplyMatrix(matrix, matrixOf(own)) : matrix)] : [];
  });
  return outlines.length > 0 ? outlines : undefined;
}

function pictureOf(part: Part, opacity: number): SvgPicture | undefined {
  const image = part.element as SVGImageElement;
  const address = image.getAttribute('href') ?? image.getAttribute('xlink:href') ?? '';
  const { x, y, width: w, height: h } = image.getBBox();
  if (!address || !(w > 0 && h > 0)) return undefined;
  const [cut] = namedBy(image, getComputedStyle(image).clipPath)?.children ?? [];
  const clip = cut && outlineOf(cut);
  const isRound = cut && /^(circle|ellipse)$/.test(cut.localName);
  return { kind: 'picture', ...part, address, box: { x, y, w, h }, opacity, ...(clip?.length && { clip, isRound }) };
}

/** The outline of an element that is drawn; empty for any other. */
function outlineOf(element: Element): Segments {
  if (element instanceof SVGPathElement) return parsePath(element.getAttribute('d') ?? '');
  if (element instanceof SVGPolylineElement || element instanceof SVGPolygonElement) {
    const points = Array.from(element.points, ({ x, y }) => `${x} ${y}`);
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
    return value === 'auto' || value === '' ? undefined : element[name].baseVal.value || Number.parseFloat(value);
  };
  const [rx, ry] = [given('rx'), given('ry')];
  return [Math.min(rx ?? ry ?? 0, w / 2), Math.min(ry ?? rx ?? 0, h / 2)];
}

function roundedBox(x: number, y: number, w: number, h: number, rx: number, ry: number): Segments {
  if (!(rx > 0 && ry > 0)) return parsePath(`M${x} ${y}h${w}v${h}h${-w}Z`);
  const corner = (dx: number, dy: number) => `a${rx} ${ry} 0 0 1 ${dx} ${dy}`;
  return parsePath(
    `M${x + rx} ${y}h${w - 2 * rx}${corner(rx, ry)}v${h - 2 * ry}${corner(-rx, ry)}` +
      `h${2 * rx - w}${corner(-rx, -ry)}v${2 * ry - h}${corner(rx, -ry)}Z`,
  );
}

function ellipse(cx: number, cy: number, rx: number, ry = rx): Segments {
  if (!(rx > 0 && ry > 0)) return [];
  const half = (width: number) => `a${rx} ${ry} 0 1 1 ${width} 0`;
  return parsePath(`M${cx - rx} ${cy}${half(2 * rx)}${half(-2 * rx)}Z`);
}
