/*
 * Tests the site map from reading a site to drawing it. The crawl helper runs crawlSite on a site
 * that is a table of paths and records the requests, so no network is needed. Other tests put a
 * netCrawl of their own behind the bridge and run the real commands on the shared store; they have
 * to restore the bridge afterwards. The modules imported without names are there for their effects
 * alone.
 */
import { expect, test, vi } from 'vitest';
import type { CrawlResult } from '../../../../host/bridge.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { pointsBounds, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { newDoc } from '../../core/model/create.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { visibleRect } from '../../core/view/viewport.ts';
import { setBridge } from '../../lib/bridge.ts';
import { run, runForDrawing } from '../../ui/commands.ts';
import './commands.ts';
import '../../generators/index.ts';
import '../../library/stencils/index.ts';
import { type CrawlProgress, crawlSite, type Site, startAddress } from './crawl.ts';
import { drawSiteMap, isMapShape, nodeLabel } from './draw-map.ts';
import { masterOfKind } from './kinds.ts';
import { type SiteMapOptions, siteMapOptions } from './options.ts';
import { pageLinks } from './page-links.ts';
import { robotsRules } from './robots.ts';

const HOST = 'https://a.test';

/** A site by path: the HTML of pages, the status of others. */
type Files = Record<string, string | number>;

/**
 * Runs crawlSite on the table and returns the site along with the requests in their order and the
 * progress. With stopAfter = 3 the third request sets stopped, yet still gets its answer.
 */
async function crawl(files: Files, options: Partial<SiteMapOptions> = {}, stopAfter = Infinity) {
  const asked: string[] = [];
  const progress: CrawlProgress = { done: 0, found: 0, address: '', stopped: false };
  const ask = async (address: string, method: string): Promise<CrawlResult> => {
    asked.push(`${method} ${address.replace(HOST, '')}`);
    if (asked.length >= stopAfter) progress.stopped = true;
    // A path that is not in the table is a 404. The operator has to be ??, as 0 and an empty page
    // are entries of their own.
    const file = files[address.replace(HOST, '')] ?? 404;
    if (typeof file === 'number') return { status: file, url: address, ...(file === 0 && { error: 'Timed out' }) };
    const type = address.endsWith('.txt') ? 'text/plain' : 'text/html; charset=utf-8';
    // As with a real HEAD request, the body is there for GET only.
    return { status: 200, url: address, type, ...(method === 'GET' && { text: file }) };
  };
  const site = await crawlSite(siteMapOptions({ url: 'a.test', ...options }), ask, progress);
  return { ...site!, asked, progress };
}

/**
 * One line for each node, with "-" for a status that was not read.
 */
const short = ({ nodes }: Site) =>
  nodes.map(({ url, parent, kind, status }) => `${parent} ${url.replace(HOST, '')} ${kind} ${status ?? '-'}`);

/**
 * The first page links to /b twice, once with a "#" part, and to a script address that must not
 * count. /b moves its relative links to /deep/ by its base, and its "next" link is neither style
 * sheet nor icon. /i.png can't be reached.
 */
const SITE: Files = {
  '/': '<title> The \n site </title><a href="b">b</a><a href="b#x">b</a><img src="i.png"><a href="/private/x">p</a><a href="javascript:x()">j</a><a href="https://c.test/">c</a><a href="mailto:me@a.test?subject=x">m</a>',
  '/b': '<base href="/deep/"><a href="c.html">c</a><a href="/">home</a><link rel="stylesheet" href="s.css"><link rel="next" href="n">',
  '/deep/c.html': '<a href="/d">d</a>',
  '/robots.txt': 'User-agent: *\nDisallow: /private',
  '/i.png': 0,
};

test('a site is read level by level, and of its last one only whether it is there', async () => {
  const site = await crawl(SITE, { levels: 2, external: true });
  expect(short(site)).toEqual([
    '-1 / html 200',
    '0 /b html 200',
    '0 /i.png image 0',
    '0 https://c.test/ external -',
    '0 mailto:me@a.test?subject=x mailto -',
    '1 /deep/c.html html 200',
    '1 /deep/s.css css 404',
  ]);
  // The other site and the email address are shown but not asked for. On level 2, the last one
  // wanted, even the web page gets a HEAD, so its link to /d is not found.
  expect(site.asked).toEqual([
    'GET /',
    'GET /robots.txt',
    'GET /b',
    'HEAD /i.png',
    'HEAD /deep/c.html',
    'HEAD /deep/s.css',
  ]);
  expect(site.nodes[0]!.title).toBe('The site');
  // Five are the first page, /b, /i.png, /deep/c.html and /deep/s.css; robots.txt and the two
  // outside links don't count.
  expect(site.progress).toMatchObject({ done: 5, found: 5 });
});

test('files and other sites are left out on demand, and so is what comes after the limit or after "Stop"', async () => {
  // With the default of 3 levels /deep/c.html is read in full, which brings in /d.
  expect(short(await crawl(SITE, { files: false }))).toEqual([
    '-1 / html 200',
    '0 /b html 200',
    '1 /deep/c.html html 200',
    '2 /d html 404',
  ]);
  const limited = await crawl(SITE, { maxLinks: 2 });
  // The first page is not counted as a link, so a limit of 2 leaves three nodes. The link from /b
  // to /deep/c.html is the one too many that sets limited.
  expect([limited.nodes.length, limited.limited]).toEqual([3, true]);
  const stopped = await crawl(SITE, {}, 3);
  // The requests are /, /robots.txt and /b. /i.png was already found when the stop came, so it is
  // a node without a status.
  expect([short(stopped).length, stopped.stopped, stopped.asked.length]).toEqual([3, true, 3]);
});

test('"Stop" waits for no answer: the map has what was found by then', async () => {
  // A promise that never settles: the test can end only if stopping doesn't wait for it.
  const slow = vi.fn(() => new Promise<CrawlResult>(() => {}));
  const netCrawl = async (url: string): Promise<CrawlResult> => {
    if (url === `${HOST}/b`) return slow();
    return url === `${HOST}/`
      ? { status: 200, url, type: 'text/html', text: '<a href="b">b</a>' }
      : { status: 404, url };
  };
  const restore = setBridge({ netCrawl });
  store.setDoc(newDoc());
  run('siteMapRun', { url: 'a.test' });
  // Cancel has to come after /b was asked for; an earlier stop would leave it out of the map.
  await expect.poll(() => slow).toHaveBeenCalled();
  (store.dialog!.props as { onCancel(): void }).onCancel();
  await expect
    .poll(() => Object.values(store.docPage.shapes).filter(isMapShape).map(plainTextOf))
    .toEqual(['a.test', 'b']);
  restore();
});

test('a page whose tags never end is read in a moment', () => {
  // None of these 60,000 pieces closes its tags. The addresses repeat with i % 7, so seven
  // different links remain.
  const endless = Array.from({ length: 60_000 }, (_, i) => `<b id=${i}><p><table><a href='/p${i % 7}?a=1&amp;b'>`).join(
    '',
  );
  const start = performance.now();
  const { title, links } = pageLinks(
    `<!-- <a href=/no> --><title>A &eacute;</title><script>"<a href=/no>"</script>${endless}`,
    HOST,
  );
  // The links in the comment and in the script text are not among the seven, and the entities in
  // title and address are decoded.
  expect([title, links.length, links[0]]).toEqual(['A é', 7, `${HOST}/p0?a=1&b`]);
  // A wide bound: it is there to catch time that grows much faster than the text, not to measure
  // speed.
  expect(performance.now() - start).toBeLessThan(20_000);
  // Comments that are opened 500,000 times and never closed must not make the reading start over
  // each time.
  expect(pageLinks('<!--'.repeat(500_000), HOST).links).toEqual([]);
});

test('an address that can not be read says why', async () => {
  await expect(crawl({ '/': 0 })).rejects.toThrow(`Orvandel couldn't reach ${HOST}/ (Timed out). Check the address`);
  expect(() => startAddress('http://')).toThrow('That is not a web address.');
  expect(() => startAddress('ftp://a.test')).toThrow('Only http and https addresses can be read.');
});

test('a macro reads no site: its address can carry away what the drawing knows', async () => {
  const netCrawl = vi.fn(async (url: string): Promise<CrawlResult> => ({ status: 404, url }));
  const restore = setBridge({ netCrawl });
  await runForDrawing('siteMapRun', { url: 'https://example.com/?name' });
  restore();
  expect(netCrawl).not.toHaveBeenCalled();
});

test.each<[rules: string, path: string, mayRead: boolean]>([
  ['User-agent: *\nDisallow: /a', '/ab', false],
  ['User-agent: *\nDisallow:', '/ab', true],
  ['User-agent: *\nDisallow: /\n\nUser-agent: x\nUser-agent: Orvandel # us\nDisallow: /b', '/a', true],
  ['User-agent: *\nDisallow: /*.php$', '/a.php', false],
  ['User-agent: *\nDisallow: /*.php$', '/a.php?x', true],
  ['User-agent: *\nDisallow: /a*b*c', '/a1c2b', true],
  ['Disallow: /', '/a', true],
])('robots.txt %j and %s', (rules, path, mayRead) => {
  expect(robotsRules(rules)(path)).toBe(mayRead);
});

// The cases cover the whole path for the first page, the last part with its query for others, an
// escape that can't be decoded, and the two kinds of outside links.
test.each([
  [-1, 'html', `${HOST}/`, 'a.test'],
  [-1, 'html', `${HOST}/x/`, 'a.test/x/'],
  [0, 'html', `${HOST}/x/y%20z/?q=1`, 'y z/?q=1'],
  [0, 'html', `${HOST}/%zz`, '%zz'],
  [0, 'mailto', 'mailto:me@a.test?subject=x', 'me@a.test'],
  [0, 'external', 'https://c.test/x', 'c.test'],
] as const)('a node with the parent %i of the kind %s at %s is called %s', (parent, kind, url, label) => {
  expect(nodeLabel({ parent, kind, url })).toBe(label);
});

test('a map is drawn, and made again in its place: what is attached to addresses that stay is kept', async () => {
  expect(builtinMaster(masterOfKind('external'))).toBeDefined();
  const options = siteMapOptions({ url: 'a.test', layout: 'tree-tb' });
  // Crawls with the default options; the options above only steer the drawing.
  const draw = async (doc: Doc, files: Files): Promise<Page> => {
    const { nodes } = await crawl(files);
    return edit(doc, (draft, page) => void drawSiteMap(draft, page, nodes, options));
  };
  const first = await draw(newDoc(), SITE);
  const shapes = (page: Page) => Object.values(page.shapes).filter(isMapShape);
  const called = (page: Page, text: string) => shapes(page).find(shape => plainTextOf(shape) === text)!;
  const picture = called(first, 'i.png');
  // Status 0 makes the picture a broken link, and its status field shows the error.
  expect(picture.master).toBe('sitemap.unlink');
  expect(picture.data!.map(({ value }) => value)).toEqual([`${HOST}/i.png`, '', 'Image', 'Timed out']);
  expect(called(first, 'b').y).toBeGreaterThan(called(first, 'a.test').y);
  for (const { route, conn } of Object.values(first.shapes)) {
    if (!route) continue;
    // Out of a page below, into another one from above.
    const [from, to] = [first.shapes[conn!.begin!.shape]!, first.shapes[conn!.end!.shape]!];
    expect([route[0]!.x, route.at(-1)!.x]).toEqual([expect.closeTo(from.x), expect.closeTo(to.x)]);
  }

  const { nextId } = newDoc();
  // The new document takes over the drawn page, so its counter is moved on by 1000 to keep new ids
  // apart from those on the page.
  const doc: Doc = { ...newDoc(), nextId: nextId + 1000, pages: [first] };
  // Stands for something the user drew: it has no map data, so drawing again must leave it alone.
  const note = { id: 'n', kind: 'shape' as const, name: 'n', x: 5, y: 9, w: 1, h: 1, sol: {} };
  first.shapes.n = note;
  first.root.push('n');
  // Now /i.png can be read, as an empty text still counts as status 200, and /new is linked but
  // gives a 404.
  const again = await draw(doc, {
    ...SITE,
    '/': '<a href="b">b</a><a href="new">n</a><img src="i.png">',
    '/i.png': '',
  });
  // The master changes from the broken link to the image, yet the id stays, so what refers to the
  // shape still finds it.
  expect(called(again, 'i.png')).toMatchObject({ id: picture.id, master: 'sitemap.fileimage' });
  expect(called(again, 'b').id).toBe(called(first, 'b').id);
  // Compared by identity: the note is the very same object, not an equal copy.
  expect(again.shapes.n).toBe(note);
  expect(shapes(again).map(plainTextOf).toSorted()).toEqual(['a.test', 'b', 'c.html', 'd', 'i.png', 'new', 's.css']);
  const lines = Object.values(again.shapes).filter(({ kind }) => kind === 'line');
  // Seven addresses need six lines. The five of the first map must be gone, or there would be
  // eleven.
  expect(lines).toHaveLength(6);
});

test('a large site is a block about as wide as high, with its first page in view', async () => {
  const links = (path: string, count: number) =>
    Array.from({ length: count }, (_, i) => `<a href="${path}${i}/">${i}</a>`).join('');
  const netCrawl = async (url: string): Promise<CrawlResult> => {
    const path = new URL(url).pathname;
    if (path === '/robots.txt') return { status: 404, url };
    const text =
      path === '/' ? links('/', 9) : path === '/3/' ? links(path, 100) : links(path, /^\/\d+\/$/.test(path) ? 8 : 0);
    return { status: 200, url, type: 'text/html', text };
  };
  const restore = setBridge({ netCrawl });
  store.setDoc(newDoc());
  run('siteMapRun', { url: 'a.test' });
  // The first page, its 9 links, 100 links on /3/ and 8 on each of the other 8 pages: 1 + 9 + 100
  // + 64 = 174.
  await expect.poll(() => Object.values(store.docPage.shapes).filter(isMapShape).length).toBe(174);
  restore();
  const page = store.docPage;
  const shapes = Object.values(page.shapes).filter(isMapShape);
  const { w, h } = pointsBounds(shapes);
  expect([w / h > 0.8, w / h < 3]).toEqual([true, true]);
  const boxes = shapes.map(shape => shapeBounds(page, shape));
  // Compares each box with those after it, so that a pair is looked at once and no box meets
  // itself.
  expect(boxes.filter((box, i) => boxes.slice(i + 1).some(other => rectsIntersect(box, other)))).toEqual([]);
  // No line runs through a page.
  const legs = Object.values(page.shapes).flatMap(({ route = [] }) =>
    route.slice(1).map((to, i) => pointsBounds([route[i]!, to])),
  );
  // A leg is the rectangle around two successive points of a route, and it is held against all
  // boxes, those it joins included.
  expect(legs.filter(leg => boxes.some(box => rectsIntersect(leg, box, -0.05)))).toEqual([]);
  const home = shapes.find(shape => plainTextOf(shape) === 'a.test')!;
  expect(rectInside(shapeBounds(page, home), visibleRect())).toBe(true);
});

test('an address that could not be read is still there when the user tries again', async () => {
  const restore = setBridge({ netCrawl: async url => ({ status: 0, url }) });
  store.setDoc(newDoc());
  // Awaited, so that the failed attempt is over before the dialog is opened again.
  await run('siteMapRun', { url: 'wwww.a.test' });
  restore();
  run('siteMapGenerate');
  expect(store.dialog!.props).toMatchObject({ options: { url: 'wwww.a.test' } });
  // The store is shared, so the dialog is closed again at the end.
  store.closeDialog();
});
