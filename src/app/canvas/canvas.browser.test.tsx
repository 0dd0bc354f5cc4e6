/*
 * Drives the canvas in a real browser: a small drawing goes into the store, DOM events or store
 * calls act on it, and the results are read from the elements and from the store. The store
 * outlives a test, so `show` and `beforeEach` put back the tool, the view and snapping. At zoom 1
 * a page inch is 96 px, and with the scroll at 0 a page point is 96 times its inches from the
 * canvas corner; most pixel numbers below rest on that. Drawing comes after a change, so tests
 * wait with `settled` or `atRest` before they look at elements.
 */
import { render } from 'preact';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { rectInside } from '../core/geometry/rect.ts';
import { textOf } from '../core/model/rich-text.ts';
import { moveShapes } from '../core/pages/move.ts';
import { store } from '../core/store/store.ts';
import { box, drawing, group, line } from '../core/testing/drawing.ts';
import { drawn as settled } from '../core/testing/drawn.ts';
import type { Doc, Master, Point } from '../core/types/index.ts';
import { toPage, toScreen, visibleRect } from '../core/view/viewport.ts';
import '../ui/base.css';
import '../ui/theme.css';
import { doubleClicks, rightClicks } from '../core/registries/canvas.ts';
import '../library/stencils/index.ts';
import { Canvas } from './canvas.tsx';
import { currentHover, setHover } from './gesture/hover.ts';
import { startTypingInto } from './text/start-typing.ts';
import { startStencilDrag } from './tools/stencil-drag.ts';
import { drag, move, NO_KEYS, press, release } from './tools/testing/mouse.ts';

const canvas = () => document.querySelector<HTMLElement>('[data-testid=canvas]')!;
/**
 * Null when the shape has no element in the window, which several tests ask for with `Boolean`.
 */
const drawn = (id: string) => canvas().querySelector<SVGGElement>(`[data-sid="${id}"]`);

/** Until the view has stopped: while it moves, nothing far from it is taken out of the window. */
async function atRest(): Promise<void> {
  await settled();
  // Polled, since the movement may go on for longer than the one drawing that `settled` waits for.
  await expect.poll(() => canvas().querySelector('.sheet[style*=will-change]')).toBeNull();
}

/**
 * Zoom and scroll are set after the first drawing, because a page shown for the first time is
 * fitted into the window and that would replace them. They are plain assignments, so `emit` has to
 * follow for the canvas to take them up.
 */
async function show(doc: Doc, zoom = 1): Promise<void> {
  document.body.innerHTML = '<div id="root" style="width: 1000px; height: 700px"></div>';
  store.setDoc(doc);
  store.setTool('pointer');
  render(<Canvas />, document.getElementById('root')!);
  await settled();
  store.zoom = zoom;
  store.scroll = { x: 0, y: 0 };
  store.emit();
  await atRest();
}

/** The middle of what is drawn for a shape, as a page point. */
function middle(id: string): number[] {
  // Client rectangles count from the browser's viewport but `toPage` from the canvas corner, so
  // the corner is taken off first. Rounding to a tenth of an inch hides the small share that line
  // widths have in the rectangle.
  const { left, top, width, height } = drawn(id)!.getBoundingClientRect();
  const corner = canvas().getBoundingClientRect();
  const { x, y } = toPage({ x: left + width / 2 - corner.left, y: top + height / 2 - corner.top });
  return [x, y].map(value => Number(value.toFixed(1)));
}

/** What changes in the elements of shapes while something is done. */
async function changes(work: () => void): Promise<string[]> {
  // Gives the sorted ids of the shapes touched, each once. A change inside a group counts for the
  // innermost shape around it, and an element that is no longer inside a shape gives an empty
  // string. Shapes that come in while `work` runs aren't observed themselves.
  const found = new Set<string>();
  const observer = new MutationObserver(records => {
    for (const { target } of records) {
      // The target of a text change is a text node, which has no `closest`.
      const element = target instanceof Element ? target : target.parentElement;
      found.add(element?.closest('.shp')?.getAttribute('data-sid') ?? '');
    }
  });
  for (const shape of canvas().querySelectorAll('.shp')) {
    observer.observe(shape, { attributes: true, childList: true, characterData: true, subtree: true });
  }
  work();
  // Records come to the observer in a microtask after the change, and `disconnect` drops those not
  // yet delivered, so the wait must come first.
  await settled();
  observer.disconnect();
  return [...found].sort();
}

/**
 * `at` counts from the canvas corner. The event is cancelable so that a handler can keep the
 * browser from scrolling or zooming itself.
 */
const wheel = (at: Point, init: WheelEventInit) => {
  const { left, top } = canvas().getBoundingClientRect();
  canvas().dispatchEvent(
    new WheelEvent('wheel', { clientX: left + at.x, clientY: top + at.y, cancelable: true, ...init }),
  );
};

// With snapping on, a drag to 3.6, 1.1 could end somewhere else than at the pointer, and the exact
// places expected below would fail.
beforeEach(() => {
  store.set('view', { ...store.view, snap: false });
});

test('a page is shown whole when it is turned to', async () => {
  document.body.innerHTML = '<div id="root" style="width: 1000px; height: 700px"></div>';
  store.setDoc(drawing({}, { w: 11, h: 8.5 }));
  // Rendered without `show`, which would put its own zoom in place of the fitted one.
  render(<Canvas />, document.getElementById('root')!);
  await settled();
  // The height decides: 8.5 inches are 816 px at zoom 1, and 0.809 of that is 660 of the 700 px.
  // The width takes about 854 of 1000.
  expect(store.zoom).toBeCloseTo(0.809, 3);
  expect(toScreen({ x: 5.5, y: 4.25 })).toEqual({ x: expect.closeTo(500), y: expect.closeTo(350) });
});

test('a page that comes together with a pane beside it is in the middle of what is left', async () => {
  await show(drawing({}));
  // The narrower root and the new page come without a wait between them, so the canvas has to fit
  // the page by the new width: its middle is at 350, not 500.
  document.getElementById('root')!.style.width = '700px';
  store.setDoc(drawing({}, { w: 11, h: 8.5 }));
  await settled();
  expect(toScreen({ x: 5.5, y: 4.25 })).toEqual({ x: expect.closeTo(350), y: expect.closeTo(350) });
});

test('a drawing that is read again shows as before', async () => {
  const doc = drawing({ a: box(2, 2) });
  await show(doc);
  // The clone has the same ids but shares no object with the first document, so nothing remembered
  // by object identity fits it.
  store.setDoc(structuredClone(doc));
  await settled();
  expect(drawn('a')).not.toBeNull();
});

test('only what is near the window is in it, and scrolling draws nothing again', async () => {
  await show(drawing({ near: box(3, 3), far: box(40, 3), l: line([1, 1], [60, 1]) }, { w: 60, h: 10 }));
  // At 96 px an inch, `far` begins beyond 3700 px in a window of 1000. The line reaches from 1 to
  // 60 inches, so a part of it is in sight though most isn't.
  expect([drawn('near'), drawn('far'), drawn('l')].map(Boolean)).toEqual([true, false, true]);
  expect(await changes(() => wheel({ x: 0, y: 0 }, { deltaX: 100, deltaY: 20 }))).toEqual([]);
  expect(middle('near')).toEqual([3, 3]);
  // With the first turn this makes 3500 px, about 36.5 inches: 40 is now inside the window and 3
  // far to the left of it. Shapes are taken out only once the view rests, hence `atRest`.
  wheel({ x: 0, y: 0 }, { deltaX: 3400 });
  await atRest();
  expect([drawn('near'), drawn('far')].map(Boolean)).toEqual([false, true]);
});

test('an edit draws again what it concerns', async () => {
  // A text field that shows the name of the page: `titled` must change with the name though the
  // shape itself isn't edited.
  const field = { paras: [{ runs: [{ t: '', f: { type: 'pageName' } }] }] };
  await show(
    drawing({
      a: box(1, 1),
      b: box(3, 1),
      inner: box(0.5, 0.5),
      g: group(5, 1, 2, 1, ['inner']),
      titled: box(8, 1, 1, 1, { text: field }),
    }),
  );
  const edit = (change: (page: Doc['pages'][0]) => void) =>
    changes(() => store.exec('Edit', (_, page) => change(page)));
  const recolor = (id: string) => (page: Doc['pages'][0]) => {
    page.shapes[id]!.style = { fill: { type: 'solid', color: '#ff0000' } };
  };
  expect(await edit(recolor('a'))).toEqual(['a']);
  // The group around it isn't reported, so its own elements were left alone.
  expect(await edit(recolor('inner'))).toEqual(['inner']);
  expect(await edit(page => void Object.assign(page, { name: 'Plan' }))).toEqual(['titled']);
  expect(drawn('titled')!.textContent).toBe('Plan');
});

test('what moved together stands where it belongs after every further edit', async () => {
  await show(drawing({ a: box(1, 1), b: box(3, 1), l: line('a', 'b') }));
  const step = (ids: string[], dx: number, dy: number) =>
    store.exec('Move', (_, page) => moveShapes(page, ids, dx, dy));
  // Waits for the drawing, then reads places from the elements and not from the model, so a stale
  // transform left on an element would show.
  const places = async () => {
    await settled();
    return ['a', 'b', 'l'].map(middle);
  };
  step(['a', 'b', 'l'], 1, 2);
  expect(await places()).toEqual([
    [2, 3],
    [4, 3],
    [3, 3],
  ]);
  // Two edits without a drawing between them. `b` goes from 4 by 1 and by 2 to 7, `a` to 3, and
  // the line glued to both has its middle at 5.
  step(['a', 'b', 'l'], 1, 0);
  step(['b'], 2, 0);
  expect(await places()).toEqual([
    [3, 3],
    [7, 3],
    [5, 3],
  ]);
  store.undo(3);
  expect(await places()).toEqual([
    [1, 1],
    [3, 1],
    [2, 1],
  ]);
});

test('a dragged shape passes under what lies over it, and nothing else is drawn again', async () => {
  await show(drawing({ low: box(1, 1), still: box(1, 5), high: box(4, 1, 2, 2), l: line('low', 'still') }));
  // The shapes in the layer that moves, in drawing order. Order matters, since later ones lie on
  // top.
  const moving = () =>
    [...canvas().querySelectorAll('.moving > g > .shp')].map(shape => shape.getAttribute('data-sid'));
  press([1, 1]);
  move([1.5, 1]);
  await settled();
  // `l` is in the layer without being dragged itself, because it is glued to `low` and changes its
  // way with it.
  expect(moving()).toEqual(['low', 'l']);
  move([3.5, 1]);
  await settled();
  // `high` spans 3 to 5, so the dragged box at 3.5 reaches into it. It joins the layer after `low`
  // to stay on top.
  expect(moving()).toEqual(['low', 'high', 'l']);
  const redrawn = await changes(() => move([3.6, 1.1]));
  // `high` is in the layer too but keeps its elements untouched, as does `still` at the other end
  // of the line.
  expect(redrawn).toEqual(['l', 'low']);
  release([3.6, 1.1]);
  await settled();
  expect([moving(), middle('low')]).toEqual([[], [3.6, 1.1]]);
});

test('what is in the middle stays there when the window changes, on pages left before too', async () => {
  const doc = drawing({ a: box(4, 3) });
  const [first] = doc.pages;
  // Two pages with the same shapes, so that the first can be left and returned to.
  await show({ ...doc, pages: [first!, { ...first!, id: 'p2' }] });
  const { x, y } = toPage({ x: 500, y: 350 });
  store.setPage('p2');
  await settled();
  // The window changes while the second page is shown. The view kept for the first must still be
  // adapted: what was at 500 of 1000 px belongs at 300 of 600.
  document.getElementById('root')!.style.width = '600px';
  await settled();
  store.setPage(first!.id);
  const now = toPage({ x: 300, y: 350 });
  expect([now.x, now.y]).toEqual([expect.closeTo(x), expect.closeTo(y)]);
});

test('selected shapes stay in sight when a pane takes room beside them, and the view goes back with it', async () => {
  await show(drawing({ a: box(1, 3) }));
  const { style } = document.getElementById('root')!;
  const { width } = style;
  const { x } = store.scroll;
  store.select(['a']);
  // Keeping the middle alone would not do: it moves from 500 to 200 px, which scrolls by 300 px or
  // 3.1 inches and leaves the box at 1 inch out of sight.
  style.width = '400px';
  await settled();
  expect(rectInside(store.selectionBounds()!, visibleRect())).toBe(true);
  style.width = width;
  await settled();
  // The scroll made for the pane is taken back when the room returns, so opening and closing it
  // leaves the view where it was.
  expect(store.scroll.x).toBeCloseTo(x);
});

test('Ctrl and the wheel zoom about the pointer', async () => {
  await show(drawing({ a: box(1, 1) }));
  const at = { x: 300, y: 200 };
  // 300, 200 is the page point 3.125, 2.083. The same screen point must give it again after
  // zooming, though scroll and zoom have both changed.
  const before = toPage(at);
  wheel(at, { deltaY: -100, ctrlKey: true });
  expect(store.zoom).toBeCloseTo(1.1617, 4);
  expect(toPage(at)).toEqual({ x: expect.closeTo(before.x), y: expect.closeTo(before.y) });
});

test('a page is fitted into the window once, and found again as it was left', async () => {
  const doc = drawing({ a: box(1, 1) });
  const [first] = doc.pages;
  // Zoom 2 is far from a fitted one, so finding it again shows that the view was kept and not
  // worked out anew.
  await show({ ...doc, pages: [first!, { ...first!, id: 'next' }] }, 2);
  store.setPage('next');
  await settled();
  const { zoom } = store;
  expect(zoom).toBeLessThan(1);
  store.setPage(first!.id);
  await settled();
  expect([store.zoom, store.scroll]).toEqual([2, { x: 0, y: 0 }]);
  store.setPage('next');
  await settled();
  expect(store.zoom).toBe(zoom);
});

test('at the edge a drag scrolls on, and what is dragged stays at the pointer', async () => {
  await show(drawing({ a: box(5, 3) }));
  const { left, top } = canvas().getBoundingClientRect();
  const at = { x: 480, y: 2 };
  const due: FrameRequestCallback[] = [];
  // Frames run by hand, so the time between them is exact. `push` returns a number, which serves
  // as the handle that `requestAnimationFrame` has to give back.
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockImplementation(work => due.push(work));
  onTestFinished(() => frames.mockRestore());
  const frame = (time: number) => {
    // `splice(0)` empties the list before the work runs, so a frame asked for during it waits for
    // the next call instead of running at once.
    for (const work of due.splice(0)) work(time);
  };
  press([5, 3]);
  canvas().dispatchEvent(new PointerEvent('pointermove', { clientX: left + at.x, clientY: top + at.y, altKey: true }));
  // The pointer rests 2 px below the upper edge. For the first 200 ms nothing scrolls, so a drag
  // that merely passes the edge doesn't carry the page off; by 316 ms it does.
  for (const time of [1000, 1100, 1200]) frame(time);
  expect(store.scroll.y).toBe(0);
  for (const time of [1300, 1316]) frame(time);
  expect(store.scroll.y).toBeLessThan(0);
  // The pointer itself has not moved since, so the shape must have gone along with the scrolling.
  expect(store.docPage.shapes.a!.y).toBeCloseTo(toPage(at).y);
  release([5, 3]);
  const { scroll } = store;
  // A frame that was still due at the release must not scroll any further.
  frame(1332);
  expect(store.scroll).toEqual(scroll);
});

test('what is let go outside of the canvas stays where it was; an area is selected up to there', async () => {
  await show(drawing({ a: box(2, 2), b: box(4, 2) }, { w: 11, h: 8.5 }));
  const { doc } = store;
  const { left, top } = canvas().getBoundingClientRect();
  const send = (type: string, x: number, y: number) =>
    canvas().dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, isPrimary: true, clientX: left + x, clientY: top + y }),
    );
  const dragFrom = (x: number, y: number, toX: number, toY: number) => {
    send('pointerdown', x, y);
    send('pointermove', toX / 2, toY / 2);
    send('pointermove', toX, toY);
    send('pointerup', toX, toY);
  };
  // The browser captures only pointers that are really active and throws for made-up ones, so the
  // call is replaced.
  canvas().setPointerCapture = () => {};
  store.select(['a']);
  // Sent to the shape's element and not to the canvas, so that the press begins a move. 192 px is
  // its middle at 2 inches.
  drawn('a')!.dispatchEvent(
    new PointerEvent('pointerdown', {
      bubbles: true,
      pointerId: 1,
      isPrimary: true,
      clientX: left + 192,
      clientY: top + 192,
    }),
  );
  send('pointermove', 300, 300);
  expect(store.previewing).toBe(true);
  send('pointerup', 300, 900);
  // 900 is below the canvas, which is 700 high. The document must be the very same object as
  // before the preview, and nothing may be left to undo.
  expect([store.doc === doc, store.undoLabels()]).toEqual([true, []]);
  // Ends 200 px to the right of the canvas; the area still counts up to there and takes in both
  // boxes.
  dragFrom(20, 20, 1200, 600);
  expect(store.sel).toEqual(['a', 'b']);
});

test('no handles stand where the Connector tool begins', async () => {
  await show(drawing({ a: box(3, 3, 2, 2), half: line('a', [6, 3]), child: line([5, 3], [5, 5]) }));
  const handles = (name: string) => canvas().querySelectorAll(name).length;
  store.select(['a']);
  await expect.poll(() => handles('.h-size')).toBe(8);
  store.setTool('connector');
  await expect.poll(() => handles('.h-size')).toBe(0);
  // `half` starts at the box and `child` at 5, 3, on the way of `half`. A connector can begin at
  // both places, so one of the two end handles gives way.
  for (const begun of ['half', 'child']) {
    store.select([begun]);
    await expect.poll(() => handles('.h-end')).toBe(1);
  }
  store.setTool('pointer');
  await expect.poll(() => handles('.h-end')).toBe(2);
});

test('neither handles nor the mark of a selected connector lie on its label', async () => {
  const label = { text: textOf('not yet') };
  await show(drawing({ a: box(2, 2), b: box(6, 4), l: line('a', 'b', label), s: line([2, 6], [4, 6], label) }));
  for (const id of ['l', 's']) {
    store.select([id]);
    await settled();
    const text = drawn(id)!.querySelector('.txt')!.getBoundingClientRect();
    const handles = [...canvas().querySelectorAll('.handle')];
    // Strict comparisons: a handle that just touches the edge of the text does not lie on it.
    const isOnText = ({ left, right, top, bottom }: DOMRect) =>
      left < text.right && right > text.left && top < text.bottom && bottom > text.top;
    // Without this the next check would also pass with no handles drawn.
    expect(handles.length).toBeGreaterThan(2);
    expect(handles.filter(handle => isOnText(handle.getBoundingClientRect()))).toEqual([]);
    expect(canvas().querySelector('.sel-line')!.getAttribute('clip-path')).toBe('url(#beside-labels)');
  }
});

test('a tiny shape can be taken hold of: its handles stand around it', async () => {
  await show(drawing({ a: box(3, 3, 0.1, 0.1) }));
  store.select(['a']);
  await settled();
  const at = (x: number, y: number) => {
    const { left, top } = canvas().getBoundingClientRect();
    return document.elementFromPoint(left + x, top + y)!;
  };
  // The shape is 9.6 px wide, less than the handles would leave free if they stood on its corners.
  // Its middle at 3 inches, 288 px, must still find the shape.
  expect(at(288, 288).closest('.shp')).not.toBeNull();
  const corner = canvas().querySelector('.h-se')!.getBoundingClientRect();
  const { left, top } = canvas().getBoundingClientRect();
  // The middle of the handle in page inches. It stands away from the corner, and dragging it by 1
  // inch must add just 1 to the width of 0.1, without that distance.
  const grip: [number, number] = [(corner.x + corner.width / 2 - left) / 96, (corner.y + corner.height / 2 - top) / 96];
  drag([grip, [grip[0] + 1, grip[1] + 1]], NO_KEYS, { handle: 'se' });
  expect(store.docPage.shapes.a!.w).toBeCloseTo(1.1);
});

test('a text that runs far out of its shape is in the window where only the text is', async () => {
  const text = textOf('many words in a narrow box '.repeat(60));
  await show(drawing({ a: box(2, 30, 1, 1, { text }), b: box(2, 2) }, { w: 9, h: 60 }), 4);
  // At zoom 4 the window is about 1.8 inches high, so it shows 36 to 37.8. The box ends at 30.5
  // and only its overflowing text comes down so far.
  store.scroll = { x: 0, y: 36 };
  store.emit();
  await atRest();
  expect([drawn('a'), drawn('b')].map(Boolean)).toEqual([true, false]);
});

test('a shape is taken hold of by the text beside it', async () => {
  const name = { text: textOf('Name'), textBlock: { x: 0, y: 1.2, w: 1, h: 0.4 } };
  await show(drawing({ a: box(3, 3, 1, 1, name) }));
  const { x, y, width, height } = drawn('a')!.querySelector('.txt')!.getBoundingClientRect();
  const at = document.elementFromPoint(x + width / 2, y + height / 2);
  // The first value makes sure that the text is really below the outline; otherwise the hit would
  // prove nothing about the text.
  expect([y > drawn('a')!.querySelector('path')!.getBoundingClientRect().bottom, at?.closest('.shp')]).toEqual([
    true,
    drawn('a'),
  ]);
});

test('a shape keeps its arrows while the pointer is on the way to them', async () => {
  await show(drawing({ a: box(3, 3), l: line([6, 3], [8, 3]) }));
  const hover = (x: number, y: number) => {
    const corner = canvas().getBoundingClientRect();
    const at = toScreen({ x, y });
    const [clientX, clientY] = [corner.left + at.x, corner.top + at.y];
    // Sent to whatever lies at the point, as the browser would, so arrows and shapes on top get
    // the event.
    const target = document.elementFromPoint(clientX, clientY)!;
    target.dispatchEvent(new PointerEvent('pointermove', { clientX, clientY, bubbles: true }));
    return currentHover().shape;
  };
  // The calls run from left to right, as one path of the pointer. The box ends at 3.5 and 3.8 is
  // on its arrow. For the line, 0.04 inches beside it are about 4 px and still count, 0.2 are 19
  // px and don't.
  expect([hover(3, 3), hover(3.8, 3), hover(3.9, 3), hover(7, 3.04), hover(7, 3.2)]).toEqual([
    'a',
    'a',
    undefined,
    'l',
    undefined,
  ]);
  hover(3, 3);
  await settled();
  // Counts the arrows of `a` first, then the layer of connection points.
  const marks = () => ['[data-ac=a]', '.connpts'].map(mark => canvas().querySelectorAll(mark).length);
  expect(marks()).toEqual([4, 0]);

  // The Connector tool has connection points in their place.
  store.setTool('connector');
  await settled();
  expect(marks()).toEqual([0, 1]);

  // Neither goes along when a key moves the shape away from the pointer.
  store.exec('Move', (_, page) => moveShapes(page, ['a'], 0, 2));
  await settled();
  expect(marks()).toEqual([0, 0]);
  // Back with the pointer tool the arrows stay away, since the shape has left the pointer and no
  // pointer event has come since.
  store.setTool('pointer');
  await settled();
  expect(marks()).toEqual([0, 0]);
});

test('an arrow that would lie on the next shape is left out, so a click there selects that shape', async () => {
  // `table` ends at 3.5, where `chair` begins, so the arrow to the right would lie on `chair`.
  // `around` lies beneath them on all sides and must not take the other arrows away.
  await show(drawing({ around: box(4, 3, 6, 5), table: box(3, 3), chair: box(3.75, 3, 0.5, 0.5) }));
  setHover({ shape: 'table' });
  await settled();
  const arrows = canvas().querySelectorAll<SVGElement>('[data-ac=table]');
  expect([...arrows].map(({ dataset }) => dataset.dir)).toEqual(['up', 'down', 'left']);
});

test('who types after a double-click on an arrow gets the next step too, and the name stays that it has led to', async () => {
  await show(drawing({ a: box(3, 3), b: box(3, 5.5, 1, 1, { text: textOf('Buy') }) }));
  canvas().setPointerCapture = () => undefined;
  setHover({ shape: 'a' });
  await settled();
  const { left, top } = canvas().querySelector('[data-ac=a][data-dir=down]')!.getBoundingClientRect();
  const place = { clientX: left + 7, clientY: top + 4, isPrimary: true, bubbles: true };
  // The full order of events for a double-click, with a drawing after each. The element is looked
  // up anew every time, because the first click already changes what lies at this place.
  for (const type of ['pointerdown', 'pointerup', 'pointerdown', 'pointerup', 'dblclick']) {
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(new PointerEvent(type, place));
    await settled();
  }
  expect(store.sel).toEqual(['b']);
  startTypingInto('b', 'L');
  // `b` is selected but already has its name, so the letter must not open an editor on it, nor on
  // `a`.
  expect(['a', 'b']).not.toContain(store.editing?.id);
  // Closes the editor, which the shared store would otherwise carry into the next test.
  store.set('editing', null);
});

test('a master is let go when the system takes the pointer away, as it does when a finger scrolls the masters', async () => {
  await show(drawing({}));
  startStencilDrag({ id: 'm', name: 'Box', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' } } as Master);
  // Comes to the window and not to the canvas, where the pointer hasn't been yet.
  window.dispatchEvent(new PointerEvent('pointercancel'));
  const { left, top } = canvas().getBoundingClientRect();
  const place = { clientX: left + 200, clientY: top + 200, bubbles: true };
  canvas().dispatchEvent(new PointerEvent('pointermove', place));
  await settled();
  expect(canvas().querySelector('.drop-ghost')).toBeNull();
  // The canvas still gets a release after the cancel; with the drag over it must drop nothing, so
  // the page stays empty.
  canvas().dispatchEvent(new PointerEvent('pointerup', place));
  expect(store.docPage.root).toEqual([]);
});

test('a finger that rests opens the menu, and does not when it drags', async () => {
  await show(drawing({ a: box(3, 3) }));
  canvas().setPointerCapture = () => undefined;
  const asked = vi.fn();
  rightClicks.push(asked);
  const send = (type: string, by = 0) => {
    const { left, top } = canvas().getBoundingClientRect();
    const place = { clientX: left + 288 + by, clientY: top + 288 };
    const finger = { ...place, pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true };
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(new PointerEvent(type, finger));
  };
  // The browser sends `contextmenu` while a resting finger is still down, so it comes between
  // press and release here.
  for (const type of ['pointerdown', 'contextmenu', 'pointerup']) send(type);
  expect(asked).toHaveBeenCalledTimes(1);
  send('pointerdown');
  send('pointermove', 20);
  // The finger has gone 20 px by now and drags the shape. The menu must not open, so the count
  // stays at 1, and the drag ends as an ordinary move.
  send('contextmenu', 20);
  send('pointerup', 20);
  rightClicks.splice(rightClicks.indexOf(asked), 1);
  expect(asked).toHaveBeenCalledTimes(1);
  expect(store.undoLabels()).toEqual(['Move']);
});

test('two fingers take the page along and move nothing on it; what a pen writes, its hand lets be', async () => {
  await show(drawing({ a: box(3, 3) }));
  canvas().setPointerCapture = () => undefined;
  const send = (type: string, pointerType: string, pointerId: number, x: number, y: number) => {
    const { left, top } = canvas().getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y, bubbles: true, cancelable: true };
    // As with real touches, the second finger is not primary. The first finger and the pen both
    // are, so `isPrimary` alone can't tell the hand from the pen.
    const event = new PointerEvent(type, { ...place, pointerType, pointerId, isPrimary: pointerId !== 3 });
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(event);
  };
  send('pointerdown', 'touch', 2, 288, 288);
  send('pointermove', 'touch', 2, 298, 288);
  // One finger alone drags the shape. The second has to undo this beginning, preview and
  // selection, before it moves the page.
  expect([store.previewing, store.sel]).toEqual([true, ['a']]);
  send('pointerdown', 'touch', 3, 398, 288);
  send('pointermove', 'touch', 3, 498, 288);
  // A page inch is twice as long now, and what lay between the fingers still does.
  expect([store.zoom, toScreen({ x: 348 / 96, y: 3 }), store.sel]).toEqual([
    2,
    { x: expect.closeTo(398), y: expect.closeTo(288) },
    [],
  ]);
  // Lifting the fingers must not finish the move that the first one began.
  for (const finger of [2, 3]) send('pointerup', 'touch', finger, 400, 288);
  expect(store.undoLabels()).toEqual([]);

  store.setTool('pencil');
  send('pointerdown', 'touch', 2, 600, 600);
  // The hand touches first and the pen follows. The hand then moves, lifts and comes down again
  // during the stroke, and none of that may end the line or add to it.
  send('pointerdown', 'pen', 4, 100, 500);
  for (const x of [150, 200]) {
    send('pointermove', 'touch', 2, 600 - x, 600);
    send('pointermove', 'pen', 4, x, 500);
  }
  send('pointerup', 'touch', 2, 500, 600);
  send('pointerdown', 'touch', 2, 600, 600);
  send('pointermove', 'pen', 4, 292, 500);
  send('pointerup', 'pen', 4, 292, 500);
  send('pointerup', 'touch', 2, 600, 600);
  expect(store.undoLabels()).toEqual(['Line']);
  // The zoom is still 2, so the pen's 192 px from 100 to 292 are 1 inch.
  expect(store.primary).toMatchObject({ w: expect.closeTo(1), h: expect.closeTo(0) });
});

test.each([
  ['dblclick', 0, doubleClicks],
  ['contextmenu', 2, rightClicks],
] as const)('a %s is on what was pressed, though its place may miss that by a pixel', async (type, button, hooks) => {
  await show(drawing({ a: box(3, 3) }));
  canvas().setPointerCapture = () => undefined;
  const asked = vi.fn();
  hooks.push(asked);
  const { right, top } = drawn('a')!.getBoundingClientRect();
  const send = (type: string, by: number) => {
    const place = { clientX: right + by, clientY: top + 40, button, isPrimary: true, bubbles: true };
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(new PointerEvent(type, place));
  };
  // Pressed 1 px inside the right edge, then 1 px outside, while the last event comes outside both
  // times. The hit must follow the press: the shape first, then nothing.
  for (const by of [-1, 1]) {
    for (const type of ['pointerdown', 'pointerup']) send(type, by);
    // Takes the selection away, so that no handle at the edge lies where the last event goes.
    store.select([]);
    await settled();
    send(type, 1);
  }
  // The registry is shared, so the hook must not stay for later tests.
  hooks.splice(hooks.indexOf(asked), 1);
  expect(asked.mock.calls.map(([, hit]) => hit.sid)).toEqual(['a', undefined]);
});

test('a scrollbar follows the pointer, and leaves it to the drawing beside its thumb', async () => {
  await show(drawing({}, { w: 11, h: 8.5 }));
  const thumb = canvas().querySelector('.scrollbar.across .thumb')!;
  const { left, right, top } = thumb.getBoundingClientRect();
  const isBar = (x: number) => document.elementFromPoint(x, top + 3)?.closest('.scrollbar') !== null;
  // 9 px past the thumb is still in the line of the scrollbar, but a press there has to reach the
  // drawing.
  expect([isBar((left + right) / 2), isBar(right + 9)]).toEqual([true, false]);
  // Only a pointer of the system can be captured.
  thumb.setPointerCapture = () => undefined;
  const send = (type: string, clientX: number) =>
    thumb.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }));
  send('pointerdown', 300);
  send('pointermove', 340);
  const { x, y } = store.scroll;
  // 40 px would be 0.42 inches if the page moved with the thumb one to one; it goes further, and
  // not at all in the other direction.
  expect([x > 0.5, y]).toEqual([true, 0]);
  send('pointerup', 340);
  // After the release a move over the thumb must leave the scroll as it is.
  send('pointermove', 400);
  expect(store.scroll.x).toBe(x);
});
