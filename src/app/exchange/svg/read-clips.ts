import { multiplyMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import type { Matrix } from '../../core/types/index.ts';
import { readCssColor } from '../../lib/css-color.ts';
import type { Clip } from './clip-window.ts';
import { ownMatrix } from './element-matrix.ts';
import { outlineOf } from './element-outline.ts';
import { copiedBy, namedBy } from './named-by.ts';
import type { Part } from './read-svg.ts';

/** What an element is cut off at by its clip path and its mask, in the coordinates of the view box. */
export function clipsOf({ element, matrix }: Part, { clipPath, mask }: CSSStyleDeclaration): Clip[] {
  const named = [clipPath, mask].map(value => namedBy(element, value));
  return named.flatMap(one => {
    // Lengths may also be parts of the element's box, which hardly anybody writes.
    const units =
      one instanceof SVGClipPathElement
        ? one.clipPathUnits
        : one instanceof SVGMaskElement && letsThrough(one)
          ? one.maskContentUnits
          : undefined;
    if (units?.baseVal !== SVGUnitTypes.SVG_UNIT_TYPE_USERSPACEONUSE) return [];
    const outlines = [...one!.children].flatMap(child => {
      const shown = copiedBy(child);
      const segs = shown ? transformSegs(outlineOf(shown), ownMatrix(shown)) : outlineOf(child);
      return segs.length > 1 ? [transformSegs(segs, multiplyMatrix(matrix, ownMatrix(child)))] : [];
    });
    return outlines.length > 0 ? [outlines] : [];
  });
}

/** Whether a mask shows all that lies behind its outlines, as a clip does. */
function letsThrough(mask: SVGMaskElement): boolean {
  const isAlpha = getComputedStyle(mask).getPropertyValue('mask-type') === 'alpha';
  return [...mask.children].every(child => {
    const { fill, stroke, opacity, fillOpacity } = getComputedStyle(child);
    const color = readCssColor(fill);
    const isWhole = color?.alpha === 1 && Number(opacity) * Number(fillOpacity) === 1 && stroke === 'none';
    return isWhole && (isAlpha || color.hex === '#ffffff') && outlineOf(child).length > 1;
  });
}

/** The frame of a drawing within a drawing; the matrix is that of what it stands in. */
export function frameOf({ x, y, width, height }: SVGSVGElement, matrix: Matrix): Clip {
  const [left, top] = [x.baseVal.value, y.baseVal.value];
  const [right, bottom] = [left + width.baseVal.value, top + height.baseVal.value];
  const corners = [left, right, right, left].map((x, i) => ({ x, y: i < 2 ? top : bottom }));
  return [transformSegs(polylineToSegs(corners, true), matrix)];
}
