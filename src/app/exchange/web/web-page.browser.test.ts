/*
 * Exports a two-page drawing with `webPage`, runs the result in an iframe and checks what a reader
 * sees after clicks, typing and Back. Each test calls `opened` first, which builds the same
 * drawing, exports it with the given options and hands back the loaded document. The small helpers
 * work on that document, while tests reach its window and source through the shared `frame`. A
 * second call of `opened` replaces `frame`, and `afterEach` removes just the one that is in it
 * then.
 */
import { afterEach, expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import '../../generators/business/db-table.ts';
import type { WebOptions } from '../export/export-options.ts';
import { webPage } from './web-page.ts';

let frame: HTMLIFrameElement | undefined;
afterEach(() => frame?.remove());

/** The exported page in a browser's window. */
async function opened(options?: WebOptions): Promise<Document> {
  // The first value would end the page's script early if it were written there as it is; the
  // second field is hidden and must turn up nowhere.
  const data = [
    { key: 'cost', label: 'Cost', type: 'string' as const, value: '</script><b>7' },
    { key: 'no', label: 'Hidden', type: 'string' as const, value: 'secret', hidden: true },
  ];
  const hostData = Object.entries({
    Address: '10.0.0.7',
    Mask: '255.255.255.0',
    Admin: 'Ann.Lee, ann@example.com (https://example.com/a?b=1).',
  }).map(([label, value]) => ({ key: label, label, type: 'string' as const, value }));
  const table = { name: 'pump', cols: [{ name: 'owner_id', nullable: false }] };
  // `inner` has no data but sits in `outer`, which has; `step` has data and sits in `around`,
  // which has a link. Clicks on these two show which of the surrounding shapes answers.
  const doc = drawing({
    inner: box(1, 1, 1, 0.5, 'Take order'),
    outer: group(3, 3, 3, 2, ['inner'], { data }),
    step: box(0.5, 0.5, 1, 0.5, { data: [{ ...data[0]!, value: '9' }], beh: { hideText: true }, ...says('Mute') }),
    around: group(8, 6, 1, 1, ['step'], { links: [{ id: 'l', sub: 'Detail' }] }),
    sub: box(7, 3, 1, 1, { links: [{ id: 'l', sub: 'Detail' }], ...says('Handle') }),
    icon: box(2, 6, 1, 1, { geom: { t: 'icon', vb: [24, 24], els: [{ d: 'M4 4H20V20H4Z' }] }, ...says('Server') }),
    table: box(5, 6, 2, 1, { geom: { t: 'gen', g: 'dbTable' }, sol: { table } }),
    host: box(8, 1, 1, 1, { data: hostData }),
    gone: box(8, 3, 1, 1, { hidden: true, ...says('Unseen') }),
  });
  const second = drawing({ x: box(2, 2, 1, 1, 'Handle more') }).pages[0]!;
  doc.pages.push({ ...second, id: 'p2', name: 'Detail' });
  frame = document.createElement('iframe');
  Object.assign(frame.style, { width: '900px', height: '600px' });
  frame.srcdoc = await webPage(doc, 'A & <b>', options);
  document.body.append(frame);
  // No await stands between the append and this listener, so the load event can't pass unheard.
  await new Promise(done => frame!.addEventListener('load', done));
  // Its first picture fits the drawing into the window.
  await new Promise(done => frame!.contentWindow!.requestAnimationFrame(() => setTimeout(done)));
  return frame.contentDocument!;
}

const says = (text: string) => ({ text: textOf(text) });

/**
 * Without `bubbles`, a listener on an element further out would not hear of the click.
 */
const click = (page: Document, selector: string) =>
  page.querySelector(selector)!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
const shown = (page: Document, selector: string) => page.querySelector(selector)?.textContent;

test('a click tells what a shape holds, and leads to the page that it is linked to', async () => {
  const page = await opened();
  // Hidden gradients show nothing, so the small picture must not be the first to have them.
  expect(page.querySelector('main ~ nav')).not.toBeNull();
  expect([page.title, shown(page, '.place')]).toEqual(['A & <b>', 'Page-1  (1 of 2)']);
  click(page, 'main [data-sid=inner]');
  expect(shown(page, '.details')).toBe('outerCost</script><b>7');
  const [around, shape] = ['.frame', 'main [data-sid=outer]'].map(find =>
    page.querySelector(find)!.getBoundingClientRect(),
  );
  // The frame is 8 pixels wider than the shape it surrounds; with 0 digits the difference has to
  // be below half a pixel.
  expect(around!.width).toBeCloseTo(shape!.width + 8, 0);
  click(page, 'main [data-sid=sub]');
  expect([shown(page, '.place'), shown(page, '.details')]).toEqual([
    'Detail  (2 of 2)',
    'Click a shape to see its shape data.',
  ]);
});

test('each page has an address, and Back returns to the page before', async () => {
  const page = await opened();
  const { location, history } = frame!.contentWindow!;
  click(page, 'main [data-sid=sub]');
  expect(location.hash).toBe('#Detail');
  history.back();
  // `history.back()` returns before the page has changed, so the text is polled.
  await expect.poll(() => shown(page, '.place')).toBe('Page-1  (1 of 2)');
});

test('addresses in data can be clicked', async () => {
  const page = await opened();
  click(page, 'main [data-sid=host]');
  expect(shown(page, 'tr:last-child td')).toBe('Ann.Lee, ann@example.com (https://example.com/a?b=1).');
  // The mask gives no link, and the brackets and the full stop around the last address are not
  // part of it.
  expect([...page.querySelectorAll('.details a')].map(link => link.getAttribute('href'))).toEqual([
    'http://10.0.0.7',
    'mailto:ann@example.com',
    'https://example.com/a?b=1',
  ]);
});

test('the list of many pages shows the one that is open', async () => {
  const page = await opened();
  const list = page.querySelector<HTMLElement>('.pages')!;
  // Too low for both entries, so the open one has to be scrolled into sight.
  list.style.height = '20px';
  click(page, 'main [data-sid=sub]');
  const [entry, room] = [list.querySelector('[aria-current=true]')!, list].map(one => one.getBoundingClientRect());
  expect(entry!.bottom).toBeCloseTo(room!.bottom, 0);
});

test('a link around a shape with data is followed, and only what is linked shows a hand', async () => {
  const page = await opened();
  const cursorOn = (id: string) =>
    frame!.contentWindow!.getComputedStyle(page.querySelector(`main [data-sid=${id}]`)!).cursor;
  expect(['step', 'inner', 'sub'].map(cursorOn)).toEqual(['pointer', 'auto', 'pointer']);
  click(page, 'main [data-sid=step]');
  expect(shown(page, '.place')).toBe('Detail  (2 of 2)');
});

// The column name serves the search alone and goes with it; the data value stays as long as the
// details can show it.
test.each<[WebOptions, string[]]>([
  [{}, ['owner_id', '</script><b>7']],
  [{ search: false }, ['</script><b>7']],
  [{ search: false, details: false }, []],
])('the source of a page with %j holds no more than it can show', async (options, held) => {
  await opened(options);
  // The data stands in the last script, with `<` written as an escape. Undoing that lets the
  // values be compared as they were given.
  const source = frame!.srcdoc.slice(frame!.srcdoc.lastIndexOf('<script>')).replaceAll('\\u003c', '<');
  const data = ['owner_id', '</script><b>7', 'secret', 'Mute'];
  expect(data.filter(text => source.includes(text))).toEqual(held);
  expect(frame!.srcdoc.replace(source, '')).not.toContain('Cost:');
});

test('shapes that are only lines are clicked anywhere, also on their names', async () => {
  const page = await opened();
  const at = (selector: string) => {
    const { x, y, width, height } = page.querySelector(selector)!.getBoundingClientRect();
    return page
      .elementFromPoint(x + width / 2, y + height / 2)
      ?.closest('[data-sid]')
      ?.getAttribute('data-sid');
  };
  // The path is a square from 4 to 20 in a box of 24, so its middle at 12 lies on no line; the
  // click must still reach the shape.
  expect(['path', 'text'].map(part => at(`main [data-sid=icon] ${part}`))).toEqual(['icon', 'icon']);
});

test('the search finds what can be seen on all pages', async () => {
  const page = await opened();
  const search = (text: string) => {
    const field = page.querySelector<HTMLInputElement>('.search')!;
    // Setting `value` from a script fires no event, so the test sends one itself.
    field.value = text;
    field.dispatchEvent(new Event('input'));
    return [...page.querySelectorAll('.results > *')].map(found => found.textContent);
  };
  expect(search('HANDLE')).toEqual(['HandlePage-1', 'Handle moreDetail']);
  click(page, '.results button:last-child');
  expect(shown(page, '.place')).toBe('Detail  (2 of 2)');
  expect(search('owner')).toEqual(['owner_idPage-1']);
  click(page, '.results button');
  // The search found a column, but the details are headed by the title of its table.
  expect(shown(page, '.details b')).toBe('pump');
  expect(search('unseen')).toEqual(['No shapes match.']);
  expect(search('secret')).toEqual(['No shapes match.']);
});

test('the panel has only the parts that were asked for', async () => {
  const page = await opened({ from: 2, search: false, panZoom: false });
  expect([...page.querySelectorAll('summary')].map(({ textContent }) => textContent)).toEqual(['Details']);
  expect(shown(page, '.place')).toBe('Detail  (1 of 1)');
  // The next `opened` puts another frame into `frame`, so this one would be left behind in the
  // document.
  frame!.remove();
  const bare = await opened({ goTo: false, details: false, search: false, panZoom: false });
  expect(bare.querySelector('nav')).toBeNull();
  // Links are kept in the data even with these options off, so the click still leads on.
  click(bare, 'main [data-sid=sub]');
  expect(shown(bare, '.place')).toBe('Detail  (2 of 2)');
});
