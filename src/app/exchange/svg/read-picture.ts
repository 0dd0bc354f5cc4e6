import { IDENTITY, invertMatrix, multiplyMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { flattenPath, pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs, signedArea } from '../../core/geometry/polyline.ts';
import { pointsBounds, rectInside } from '../../core/geometry/rect.ts';
import type { Matrix, Point, Rect, Segments } from '../../core/types/index.ts';
import { dataUrlToBytes } from '../../lib/data-url.ts';
import { pixelSize } from '../../lib/pictures/pixel-size.ts';
import { svgPicture } from '../../lib/svg-picture.ts';
import { svgSize } from '../../lib/svg-size.ts';
import type { Clip } from './clip-window.ts';
import { ownMatrix } from './element-matrix.ts';
import { addressOf, copiedBy, namedBy } from './named-by.ts';
import type { Part } from './part.ts';

export interface SvgPicture extends Part {
  kind: 'picture';
  address: string;
  /** In the element's own coordinates. */
  box: Rect;
  /** The outline within the box that it is cut off at. */
  clip?: Segments;
  /** That outline is an ellipse. */
  isRound?: boolean;
  opacity: number;
}

/** An image element as it is shown behind clips. */
export function pictureOf(part: Part, opacity: number, clips: readonly Clip[]): SvgPicture | undefined {
  const image = part.element as SVGImageElement;
  const { x, y, width: w, height: h } = image.getBBox();
  const picture = pictureIn({ x, y, w, h }, image, outlinesIn(part.matrix, clips));
  return picture && { ...part, ...picture, opacity };
}

/** The outlines of clips in the coordinates of an element. Those of several outlines are left out: pictures have but one. */
const outlinesIn = (matrix: Matrix, clips: readonly Clip[]): Segments[] =>
  clips.flatMap(clip => (clip.length === 1 ? [transformSegs(clip[0]!, invertMatrix(matrix))] : []));

/** Whether a picture shape can be cut off as clips ask for: at upright boxes and ellipses. */
export const isCropped = ({ matrix }: Part, clips: readonly Clip[]): boolean =>
  clips.every(({ length }) => length === 1) && outlinesIn(matrix, clips).every(segs => isBox(segs) || isEllipse(segs));

function isBox(segs: Segments): boolean {
  const lines = flattenPath(segs);
  const { w, h } = pointsBounds(lines.flatMap(({ pts }) => pts));
  return lines.length === 1 && Math.abs(signedArea(lines[0]!.pts)) > 0.99 * w * h;
}

type PlacedPicture = Omit<SvgPicture, 'element' | 'matrix' | 'opacity'>;

/** A picture in the frame that is meant for it: it keeps its proportions unless it says otherwise. */
function pictureIn(frame: Rect, image: SVGImageElement, clips: readonly Segments[]): PlacedPicture | undefined {
  const address = addressOf(image);
  const { x, y, w, h } = frame;
  if (!address || !(w > 0 && h > 0)) return undefined;
  const { align, meetOrSlice } = image.preserveAspectRatio.baseVal;
  const size = align === SVGPreserveAspectRatio.SVG_PRESERVEASPECTRATIO_NONE ? undefined : naturalSize(address);
  let box = frame;
  if (size && size.w > 0 && size.h > 0) {
    const fills = meetOrSlice === SVGPreserveAspectRatio.SVG_MEETORSLICE_SLICE;
    const scale = (fills ? Math.max : Math.min)(w / size.w, h / size.h);
    const [across, down] = [size.w * scale, size.h * scale];
    // The ways to align are counted row by row.
    const place = align - SVGPreserveAspectRatio.SVG_PRESERVEASPECTRATIO_XMINYMIN;
    const [left, top] = [((w - across) * (place % 3)) / 2, ((h - down) * Math.floor(place / 3)) / 2];
    box = { x: x + left, y: y + top, w: across, h: down };
  }
  const seen = seenPart(box, [boxOutline(frame), ...clips]);
  return seen && { kind: 'picture', address, box, ...seen };
}

const boxOutline = ({ x, y, w, h }: Rect): Segments =>
  polylineToSegs(
    [x, x + w, x + w, x].map((x, i) => ({ x, y: i < 2 ? y : y + h })),
    true,
  );

/** The part of a picture that outlines let through, nothing when there is none. */
function seenPart(box: Rect, outlines: readonly Segments[]): Pick<SvgPicture, 'clip' | 'isRound'> | undefined {
  const nearly = 1e-5 * Math.max(box.w, box.h);
  let place = box;
  let clip: Segments | undefined;
  for (const outline of outlines) {
    const around = pathBounds(outline);
    if (!around) continue;
    const isWithin = rectInside(around, place, nearly);
    if (rectInside(place, around, nearly) && !(isWithin && isEllipse(outline))) continue;
    const [x, y] = [Math.max(place.x, around.x), Math.max(place.y, around.y)];
    const [right, bottom] = [
      Math.min(place.x + place.w, around.x + around.w),
      Math.min(place.y + place.h, around.y + around.h),
    ];
    if (right - x <= nearly || bottom - y <= nearly) return undefined;
    clip = isWithin ? outline : boxOutline({ x, y, w: right - x, h: bottom - y });
    place = { x, y, w: right - x, h: bottom - y };
  }
  return clip ? { clip, isRound: isEllipse(clip) } : {};
}

function isEllipse(segs: Segments): boolean {
  const { x, y, w, h } = pathBounds(segs)!;
  const isOnEdge = (p: Point) => Math.abs(Math.hypot((2 * (p.x - x)) / w - 1, (2 * (p.y - y)) / h - 1) - 1) < 0.02;
  return segs.every(seg => seg[0] !== 1) && flattenPath(segs, w / 100).every(({ pts }) => pts.every(isOnEdge));
}

function naturalSize(address: string): { w: number; h: number } | undefined {
  const svg = svgPicture(address);
  if (svg) return svgSize(svg);
  const bytes = dataUrlToBytes(address)?.bytes;
  return bytes && pixelSize(bytes);
}

/** The picture that an outline is filled with, as some programs write all pictures; nothing for a texture. */
export function pictureFill(
  part: Part,
  segs: Segments,
  fill: string,
  opacity: number,
  clips: readonly Clip[],
): SvgPicture | undefined {
  const pattern = namedBy(part.element, fill);
  const around = pathBounds(segs);
  if (!(pattern instanceof SVGPatternElement) || !around || pattern.hasAttribute('viewBox')) return undefined;
  const [shown, ...others] = pattern.children;
  const image = shown && (copiedBy(shown) ?? shown);
  if (!(image instanceof SVGImageElement) || others.length > 0) return undefined;

  const isInBox = pattern.patternContentUnits.baseVal === SVGUnitTypes.SVG_UNIT_TYPE_OBJECTBOUNDINGBOX;
  const toBox = multiplyMatrix(translateMatrix(around.x, around.y), scaleMatrix(around.w, around.h));
  const toElement = multiplyMatrix(isInBox ? toBox : IDENTITY, ownMatrix(shown!));
  const [x, y, w, h] = [image.x, image.y, image.width, image.height].map(({ baseVal }) => baseVal.value);
  const matrix = multiplyMatrix(part.matrix, toElement);
  const outlines = [transformSegs(segs, invertMatrix(toElement)), ...outlinesIn(matrix, clips)];
  const picture = pictureIn({ x: x!, y: y!, w: w!, h: h! }, image, outlines);
  const placed = picture && pathBounds(boxOutline(picture.box), toElement)!;
  if (!placed || (placed.w < 0.99 * around.w && placed.h < 0.99 * around.h)) return undefined;
  return { ...picture, element: image, matrix, opacity };
}
