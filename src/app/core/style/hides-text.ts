import type { Doc, Shape } from '../types/index.ts';

/** Whether a shape shows no text: it hides that itself, or its data graphic does. */
export const hidesText = (
  { dataGraphics }: Pick<Doc, 'dataGraphics'>,
  { beh, dg }: Pick<Shape, 'beh' | 'dg'>,
): boolean => Boolean(beh?.hideText || (dg && Object.hasOwn(dataGraphics, dg) && dataGraphics[dg]!.hideText));
