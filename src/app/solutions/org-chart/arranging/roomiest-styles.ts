import type { Doc, Page, Rect } from '../../../core/types/index.ts';
import { Arrangement, spacingOf } from './arrangement.ts';
import { besideCards } from './beside-cards.ts';
import { chartHeads } from './sibling-order.ts';

/** Teams of so many shapes are tried, in parts of the room's own. */
const ASPECTS = [1 / 24, 1 / 16, 1 / 12, 1 / 8, 1 / 6, 1 / 4, 1 / 3, 1 / 2, 1, 2];

/** How the teams of some managers on a plain page are arranged best for the charts to be read in a room. */
export function roomiestStyles(
  doc: Doc,
  page: Page,
  room: Pick<Rect, 'w' | 'h'>,
  mayChange: (manager: string) => boolean,
): { styles: ReadonlyMap<string, string>; scale: number } {
  const beside = besideCards(doc, page);
  const spacing = spacingOf(page);
  const heads = chartHeads(page);
  let best = { styles: new Map<string, string>(), scale: 0 };
  for (const part of ASPECTS) {
    const aspect = (part * room.w) / room.h;
    const arrangement = new Arrangement(page, spacing, beside, undefined, undefined, { aspect, mayChange });
    const teams = heads.flatMap(head => arrangement.head(head) ?? []);
    const width = teams.reduce((sum, { w }) => sum + w + 2 * spacing.gap, -2 * spacing.gap);
    const scale = Math.min(room.w / width, room.h / Math.max(...teams.map(({ h }) => h)));
    if (scale > best.scale) best = { styles: arrangement.styles, scale };
  }
  return best;
}
