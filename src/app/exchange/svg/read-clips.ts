import { holesTurned } from '../../core/geometry/even-odd.ts';
import { multiplyMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import type { Matrix, Segments } from '../../core/types/index.ts';
import type { Clip } from './clip-window.ts';
import { ownMatrix } from './element-matrix.ts';
import { outlineOf } from './element-outline.ts';
import { maskShade } from './mask-shade.ts';
import { copiedBy, namedBy } from './named-by.ts';
import type { Part } from './part.ts';

/** What an element is cut off at by its clip path and its mask, in the coordinates of the view box. */
export function clipsOf({ element, matrix }: Part, { clipPath, mask }: CSSStyleDeclaration): Clip[] {
  return [clipPath, mask].flatMap(value => {
    const one = namedBy(element, value);
    const units =
      one instanceof SVGClipPathElement
        ? one.clipPathUnits
        : one instanceof SVGMaskElement && maskShade(one) !== undefined
          ? one.maskContentUnits
          : undefined;
    if (!units) return [];
    const isInBox = units.baseVal === SVGUnitTypes.SVG_UNIT_TYPE_OBJECTBOUNDINGBOX;
    const toView = isInBox ? multiplyMatrix(matrix, boxMatrix(element.getBBox())) : matrix;
    const outlines = outlinesIn(one!).map(segs => transformSegs(segs, toView));
    return outlines.length > 0 ? [outlines] : [];
  });
}

const boxMatrix = ({ x, y, width, height }: DOMRect): Matrix => [width, 0, 0, height, x, y];

/** The outlines of all that a clip path or a mask holds, in its own coordinates. */
const outlinesIn = (parent: Element): Segments[] =>
  [...parent.children].flatMap(child => {
    const shown = copiedBy(child) ?? child;
    const inside = shown.localName === 'g' ? outlinesIn(shown) : [outlineOf(shown)].filter(segs => segs.length > 1);
    const { clipRule, fillRule } = getComputedStyle(shown);
    const hasHoles = (parent instanceof SVGMaskElement ? fillRule : clipRule) === 'evenodd';
    const M = shown === child ? ownMatrix(child) : multiplyMatrix(ownMatrix(child), ownMatrix(shown));
    return inside.map(segs => transformSegs(hasHoles ? holesTurned(segs) : segs, M));
  });

/** The frame of a drawing within a drawing; the matrix is that of what it stands in. */
export function frameOf({ x, y, width, height }: SVGSVGElement, matrix: Matrix): Clip {
  const [left, top] = [x.baseVal.value, y.baseVal.value];
  const [right, bottom] = [left + width.baseVal.value, top + height.baseVal.value];
  const corners = [left, right, right, left].map((x, i) => ({ x, y: i < 2 ? top : bottom }));
  return [transformSegs(polylineToSegs(corners, true), matrix)];
}
