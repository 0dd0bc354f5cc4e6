import { unionRect } from '../../../core/geometry/rect.ts';
import { boundsOfIds } from '../../../core/model/bounds.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page, Rect } from '../../../core/types/index.ts';
import { original, plain } from '../../../core/update.ts';
import { extrasBounds } from '../../../render/extras-bounds.ts';
import { def } from '../../../ui/commands.ts';
import { enlargeLetters } from '../letters.ts';
import { linesAmong, orgShapes, pageDirection } from '../positions.ts';
import { shrink, shrinkData, shrunkBy, smallestLetters, unshrink } from '../sizes.ts';
import { framesOn } from './frames.ts';
import { layoutOrgPage } from './layout.ts';
import { hasPositions } from './layout-commands.ts';
import { roomiestStyles } from './roomiest-styles.ts';
import { chartHeads } from './sibling-order.ts';

const MARGIN = 0.5;
/** Smaller letters can't be read on paper. */
const READABLE_FONT = 5;
/** Charts that are shorter than the page stand no lower than this. */
const LOWEST_TOP = 0.9;

/** Charts whose letters would be smaller, in points, are arranged anew if that leaves them clearly larger. */
const EASY_TO_READ = 7;
const CLEARLY = 1.1;

/** A chart that is still too large after so many turns stays so. */
const MOST_TURNS = 5;

/** The rows of heads are only changed for cards that become so much larger. */
const WORTH = 1.2;

/** Arranges the teams of a draft page so that they fill a room; gives how to take that back. */
function rearrange(doc: Doc, page: Page, room: Rect): () => void {
  const now = plain(page);
  const heads = chartHeads(now);
  const below = roomiestStyles(doc, now, room, id => !heads.includes(id));
  const all = roomiestStyles(doc, now, room, () => true);
  const { styles } = all.scale > WORTH * below.scale ? all : below;
  for (const [id, style] of styles) page.shapes[id]!.sol!.orgLayout = style;
  return () => {
    for (const id of styles.keys()) {
      const old = now.shapes[id]!.sol!.orgLayout;
      if (old) page.shapes[id]!.sol!.orgLayout = old;
      else delete page.shapes[id]!.sol!.orgLayout;
    }
  };
}

/** The positions that show, and the frames around them. */
const chartShapes = (page: Page): string[] => [...orgShapes(page), ...framesOn(page).map(({ id }) => id)];

/** The positions that show, with the lines that run beside them where the layout has put them. */
function withTrunks(page: Page): string[] {
  const positions = orgShapes(page);
  if (pageDirection(page)) return positions;
  return [...positions, ...linesAmong(page, positions).filter(id => page.shapes[id]!.sol?.orgLine)];
}

def('orgBestFit', {
  label: 'Best Fit to Page',
  icon: 'fitWindow',
  tip: 'Shrink the positions and spacing so the chart fits the page, and center it.',
  enabled: hasPositions,
  run: () => {
    // A page that sizes itself has grown with the chart: the user gave it another size.
    const sheet = store.docPage.autoBase ?? { x: 0, y: 0, w: store.docPage.w, h: store.docPage.h };
    const room = { x: sheet.x + MARGIN, y: sheet.y + MARGIN, w: sheet.w - 2 * MARGIN, h: sheet.h - 2 * MARGIN };
    let letters = Infinity;
    const isDone = store.exec(
      'Best Fit to Page',
      (doc, page) => {
        const before = { page: plain(page), doc: original(doc) };
        const bounds = () => {
          const now = plain(page);
          // What stands beside the cards is to be on the page, too.
          const data = orgShapes(now).flatMap(
            id => (now.shapes[id]!.dg && extrasBounds(before.doc, now, now.shapes[id]!)) || [],
          );
          return data.reduce(
            (all, box) => unionRect(all, box),
            boundsOfIds(now, [...withTrunks(now), ...chartShapes(now)])!,
          );
        };
        const scale = () => {
          layoutOrgPage(doc, page, { before: before.page, keepsCorner: true });
          const { w, h } = bounds();
          return Math.min(room.w / w, room.h / h);
        };
        let by = scale();
        // There is more room than when the chart became smaller, or fewer people.
        if (by > 1.02 && orgShapes(before.page).some(id => shrunkBy(before.page.shapes[id]!) < 1)) {
          unshrink(doc, page);
          by = scale();
        }
        if (by < 0.995 && shrinkData(doc, page)) by = scale();
        if (by * smallestLetters(doc, page) < EASY_TO_READ && !pageDirection(page)) {
          const takeBack = rearrange(doc, page, room);
          const rearranged = scale();
          if (rearranged > CLEARLY * by) by = rearranged;
          else takeBack();
        }
        const isTooLarge = by < 0.995;
        // The air in frames stays as it is: a chart with such has to become a little smaller yet.
        for (let turn = 0; by < 0.995 && turn < MOST_TURNS; turn++) {
          shrink(doc, page, by);
          by = scale();
        }
        if (isTooLarge) {
          enlargeLetters(doc, page);
          letters = smallestLetters(doc, page);
        }
        const box = bounds();
        const top = Math.max(MARGIN, Math.min((sheet.h - box.h) / 2, LOWEST_TOP));
        moveShapes(page, chartShapes(plain(page)), sheet.x + (sheet.w - box.w) / 2 - box.x, sheet.y + top - box.y);
      },
      { arranges: true },
    );
    if (!isDone || letters >= READABLE_FONT) return;
    store.showToast(`The chart is too large for this page: its letters are only ${letters} pt high now.`);
  },
});
