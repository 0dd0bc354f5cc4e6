import { multiplyMatrix, rotateMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import type { Matrix } from '../../core/types/index.ts';
import type { DrawnItem } from './item.ts';

/** An item of a data graphic in the box of its shape. */
export interface PlacedItem extends DrawnItem {
  id: string;
  /** Equal for items that stand on top of each other. */
  place: string;
  x: number;
  y: number;
  /** How large it is drawn, in parts of its usual size. */
  scale?: number;
  /** Moves what is drawn to where it stands upright, on a shape that keeps its text so. */
  upright?: Matrix;
}

/** An item that stands upright in the box of a shape that is turned by some degrees: it takes its room across there. */
export function uprightItem(item: DrawnItem, degrees: number): DrawnItem & Pick<PlacedItem, 'upright'> {
  if (!degrees) return item;
  const { w, h, advance } = item;
  const isAcross = Math.abs(Math.sin((degrees * Math.PI) / 180)) > Math.SQRT1_2;
  const [outerW, outerH] = isAcross ? [h, w] : [w, h];
  const back = multiplyMatrix(rotateMatrix(degrees), translateMatrix(-w / 2, -h / 2));
  const upright = multiplyMatrix(translateMatrix(outerW / 2, outerH / 2), back);
  return { ...item, w: outerW, h: outerH, advance: advance + outerH - h, upright };
}
