/*
 * Registers the commands that set up a page: its dialog, orientation, paper, automatic size and
 * the fit to its drawing. Orientation and paper size start from autoBase where the page has one,
 * and otherwise from the page's own size. They change the page in store.exec, then call fitPage
 * for the view, and return what offerRoom makes of the page as it was before.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { takesPart } from '../../core/model/layers.ts';
import { PAPER } from '../../core/model/paper.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { movePageContents } from '../../core/pages/auto-size.ts';
import { setSheet } from '../../core/pages/sheet.ts';
import { store } from '../../core/store/store.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { exportBounds } from '../../render/page-svg.tsx';
import { def } from '../../ui/commands.ts';
import { offerRoom } from '../../ui/offer-room.ts';

def('pageSetup', {
  label: 'Page Setup...',
  icon: 'page',
  keys: 'Shift+F4',
  search: 'landscape portrait paper drawing scale units metric',
  run: (tab = 'print') => store.openDialog('pageSetup', { tab }),
});

def('orientation', {
  label: 'Orientation',
  search: 'landscape portrait',
  icon: 'landscape',
  needs: 'choice',
  checked: () => false,
  run: (wanted?: 'portrait' | 'landscape') => {
    // Anything but "portrait" means landscape, a missing choice included.
    const landscape = wanted !== 'portrait';
    // Has to be read ahead of store.exec, as docPage gives the changed page afterwards.
    const before = store.docPage;
    store.exec('Orientation', (doc, page) => {
      const { w, h } = page.autoBase ?? page;
      if (page.print) page.print.landscape = landscape;
      // Swaps the sides only when the sheet lies the other way: 11 by 8.5 becomes 8.5 by 11 for
      // portrait. A square sheet has no other way to lie.
      if (w !== h && w > h !== landscape) setSheet(doc, page, h, w);
    });
    fitPage();
    return offerRoom(before);
  },
});

def('pageSize', {
  label: 'Size',
  icon: 'fileText',
  search: 'paper format a4 letter',
  needs: 'choice',
  run: (paper?: string) => {
    // Looks at own keys only, so that a name such as "toString" finds no paper; an unknown one
    // changes nothing.
    const size = paper && Object.hasOwn(PAPER, paper) ? PAPER[paper] : undefined;
    if (!size) return undefined;
    // The print settings keep the short side as `w` in either orientation, with `landscape` beside
    // it; only the page itself gets its sides turned.
    const [short, long] = [Math.min(...size), Math.max(...size)];
    const before = store.docPage;
    store.exec('Page Size', (doc, page) => {
      // A page that has grown keeps the orientation of its sheets.
      const sheet = page.autoBase ?? page;
      const landscape = sheet.w > sheet.h;
      const print = { ...(page.print ?? { margins: 0.25, fit: 'actual' }), paper, w: short, h: long, landscape };
      const [w, h] = landscape ? [long, short] : [short, long];
      applyChange(page, { print });
      setSheet(doc, page, w, h);
    });
    fitPage();
    return offerRoom(before);
  },
});

def('autoSize', {
  label: 'Auto Size',
  icon: 'pageGrows',
  checked: () => store.docPage.autoSize,
  run: () =>
    store.exec('Auto Size', (_, page) => {
      page.autoSize = !page.autoSize;
      // The offset that Fit to Drawing remembers is dropped whichever way the switch goes.
      if (page.fitted) delete page.fitted;
    }),
});

/** Inches around a drawing to which the page is fitted. */
const MARGIN = 0.25;

/** Lengths that differ by less are equal. */
const TOLERANCE = 1e-9;

def('fitToDrawing', {
  label: 'Fit to Drawing',
  icon: 'scan',
  run: () => {
    const { doc, docPage: now } = store;
    const ids = now.root.filter(id => {
      const shape = now.shapes[id];
      return shape && !isScenery(shape) && takesPart(now, shape);
    });
    if (!ids.length) return;
    const { x, y, w, h } = exportBounds(doc, now, { area: 'selection', ids, margin: MARGIN });
    // Differences within the tolerance count as none, so that fitting a page again does not change
    // it by rounding errors.
    const offset = (by: number) => (Math.abs(by) > TOLERANCE ? by : 0);
    // A drawing whose bounds, margin included, begin at x 1.5 moves by -1.5 and then begins at 0.
    const [dx, dy] = [offset(-x), offset(-y)];
    const size = { w: now.w + offset(w - now.w), h: now.h + offset(h - now.h) };
    // The moves of repeated fits add up: -1.5 and then 0.5 leave -1.
    const { x: oldX, y: oldY } = now.fitted ?? { x: 0, y: 0 };
    // Takes in more than `ids`: shapes that did not count for the bounds move along and keep their
    // place beside the others, while backgrounds stay.
    const moving = now.root.filter(id => now.shapes[id] && !now.shapes[id].sol?.background);
    store.exec('Fit to Drawing', (_, page) => {
      movePageContents(page, moving, dx, dy);
      applyChange(page, { ...size, autoSize: false, autoBase: undefined, fitted: { x: oldX + dx, y: oldY + dy } });
    });
    fitPage();
  },
});
