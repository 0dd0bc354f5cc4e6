import { IDENTITY, invertMatrix, multiplyMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import type { Rect, Segments } from '../../core/types/index.ts';
import { dataUrlToBytes } from '../../lib/data-url.ts';
import { pixelSize } from '../../lib/pictures/pixel-size.ts';
import { svgPicture } from '../../lib/svg-picture.ts';
import { svgSize } from '../../lib/svg-size.ts';
import { ownMatrix } from './element-matrix.ts';
import { outlineOf } from './element-outline.ts';
import { namedBy } from './named-by.ts';
import type { Part } from './read-svg.ts';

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

const addressOf = (element: Element): string =>
  element.getAttribute('href') ?? element.getAttribute('xlink:href') ?? '';

const isRounded = (element: Element | undefined): boolean => /^(circle|ellipse)$/.test(element?.localName ?? '');

/** An image element as it is shown. */
export function pictureOf(part: Part, opacity: number): SvgPicture | undefined {
  const image = part.element as SVGImageElement;
  const { x, y, width: w, height: h } = image.getBBox();
  const [cut] = namedBy(image, getComputedStyle(image).clipPath)?.children ?? [];
  const clip = cut && outlineOf(cut);
  const picture = pictureIn({ x, y, w, h }, image);
  return picture && { ...part, ...picture, opacity, ...(clip?.length && { clip, isRound: isRounded(cut) }) };
}

/** A picture in the frame that is meant for it: it keeps its proportions unless it says otherwise. */
function pictureIn(
  frame: Rect,
  image: SVGImageElement,
): Pick<SvgPicture, 'kind' | 'address' | 'box' | 'clip'> | undefined {
  const address = addressOf(image);
  const { x, y, w, h } = frame;
  if (!address || !(w > 0 && h > 0)) return undefined;
  const { align, meetOrSlice } = image.preserveAspectRatio.baseVal;
  const size = align === SVGPreserveAspectRatio.SVG_PRESERVEASPECTRATIO_NONE ? undefined : naturalSize(address);
  if (!size || !(size.w > 0 && size.h > 0)) return { kind: 'picture', address, box: frame };
  const fills = meetOrSlice === SVGPreserveAspectRatio.SVG_MEETORSLICE_SLICE;
  const scale = (fills ? Math.max : Math.min)(w / size.w, h / size.h);
  // The ways to align are counted row by row.
  const place = align - SVGPreserveAspectRatio.SVG_PRESERVEASPECTRATIO_XMINYMIN;
  const [across, down] = [size.w * scale, size.h * scale];
  const box = {
    x: x + ((w - across) * (place % 3)) / 2,
    y: y + ((h - down) * Math.floor(place / 3)) / 2,
    w: across,
    h: down,
  };
  const corners = [x, x + w, x + w, x].map((x, i) => ({ x, y: i < 2 ? y : y + h }));
  return { kind: 'picture', address, box, ...(fills && { clip: polylineToSegs(corners, true) }) };
}

function naturalSize(address: string): { w: number; h: number } | undefined {
  const svg = svgPicture(address);
  if (svg) return svgSize(svg);
  const bytes = dataUrlToBytes(address)?.bytes;
  return bytes && pixelSize(bytes);
}

/** The picture that an outline is filled with, as some programs write all pictures; nothing for a texture. */
export function pictureFill(part: Part, segs: Segments, fill: string, opacity: number): SvgPicture | undefined {
  const pattern = namedBy(part.element, fill);
  const around = pathBounds(segs);
  if (!(pattern instanceof SVGPatternElement) || !around || pattern.hasAttribute('viewBox')) return undefined;
  const [shown, ...others] = pattern.children;
  const image = shown?.localName === 'use' ? namedBy(part.element, `url(${addressOf(shown)})`) : shown;
  if (!(image instanceof SVGImageElement) || others.length > 0) return undefined;

  const isInBox = pattern.patternContentUnits.baseVal === SVGUnitTypes.SVG_UNIT_TYPE_OBJECTBOUNDINGBOX;
  const toBox = multiplyMatrix(translateMatrix(around.x, around.y), scaleMatrix(around.w, around.h));
  const toElement = multiplyMatrix(isInBox ? toBox : IDENTITY, ownMatrix(shown!));
  const [x, y, w, h] = [image.x, image.y, image.width, image.height].map(({ baseVal }) => baseVal.value);
  const picture = pictureIn({ x: x!, y: y!, w: w!, h: h! }, image);
  if (!picture) return undefined;
  const { box } = picture;
  const placed = pathBounds(polylineToSegs([box, { x: box.x + box.w, y: box.y + box.h }]), toElement)!;
  if (placed.w < 0.99 * around.w && placed.h < 0.99 * around.h) return undefined;
  return {
    ...picture,
    element: image,
    matrix: multiplyMatrix(part.matrix, toElement),
    clip: transformSegs(segs, invertMatrix(toElement)),
    isRound: isRounded(part.element),
    opacity,
  };
}
