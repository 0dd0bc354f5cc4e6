/*
 * Reads a web site and draws it as a map on a page, and finds the addresses in a map that have
 * errors. The options go from the dialog to `siteMapRun`, which crawls first, without touching the
 * drawing, and then draws the whole result in a single edit. Options whose crawl brought no site
 * are kept in `failed` for the next dialog. Map shapes carry their data in `sol.siteMap`, from
 * which refreshing and the search for errors work.
 */
import { clamp } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { takesPart } from '../../core/model/layers.ts';
import { addPage, freePageName, isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { fitPage, visibleRect, zoomTo } from '../../core/view/viewport.ts';
import { whenIdle } from '../../data/recordsets/idle.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { reasonOf } from '../../lib/reason.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { def, runsForDrawing } from '../../ui/commands.ts';
import { showProgress } from '../../ui/dialogs/progress.tsx';
import { showShapes } from '../../ui/go-to.ts';
import { type Ask, type CrawlProgress, crawlSite, isBroken, type Site } from './crawl.ts';
import { drawSiteMap, isMapShape } from './draw-map.ts';
import { type SiteMapOptions, siteMapOptions } from './options.ts';

const mapShapeIds = idsOfKind(isMapShape);

/**
 * Reads the committed page, not a draft. The second filter tells the type checker that the shapes
 * have map data.
 */
const mapShapes = () => {
  const page = store.committedPage;
  return mapShapeIds(page)
    .map(id => page.shapes[id]!)
    .filter(isMapShape);
};

/** How the map of the current page was made. */
const mapOptions = () => mapShapes().find(({ sol }) => sol.siteMap.opts)?.sol.siteMap.opts;

/** What the user asked for last, if nothing came of it: the address may only have a letter too few. */
let failed: SiteMapOptions | undefined;

/**
 * Gives the site, or nothing after an error, which is shown as a message. The progress object is
 * shared: the crawl is handed it, the dialog reads it, and Stop sets its flag.
 */
async function readSite(options: SiteMapOptions): Promise<Site | undefined> {
  const progress: CrawlProgress = { done: 0, found: 0, address: options.url, stopped: false };
  let stop = () => {};
  // An address may take long to answer.
  const stopping = new Promise<undefined>(done => {
    // The promise hands out its `done` function, so that Stop can settle it later from outside.
    stop = () => done(undefined);
  });
  const close = showProgress({
    title: 'Generating Site Map',
    cancelLabel: 'Stop',
    lines: () => [`Read ${progress.done} of ${progress.found} addresses.`, progress.address],
    onCancel: () => {
      // The flag is set before the waiting request is released, so the crawl can already see it
      // when it goes on.
      progress.stopped = true;
      stop();
    },
  });
  try {
    // Whichever settles first counts. After Stop a pending request gives undefined at once, though
    // the call behind it isn't cancelled here.
    const ask: Ask = (address, method) => Promise.race([bridge!.netCrawl(address, method), stopping]);
    return await crawlSite(options, ask, progress);
  } catch (error) {
    store.showToast(reasonOf(error), 'error');
    return undefined;
  } finally {
    // Closes the progress dialog after a failure as well as after success.
    close();
  }
}

/** The page that a map goes on: the one whose map it replaces, the current one when nothing is there, or a new one. */
function pageForMap(doc: Doc, now: Doc, current: string, host: string, replaces: string | undefined): Page {
  // Pages are looked up in `now` and changed in the draft `doc`. The same index is used for both,
  // so it must be taken before a page is added.
  const at = (id: string | undefined) => now.pages.findIndex(page => page.id === id);
  if (at(replaces) >= 0) return doc.pages[at(replaces)]!;
  const name = freePageName(now, 1, number => (number === 1 ? host : `${host} (${number})`));
  const page = now.pages[at(current)];
  // A map doesn't go on a background page or one with shapes. The new page follows the current
  // one, or the last foreground page if the current one is none.
  if (!page || !isForeground(page) || page.root.length > 0) {
    return addPage(doc, page && isForeground(page) ? page.id : (now.pages.findLast(isForeground)?.id ?? null), {
      name,
      grows: true,
    });
  }
  const empty = doc.pages[at(current)]!;
  // A page that already bears the name of the host, in whatever case, keeps it rather than getting
  // a numbered one.
  if (page.name.toLowerCase() !== host.toLowerCase()) empty.name = name;
  return empty;
}

/** Inches of the desk that show beside the page. */
const EDGE = 0.25;
/** A map that is shown smaller than this tells nothing; about its first page it is shown so that one can read it. */
const [LEAST_ZOOM, READING_ZOOM] = [0.5, 0.8];

/** Shows a whole map, or as much of a large one about its first page as can be read. */
function showMap(home: string | undefined): void {
  fitPage();
  const page = store.docPage;
  const shape = page.shapes[home ?? ''];
  // Stays with the whole page when that can be read, or when there is no first shape to go to.
  if (!shape || store.zoom >= LEAST_ZOOM) return;
  zoomTo(READING_ZOOM);
  const { w, h } = visibleRect();
  // Puts the shape in the middle of the view but not beyond the desk's edge. With 10 of 40 inches
  // visible, a shape at 20 starts the view at 15, and one at 2 would give -3 and is held at -0.25.
  // A page smaller than the view starts at -0.25 too.
  const start = (at: number, seen: number, length: number) =>
    clamp(at - seen / 2, -EDGE, Math.max(-EDGE, length - seen));
  store.set('scroll', { x: start(shape.x, w, page.w), y: start(shape.y, h, page.h) });
}

def('siteMapGenerate', {
  label: 'Generate Site Map...',
  icon: 'globe',
  tip: 'Draw a map of a web site by following its links.',
  run: () => store.openDialog('siteMap', failed && { options: failed }),
});

def('siteMapRun', {
  label: 'Generate Site Map',
  needs: 'argument',
  // The checks come before anything is read. An empty address ends quietly, while a macro or a
  // missing bridge throws.
  run: async (arg?: unknown) => {
    const options = siteMapOptions(arg);
    if (!options.url) return;
    if (runsForDrawing()) throw new Error('a macro may not read web sites.');
    if (!bridge) throw new Error('Reading web sites needs the Orvandel desktop app.');
    // Remembered because the crawl takes time, and the map must not land in a drawing opened in
    // the meantime.
    const { id } = store.doc;
    // Kept before the crawl starts and cleared once it brought a site, so a failed attempt opens
    // the dialog with the same options.
    failed = options;
    const site = await readSite(options);
    if (!site) return;
    failed = undefined;
    await whenIdle();
    // Another drawing was opened meanwhile.
    if (store.doc.id !== id) return;
    const { nodes, limited, stopped } = site;
    // The argument is untyped, so `page` counts only as a string. Without it the map doesn't
    // replace another.
    const replaces = isRecord(arg) && typeof arg.page === 'string' ? arg.page : undefined;
    // Taken after the waiting, as the user may have edited or changed pages during the crawl.
    const { doc: now, pageId } = store;
    let [shown, home]: (string | undefined)[] = [];
    store.exec(
      'Generate Site Map',
      doc => {
        // Both ids are assigned inside the edit and used after it, when the page is committed and
        // can be shown.
        const page = pageForMap(doc, now, pageId, new URL(nodes[0]!.url).host, replaces);
        [home] = drawSiteMap(doc, page, nodes, options);
        shown = page.id;
      },
      { arranges: true },
    );
    if (!shown) return;
    store.setPage(shown);
    showMap(home);
    const broken = nodes.filter(isBroken).length;
    const errors = broken > 0 ? `, ${broken} with errors` : '';
    // Reaching the limit is reported before a stop by the user if both are set.
    const end = limited ? ' (stopped at the link limit)' : stopped ? ' (stopped)' : '';
    store.showToast(`Mapped ${nodes.length} address${nodes.length === 1 ? '' : 'es'}${errors}${end}.`);
  },
});

def('siteMapRefresh', {
  label: 'Refresh Map',
  tip: 'Look at the web site again and bring its map up to date.',
  icon: 'refresh',
  enabled: () => mapOptions() !== undefined,
  // The page id goes along with the options, since a run replaces the map on the page that its
  // argument names.
  run: () => store.openDialog('siteMap', { options: mapOptions(), page: store.pageId }),
});

def('siteMapErrors', {
  label: 'Links with Errors',
  icon: 'unlink',
  tip: 'Select the pages of the map that could not be reached.',
  enabled: () => mapShapes().length > 0,
  run: () => {
    const page = store.docPage;
    // Shapes that don't take part on the page, such as hidden ones, are neither selected nor
    // counted.
    const broken = mapShapes().filter(shape => isBroken(shape.sol.siteMap) && takesPart(page, shape));
    showShapes(broken.map(({ id }) => id));
    store.showToast(
      broken.length > 0
        ? `${counted(broken.length, 'link')} with errors selected.`
        : 'No links with errors on this page.',
    );
  },
});
