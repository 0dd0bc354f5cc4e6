/*
 * Reads an SVG text and adds its texts, pictures and outlines to a page as shapes. The cleaned
 * drawing is laid out first, because fills, lines and markers are looked up with getComputedStyle,
 * and it is removed again once the shapes are made or reading fails. One matrix leads from view
 * box units to inches on the page; joined with the matrix of a part, it gives position, size, turn
 * and line weight. Page and document are changed in place, so the caller passes drafts.
 */
import { holesTurned } from '../../core/geometry/even-odd.ts';
import {
  apply,
  applyToVector,
  enlargement,
  multiplyMatrix,
  scaleMatrix,
  translateMatrix,
} from '../../core/geometry/matrix.ts';
import { pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { activeLayers } from '../../core/model/active-layers.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import type {
  Doc,
  FillGradient,
  FillStyle,
  LineStyle,
  Matrix,
  Page,
  Rect,
  Segments,
  Shape,
  Style,
} from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { CssColor } from '../../lib/css-color.ts';
import { rounded } from '../../lib/round.ts';
import { svgSize } from '../../lib/svg-size.ts';
import { dashUnit, nearestPattern } from '../../render/line-patterns.ts';
import { keepPicture } from '../../ui/add-picture.ts';
import { straightLine } from '../straight-line.ts';
import { cleanSvg } from './clean-svg.ts';
import type { Clip } from './clip-window.ts';
import { cutLine } from './cut-line.ts';
import { cutOutline } from './cut-outline.ts';
import { expandUses } from './expand-uses.ts';
import { gradientFill } from './gradient-fill.ts';
import { layOutSvg } from './lay-out-svg.ts';
import { arrowFor, toTips } from './markers.ts';
import { namedBy } from './named-by.ts';
import type { SvgPicture } from './read-picture.ts';
import { readSvg, type SvgOutline, type SvgStroke } from './read-svg.ts';
import { textShapes } from './text-shape.ts';
import { viewBoxPlace } from './view-box-place.ts';

/** A shape that still lacks its id and its place in the drawing. */
type NewShape = Omit<Shape, 'id'>;

/** The smallest extent of an outline and of a picture in inches. */
const LEAST = 0.001;
const LEAST_PICTURE = 0.05;

/**
 * Adds what an SVG text shows in a rectangle of a draft page as shapes. Gives their ids, back to front; the caller puts them
 * into the page's tree.
 */
export function svgToShapes(doc: Doc, page: Page, text: string, place: Rect, parent?: string): string[] {
  const root = cleanSvg(text);
  if (!root) throw new Error('This file is not an SVG drawing Orvandel can read.');
  const size = svgSize(root);
  const [x, y, w, h] = size.vb;
  // Has to read preserveAspectRatio before it is overwritten below. The rectangle already has the
  // fitted proportions, so the layout must not fit the drawing a second time: hence 'none'.
  const rect = viewBoxPlace(place, size, root.getAttribute('preserveAspectRatio'));
  expandUses(root);
  root.setAttribute('viewBox', `${x} ${y} ${w} ${h}`);
  root.setAttribute('preserveAspectRatio', 'none');
  const scale = scaleMatrix(rect.w / w, rect.h / h);
  // Read from the right: the corner of the view box goes to zero, units become inches, then the
  // result moves to its place. With the view box 10 10 20 20 and a rectangle of 4 by 4 at (1, 2),
  // the point (30, 30) becomes (20, 20), (4, 4) and at last (5, 6).
  const toPage = multiplyMatrix(translateMatrix(rect.x, rect.y), multiplyMatrix(scale, translateMatrix(-x, -y)));
  const layers = activeLayers({ layers: plain(page.layers) });

  // The drawing must stay laid out until the last shape is built, since gradientOf and lineStyle
  // still ask for computed styles.
  const remove = layOutSvg(root, rect);
  try {
    const parts = readSvg(root, { ofGradient: visibleColor });
    const clips = new Map<Clip, Clip>();
    /** The same record each time, so that what is known of it is kept. */
    const onPage = (clip: Clip): Clip => {
      const known = clips.get(clip) ?? clip.map(outline => transformSegs(outline, toPage));
      clips.set(clip, known);
      return known;
    };
    const shapes = parts.flatMap((part): NewShape[] => {
      const matrix = multiplyMatrix(toPage, part.matrix);
      if (part.kind === 'text') return textShapes(part, matrix);
      const shape =
        part.kind === 'picture'
          ? pictureShape(doc, part, matrix)
          : outlineShape(part, matrix, toPage, part.clips.map(onPage));
      return shape ? [shape] : [];
    });
    // Shapes enter the page after the last part has been converted: a failure before this leaves
    // page.shapes as it was, and parts that give no shape use up no id.
    return shapes.map(shape => {
      const id = nextShapeId(doc);
      page.shapes[id] = { id, ...shape, ...(parent !== undefined && { parent }), ...(layers.length > 0 && { layers }) };
      return id;
    });
  } finally {
    remove();
  }
}

/** Hatchings have no colour behind their lines: what lies there, such as a text, can still be seen. */
const HATCHED: CssColor = { hex: '#808080', alpha: 0.3 };

/** The first colour of a gradient that can be seen. */
const visibleColor = (colors: readonly CssColor[]): CssColor =>
  colors.find(({ alpha }) => alpha > 0) ?? colors[0] ?? HATCHED;

/** The gradient with which an outline with these bounds on the page is filled, or its line drawn. */
function gradientOf({ element }: SvgOutline, of: 'fill' | 'stroke', matrix: Matrix, { x, y, w, h }: Rect) {
  const named = namedBy(element, getComputedStyle(element)[of]);
  // Gradients are placed in a box that runs from 0 to 1 both ways. For bounds of 4 by 2 at (2, 1),
  // the point (4, 2) becomes (0.5, 0.5). LEAST keeps a flat outline from dividing by zero.
  const toBox = multiplyMatrix(scaleMatrix(1 / Math.max(LEAST, w), 1 / Math.max(LEAST, h)), translateMatrix(-x, -y));
  return named ? gradientFill(named, element, multiplyMatrix(toBox, matrix)) : undefined;
}

/**
 * A solid fill takes its transparency from the alpha of its colour. With a gradient, fillOpacity
 * counts instead, because the colour beside it is just one that was picked to represent the
 * gradient.
 */
function fillStyle(part: SvgOutline, matrix: Matrix, bounds: Rect): FillStyle {
  const { fill, fillOpacity: alpha } = part;
  if (!fill) return { type: 'none' };
  const gradient = gradientOf(part, 'fill', matrix, bounds);
  if (!gradient) return { type: 'solid', color: fill.hex, ...transparencyOf(fill) };
  return { type: 'gradient', color: fill.hex, gradient, ...transparencyOf({ alpha }) };
}

/**
 * Clips are on the page already, so the outline is brought there before it is cut. Gives undefined
 * if no bounds are left, for example because the clips took everything away.
 */
function outlineShape(part: SvgOutline, matrix: Matrix, toPage: Matrix, clips: readonly Clip[]): NewShape | undefined {
  const { element, fill, stroke, evenOdd } = part;
  const segs = fill || !stroke ? part.segs : toTips(part.segs, element, stroke.width);
  const whole = transformSegs(evenOdd && fill ? holesTurned(segs) : segs, matrix);
  const area = fill && clips.length > 0 ? cutOutline(whole, clips) : whole;
  const edge = stroke && clips.length > 0 ? cutLine(whole, clips) : whole;
  const bounds = pathBounds(fill ? area : edge);
  if (!bounds) return undefined;
  // Compares identity: without clips, both are the same object and one path can carry fill and
  // line. Once they were cut apart, each needs a path of its own.
  const isOne = !fill || !stroke || area === edge;
  const paths = isOne
    ? [{ segs: fill ? area : edge, fill: Boolean(fill), stroke: Boolean(stroke) }]
    : // There is no line where something was cut off.
      [
        { segs: area, fill: true, stroke: false },
        { segs: edge, fill: false, stroke: true },
      ];
  const along = stroke && gradientOf(part, 'stroke', matrix, bounds);
  // A fixed stroke keeps its width whatever the part's own matrix does, so it grows with the
  // drawing as a whole.
  const style: Style = {
    fill: fillStyle(part, matrix, bounds),
    line: stroke ? lineStyle(stroke, element, enlargement(stroke.fixed ? toPage : matrix), along) : { pattern: 0 },
  };
  // An outline without fill may be a plain straight line, which straightLine turns into a shape of
  // its own kind; anything else becomes a path, and a rect is then called 'Rect'.
  return (
    (fill ? undefined : straightLine(edge, style.line!)) ?? {
      kind: 'shape',
      name: element.localName === 'path' ? 'Shape' : element.localName.replace(/^./, first => first.toUpperCase()),
      ...boxOf(paths, bounds),
      style,
    }
  );
}

/**
 * A shape is placed by its middle, and its path runs from 0 to 1 within its box. Bounds of 4 by 2
 * at (2, 1) give the middle (4, 2), and the point (6, 3) becomes (1, 1).
 */
function boxOf(paths: readonly { segs: Segments; fill: boolean; stroke: boolean }[], { x, y, w, h }: Rect) {
  const [width, height] = [Math.max(LEAST, w), Math.max(LEAST, h)];
  const toBox = multiplyMatrix(scaleMatrix(1 / width, 1 / height), translateMatrix(-x, -y));
  return {
    x: x + width / 2,
    y: y + height / 2,
    w: width,
    h: height,
    geom: { t: 'path' as const, paths: paths.map(path => ({ ...path, segs: transformSegs(path.segs, toBox) })) },
  };
}

/**
 * Opaque colours get no entry at all; an alpha of 0.3 gives a transparency of 0.7.
 */
const transparencyOf = ({ alpha }: Pick<CssColor, 'alpha'>) =>
  alpha < 0.999 ? { transparency: rounded(1 - alpha, 3) } : {};

const CAPS: Record<string, LineStyle['cap']> = { round: 'round', square: 'square' };

function lineStyle(stroke: SvgStroke, element: Element, scale: number, along?: FillGradient): LineStyle {
  const { color, opacity, width, dashes, cap } = stroke;
  // Lines have no round ones.
  const gradient = along?.kind === 'linear' ? { angle: along.angle, stops: along.stops } : undefined;
  // Markers are inherited in SVG, so the computed style also finds those set on a group around the
  // element.
  const { markerStart, markerEnd } = getComputedStyle(element);
  const [beginArrow, endArrow] = [markerStart, markerEnd].map(marker => arrowFor(namedBy(element, marker)));
  // From inches to points, 72 to the inch: a width of 2 at a scale of 1/96 gives 1.5. The dash
  // unit below depends on this weight.
  const weight = Math.max(0.1, rounded(width * scale * 72, 2));
  return {
    color: color.hex,
    weight,
    pattern: nearestPattern(dashes.map(dash => (dash * scale) / dashUnit(weight))),
    cap: CAPS[cap] ?? 'flat',
    ...(gradient && { gradient }),
    ...transparencyOf(gradient ? { alpha: opacity } : color),
    ...(beginArrow && { beginArrow }),
    ...(endArrow && { endArrow }),
  };
}

function pictureShape(doc: Doc, picture: SvgPicture, matrix: Matrix): NewShape | undefined {
  const { address, box: whole, clip, isRound, opacity } = picture;
  // Takes pictures that are contained in the file as data, such as data:image/png. Other addresses
  // give no shape.
  const mime = /^data:(image\/[\w.+-]+)/i.exec(address.trim())?.[1];
  if (!mime) return undefined;
  const box = (clip && pathBounds(clip)) || whole;
  // Shares of the whole picture cut off at each side: of a width of 10 from 0, a box from 2 to 7
  // leaves l at 0.2 and r at 0.3.
  const crop = {
    l: (box.x - whole.x) / whole.w,
    t: (box.y - whole.y) / whole.h,
    r: (whole.x + whole.w - box.x - box.w) / whole.w,
    b: (whole.y + whole.h - box.y - box.h) / whole.h,
  };
  const ahead = applyToVector(matrix, { x: 1, y: 0 });
  const across = Math.hypot(ahead.x, ahead.y) || 1e-9;
  // The determinant is the factor by which areas grow, so divided by the growth across it gives
  // the growth down. Scaled by 2 and -3, it is -6: the height grows by 3, and the sign tells that
  // the picture is mirrored.
  const turned = matrix[0] * matrix[3] - matrix[1] * matrix[2];
  // Angles count against the clock while y runs down, hence the minus: a picture whose x axis
  // points down has -90, stored as 270.
  const angle = rounded((-Math.atan2(ahead.y, ahead.x) * 180) / Math.PI, 3);
  const middle = apply(matrix, { x: box.x + box.w / 2, y: box.y + box.h / 2 });
  return {
    kind: 'image',
    name: 'Picture',
    ...middle,
    w: Math.max(LEAST_PICTURE, box.w * across),
    h: Math.max(LEAST_PICTURE, (box.h * Math.abs(turned)) / across),
    ...(angle && { angle: (angle + 360) % 360 }),
    ...(turned < 0 && { flipY: true }),
    geom: { t: 'none' },
    image: {
      asset: keepPicture(doc, address.trim(), mime, 'Picture'),
      ...(box !== whole && { crop }),
      ...(isRound && { round: true }),
      ...(opacity < 0.999 && { transparency: rounded(1 - opacity, 3) }),
    },
    style: { fill: { type: 'none' }, line: { pattern: 0 } },
  };
}
