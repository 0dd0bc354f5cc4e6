import type { Shape, TextItem } from '../core/types/index.ts';
import { fittingSize } from './text-width.ts';

/** Room for the caption. */
const CAPTION = 0.12;

/** A field of a printed form, in inches: its caption in the corner, and below that the shape data of the same name. */
export function formField({ data }: Shape, caption: string, x: number, y: number, w: number, h: number): TextItem[] {
  const { key: field, value = '' } = data?.find(({ label }) => label.toUpperCase() === caption) ?? {};
  const place = { x: x + 0.04, w: w - 0.08, align: 'left' } as const;
  const name: TextItem = { ...place, y: y + 0.02, h: CAPTION, text: caption, size: 5, color: 'dim', vAlign: 'top' };
  if (field === undefined) return [name];
  const room = { y: y + CAPTION, h: Math.max(h - CAPTION, 0) };
  const size = fittingSize(value, 9, place.w, room.h);
  return [
    { ...name, field },
    { ...place, ...room, text: value, size, color: '#111111', field },
  ];
}
