import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { centerOf, unionRect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { containerBox } from '../../core/model/tree.ts';
import { pointedAt } from '../../core/pages/callout-tip.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { lowestHidden } from '../../core/pages/lowest-hidden.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect } from '../../core/types/index.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { def } from '../../ui/commands.ts';
import { topSel, twoD } from '../../ui/selection.ts';
import { viewCenter } from '../../ui/view-area.ts';

/** The selected shapes on the page itself that are no lines. */
const targets = (): string[] => topSel().filter(id => twoD(store.docPage.shapes[id]));

def('insertContainer', {
  label: 'Container',
  icon: 'container',
  run: (id?: string) => {
    const master = builtinMaster(id ?? '') ?? builtinMaster('cont.style2');
    if (!master) return;
    const { doc: before, docPage: now } = store;
    const chosen = new Set(targets().filter(id => !now.shapes[id]!.sol?.background));
    // What lies in a container that goes in too stays in that one.
    const members = [...chosen].filter(id => !chosen.has(now.shapes[id]!.memberOf ?? ''));
    // The names below icons and the data beside shapes are to lie in it too.
    const bounds = members.reduce(
      (all, id) => unionRect(all, besideBounds(before, now, now.shapes[id]!)),
      boundsOfIds(now, members),
    );
    const center = viewCenter();
    store.exec('Insert Container', (doc, page) => {
      if (!bounds) return [placeMaster(doc, page, master, center.x, center.y).id];
      const box = containerBox({ kind: 'container', heading: 'none', ...master.cont, members: [] }, bounds);
      const { x, y } = centerOf(box);
      const container = placeMaster(doc, page, master, x, y, { w: box.w, h: box.h }).id;
      for (const member of members) setContainer(page, member, container);
      const bottom = now.root.find(id => members.includes(id));
      const hidden = lowestHidden(now, box, bottom);
      if (hidden) {
        page.root.splice(page.root.indexOf(container), 1);
        page.root.splice(page.root.indexOf(hidden), 0, container);
      }
      return [container];
    });
  },
});

/** Inches between a callout and the shape that it belongs to. */
const GAP = { x: 0.3, y: 0.2 };

/** The middle of a callout above and to the right of a shape, or where the page has room beside it. */
function besideShape(page: Page, { x, y, w }: Rect, callout: { w: number; h: number }): Point {
  const [toMiddle, above] = [callout.w / 2 + GAP.x, y - callout.h / 2 - GAP.y];
  const [left, right] = [x - toMiddle, x + w + toMiddle];
  // A callout beyond the edge would make the page a whole sheet larger.
  const last = page.w - callout.w / 2;
  const isOff = x > page.w || x + w < 0;
  const middle = right <= last || isOff ? right : left >= callout.w / 2 ? left : Math.max(last, callout.w / 2);
  return { x: middle, y: y < 0 ? above : Math.max(above, callout.h / 2) };
}

def('insertCallout', {
  label: 'Callout',
  icon: 'callout',
  run: (id?: string) => {
    const master = builtinMaster(id ?? '') ?? builtinMaster('callout.rect');
    if (!master) return;
    const now = store.docPage;
    const ids = targets();
    const center = viewCenter();
    store.exec('Insert Callout', (doc, page) => {
      if (!ids.length) return [placeMaster(doc, page, master, center.x, center.y).id];
      return ids.map(target => {
        const bounds = shapeBounds(now, now.shapes[target]!);
        const { x, y } = besideShape(now, bounds, sizeOnPage(master, now));
        const callout = placeMaster(doc, page, master, x, y);
        // The lines of callouts leave them on the left.
        if (x < bounds.x) callout.flipX = true;
        callout.callout = { target };
        const adj = pointedAt(doc, page, callout, now.shapes[target]!);
        if (adj) callout.adj = adj;
        return callout.id;
      });
    });
  },
});
