/*
 * Draws sample diagrams of software and web sites on a builder's page from fixed coordinates. Most
 * of them add their shapes first and then wire named sides together, so that a line leaves and
 * enters where the layout has room for it. Where the structure is regular, a table of rows drives
 * both the placing and the wiring, and the order of its rows then matters.
 */
import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuild } from '../template.ts';
import { at, restyle, wire } from './joining.ts';

export const websiteWireframe: StarterBuild = b => {
  // The window covers x 0.75 to 10.25 and y 0.75 to 7.55. It is added first and the page content
  // is placed within those bounds, so a change of its size or place means shifting the rest.
  b.add('wf.browser', 5.5, 4.15, 'https://www.example.com/store', { w: 9.5, h: 6.8 });
  // Just below the window's own bar.
  b.add('wf.navbar', 5.5, 1.69, undefined, { w: 9.5, h: 0.5 });
  b.add('wf.heading', 3.2, 2.6, 'Welcome to our store');
  b.add('wf.paragraph', 3.2, 3.4);
  b.add('wf.button', 2.3, 4.2, 'Shop now');
  b.add('wf.image', 8, 3.3, undefined, { w: 3.6, h: 2 });
  // Cards are centred at 2.4, 5.5 and 8.6; with a width of 2.8 they stand 0.3 apart.
  for (const i of [0, 1, 2]) b.add('wf.card', 2.4 + 3.1 * i, 6, `Product ${i + 1}\n$19.99`, { w: 2.8, h: 1.6 });
};

export const orderSystem: StarterBuild = b => {
  b.text(5.5, 0.6, 'Order System', 18, 6, true);
  // Clients, services and stores share these three heights, which keeps the lines between
  // neighbours on one row level.
  const rows = [2, 4.2, 6.4] as const;
  const desktop = b.add('ent.appwindow', 1.4, rows[0], 'Desktop app');
  const browser = b.add('ent.globe', 1.4, rows[1], 'Web browser');
  const mobile = b.add('ent.smartphone', 1.4, rows[2], 'Mobile app');
  const gateway = b.add('ent.arrowleftright', 3.8, rows[1], 'API gateway');
  const ordering = b.add('ent.servercog', 6.4, rows[0], 'Order service');
  const signIn = b.add('ent.shieldcheck', 6.4, rows[1], 'Sign-in');
  const billing = b.add('ent.servercog', 6.4, rows[2], 'Billing service');
  const orders = b.add('ent.database', 9.6, rows[0], 'Orders');
  const queue = b.add('ent.messagessquare', 9.6, rows[1], 'Message queue');
  const invoices = b.add('ent.database', 9.6, rows[2], 'Invoices');
  const line = 'conn.dynamic';
  // Each client enters the gateway on a side of its own, which leaves the right side free for the
  // three services.
  wire(b, at(desktop, 'right'), at(gateway, 'top'), line);
  wire(b, at(browser, 'right'), at(gateway, 'left'), line);
  wire(b, at(mobile, 'right'), at(gateway, 'bottom'), line);
  for (const service of [ordering, signIn, billing]) wire(b, at(gateway, 'right'), at(service, 'left'), line);
  wire(b, at(ordering, 'right'), at(orders, 'left'), line);
  wire(b, at(billing, 'right'), at(invoices, 'left'), line);
  // The queue stands between the two stores, so the path from ordering to billing goes down into
  // its top and out of its bottom.
  wire(b, at(ordering, 'bottom'), at(queue, 'top'), line);
  wire(b, at(queue, 'bottom'), at(billing, 'top'), line);
};

export const programStructure: StarterBuild = b => {
  const main = b.add('prog.main', 5.5, 1.1, 'main()');
  const input = b.add('prog.module', 2.4, 2.9, 'Input');
  const processing = b.add('prog.module', 5.5, 2.9, 'Processing');
  const output = b.add('prog.module', 8.6, 2.9, 'Output');
  const read = b.add('prog.function', 1.6, 4.8, 'read_file()');
  const parse = b.add('prog.function', 3.3, 4.8, 'parse()');
  const loop = b.add('prog.loop', 5.5, 4.8, 'for each record');
  const report = b.add('prog.function', 8.6, 4.8, 'write_report()');
  const library = b.add('prog.library', 5.5, 6.5, 'math library');
  const calls = [
    [main, input],
    [main, processing],
    [main, output],
    [input, read],
    [input, parse],
    [processing, loop],
    [output, report],
    [loop, library],
  ] as const;
  for (const [from, to] of calls) {
    // The wire is made with ordinary side ends first; an end that lies on the loop is then
    // replaced by a relative point, where x 0.5 and y 0 is the middle of the top edge. The
    // comparison is by identity, so the rows must hold the very shapes added above.
    const call = wire(b, at(from, 'bottom'), at(to, 'top'), 'prog.call');
    // A loop has its connection points at its corners.
    if (to === loop) call.conn!.end = { shape: to.id, rel: { x: 0.5, y: 0 } };
    if (from === loop) call.conn!.begin = { shape: from.id, rel: { x: 0.5, y: 1 } };
  }
};

/** Name, master, place, and the page or folder that it hangs from. */
const SITE = [
  ['index.html', 'filecode', 5.5, 1, ''],
  ['about.html', 'filecode', 1.6, 2.7, 'index.html'],
  ['products/', 'folder', 4.2, 2.7, 'index.html'],
  ['blog/', 'folder', 6.8, 2.7, 'index.html'],
  ['contact.html', 'filecode', 9.4, 2.7, 'index.html'],
  ['widgets.html', 'filecode', 3.5, 4.5, 'products/'],
  ['gadgets.html', 'filecode', 4.9, 4.5, 'products/'],
  ['post-1.html', 'filecode', 6.2, 4.5, 'blog/'],
  ['feed.xml', 'rss', 7.4, 4.5, 'blog/'],
  ['maps link', 'externallink', 9.4, 4.5, 'contact.html'],
  ['catalog.png', 'fileimage', 3.5, 6.2, 'widgets.html'],
] as const;

export const webSiteMap: StarterBuild = b => {
  // Finds a parent by its name, so names in the table must be unique and a parent's row must come
  // before those of its children; otherwise the lookup below yields undefined.
  const parts = new Map<string, Shape>();
  for (const [name, master, x, y, parent] of SITE) {
    const part = b.add(`sitemap.${master}`, x, y, name);
    parts.set(name, part);
    // The root has an empty parent and gets no line. "catalog.png", for example, is wired from the
    // bottom of "widgets.html".
    if (parent) restyle(wire(b, at(parts.get(parent)!, 'bottom'), at(part, 'top'), 'conn.dynamic'));
  }
};

export const conceptualWebSite: StarterBuild = b => {
  const home = b.add('web.home', 5.5, 1.3, 'Home');
  const ways = [
    ['search', 'Search', 'results', 'Results'],
    ['login', 'Sign in', 'account', 'My account'],
    ['cart', 'Cart', 'checkout', 'Checkout'],
    ['blog', 'Blog', 'article', 'Article'],
  ] as const;
  // Each way becomes a column, at x 1.9, 4.3, 6.7 and 9.1, and all four start from the same home
  // shape.
  for (const [i, [page, name, next, nextName]] of ways.entries()) {
    const x = 1.9 + 2.4 * i;
    const shapes = [home, b.add(`web.${page}`, x, 3.7, name), b.add(`web.${next}`, x, 6.1, nextName)];
    // Dropping the first element shifts the index by one, so shapes[n] is the shape before the
    // current one: n = 0 links home to the page, n = 1 links that page to the next.
    for (const [n, shape] of shapes.slice(1).entries())
      wire(b, at(shapes[n]!, 'bottom'), at(shape, 'top'), 'web.navLink');
  }
};
