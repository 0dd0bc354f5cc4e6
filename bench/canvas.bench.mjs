// How quick the canvas is in a real window: labelled boxes with half as many glued connectors, in milliseconds.
// Gestures are mean frames; in brackets stands what each may take.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { startEditor } from '../scripts/editor.mjs';

/**
 * SHAPES takes counts with commas between them: "500,2000" gives [500, 2000]. Without it the two
 * standard sizes are measured.
 */
const SIZES = process.env.SHAPES?.split(',').map(Number) ?? [1000, 5000];
const MANY = 20_000;
/**
 * The first limit of a pair belongs to sizes up to 1000 boxes, the second to larger ones. The keys
 * must be the names under which measure() stores its results, because the table is printed by
 * looking them up in this order.
 */
const LIMITS = {
  'document to complete picture': [300, 1000],
  'drag, zoom 1': [17, 18],
  'its slowest frames, one in twenty': [34, 34],
  'pan, zoom 1': [17, 18],
  'zoom, from zoom 1': [17, 18],
  'drag, everything in view': [18, 40],
  'pan, everything in view': [18, 40],
  'zoom, everything in view': [18, 40],
  'select all': [40, 200],
  'move all by one step': [80, 400],
  'undo that': [50, 200],
};

/** What runs in the page: the scene, and clocks. */
function install() {
  // Playwright sends this function to the page as source text, so it can use nothing from the
  // module around it, and the store has to come from a global of the page.
  const { store } = globalThis.__orvandel;
  const painted = () =>
    new Promise(done => {
      // A message posted in the frame callback arrives as a task of its own, normally after that
      // frame's layout and paint. Reading the clock in requestAnimationFrame itself would leave
      // that work out.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => done(performance.now());
      requestAnimationFrame(() => port2.postMessage(0));
    });

  /** Draws the scene, connectors routed, and gives it as a document that nobody has seen yet. */
  const scene = count => {
    // Wider than high: 1000 boxes give 40 columns and 25 rows, on a page of 68 by 31.
    const columns = Math.round(Math.sqrt(count * 1.6));
    const rows = Math.ceil(count / columns);
    store.exec('Scene', (_doc, page) => {
      // With room at the right, or the page would grow with the step.
      page.w = columns * 1.6 + 4;
      page.h = rows * 1.2 + 1;
      const shapes = {};
      for (let i = 0; i < count; i++) {
        const [x, y] = [1.2 + (i % columns) * 1.6, 1 + Math.floor(i / columns) * 1.2];
        const text = { paras: [{ runs: [{ t: `Step ${i + 1}` }] }] };
        const geom = { t: 'preset', p: 'rect' };
        shapes[`s${i}`] = { id: `s${i}`, kind: 'shape', name: `Box ${i}`, x, y, w: 1, h: 0.6, geom, text };
      }
      // Connectors start at the boxes with even numbers. Two of three lead to the next box, the
      // third to the box one row below, unless that row does not exist. With 1000 boxes connector
      // 3 runs from s6 to s46, but connector 498 from s996 to s997.
      for (let i = 0; i < count / 2; i++) {
        const from = 2 * i;
        const to = from + (i % 3 || from + columns >= count ? 1 : columns);
        const ends = { begin: { shape: `s${from}` }, end: { shape: `s${to}` } };
        const conn = { route: 'rightAngle', dynamic: true, jumps: true, textPos: 0.5, ...ends };
        shapes[`c${i}`] = { id: `c${i}`, kind: 'line', name: `Connector ${i}`, x: 0, y: 0, w: 0, h: 0, conn };
      }
      page.shapes = shapes;
      page.root = Object.keys(shapes);
    });
    // The copy shares no object with the store's document, and its page gets a new id, so nothing
    // that was kept for the drawn page can shorten the measured opening.
    const doc = structuredClone(store.doc);
    doc.pages[0].id = `pg-${count}-${Math.random()}`;
    return doc;
  };

  globalThis.bench = {
    async open(count) {
      const doc = scene(count);
      // An empty page comes first, and a second of rest, so that the work of building the scene is
      // over before the clock starts.
      store.setDoc({ ...doc, pages: [{ ...doc.pages[0], id: 'empty', shapes: {}, root: [] }] });
      await new Promise(done => setTimeout(done, 1000));
      const start = performance.now();
      store.setDoc(doc);
      const all = doc.pages[0].root.length;
      // The shapes may need several frames to appear, so they are counted again after each one.
      // The time ends with the first frame that finds as many elements as the page has shapes.
      for (;;) {
        const end = await painted();
        if (document.querySelectorAll('[data-testid=canvas] .shp').length >= all) return end - start;
      }
    },
    show(count) {
      store.setDoc(scene(count));
    },
    /** A drawing with nothing in it, which need not be saved. */
    empty() {
      // The count must be taken before the document is replaced; awaitPicture() compares with it
      // later.
      this.count = store.docPage.root.length;
      store.setDoc({ ...store.doc, id: 'none', pages: [{ ...store.docPage, id: 'empty', shapes: {}, root: [] }] });
    },
    /** `time` becomes the time until all shapes of the last drawing are there again. */
    awaitPicture() {
      const start = performance.now();
      const wait = async () => {
        for (;;) {
          const end = await painted();
          if (document.querySelectorAll('[data-testid=canvas] .shp').length >= this.count) return end - start;
        }
      };
      // The promise is kept, not returned: page.evaluate() would otherwise wait for a picture that
      // comes only after the key is pressed, which is the caller's next step.
      this.time = wait();
    },
    /** The box nearest to the middle of the canvas, in window pixels. */
    middle() {
      const box = document.querySelector('[data-testid=canvas]').getBoundingClientRect();
      const { scroll, zoom, page } = store;
      // The scroll position is the page point at the canvas's upper left corner, and one page unit
      // is 96 pixels at zoom 1. With scroll.x 2 and zoom 0.5, a box at x 4 lies 96 pixels from the
      // left edge.
      const places = Object.values(page.shapes)
        .filter(({ kind }) => kind === 'shape')
        .map(({ x, y }) => ({ x: (x - scroll.x) * 96 * zoom + box.left, y: (y - scroll.y) * 96 * zoom + box.top }));
      const far = ({ x, y }) => Math.hypot(x - box.left - box.width / 2, y - box.top - box.height / 2);
      return places.reduce((best, place) => (far(place) < far(best) ? place : best));
    },
    look(zoom) {
      const { w, h } = store.page;
      store.zoom = zoom;
      // Puts the middle of the page 6 units right of the canvas's corner and 4 below it, which is
      // 576 by 384 pixels at zoom 1.
      store.scroll = { x: w / 2 - 6, y: h / 2 - 4 };
      store.emit();
    },
    frames: [],
    watch() {
      this.frames = [];
      // The loop has no other stop than measured(), which sets frames to null: the callback still
      // waiting then records nothing and asks for no further frame.
      const next = time => {
        this.frames?.push(time);
        if (this.frames) requestAnimationFrame(next);
      };
      requestAnimationFrame(next);
    },
    /** The mean frame, and the shortest of the slowest twentieth. */
    measured() {
      const { frames } = this;
      this.frames = null;
      // The index counts from the shortened list, so frames[i] is the frame before: [0, 16, 33]
      // gives 16 and 17.
      const each = frames.slice(1).map((time, i) => time - frames[i]);
      each.sort((a, b) => a - b);
      // With 60 intervals the index is 57, the shortest of the three slowest. At least two frames
      // are needed, or the mean is 0 / 0.
      return { mean: (frames.at(-1) - frames[0]) / each.length, slow: each[Math.floor(each.length * 0.95)] };
    },
    /** Waits for the next key; `time` becomes the time from there to the picture that it leads to. */
    awaitKey() {
      this.time = new Promise(done => {
        const hear = async ({ key }) => {
          // Pressing Control+a sends a keydown for Control first. It is passed over, so the clock
          // starts at the letter.
          if (key === 'Control') return;
          removeEventListener('keydown', hear, true);
          const start = performance.now();
          done((await painted()) - start);
        };
        // Capturing on the window hears the key before handlers further down, so their work falls
        // inside the measured time.
        addEventListener('keydown', hear, true);
      });
    },
  };
}

/**
 * The pointer must already be at x, y. Sixty awaited moves take it 120 pixels right and 60 down.
 */
const drag = page => async (x, y) => {
  await page.mouse.down();
  for (let i = 1; i <= 60; i++) await page.mouse.move(x + 2 * i, y + i);
  await page.mouse.up();
};

/** The mean frame while one box is dragged at zoom 1: the number of the others should not matter. */
async function dragAmong(page, count) {
  await page.evaluate(count => globalThis.bench.show(count), count);
  await page.evaluate(() => globalThis.bench.look(1));
  // Gives the large scene time to be drawn, so that this work does not fall into the watched
  // frames.
  await pause(3000);
  const { x, y } = await page.evaluate(() => globalThis.bench.middle());
  await page.mouse.move(x, y);
  await page.evaluate(() => globalThis.bench.watch());
  await drag(page)(x, y);
  return (await page.evaluate(() => globalThis.bench.measured())).mean;
}

async function measure(page, count) {
  const results = {};
  results['document to complete picture'] = await page.evaluate(count => globalThis.bench.open(count), count);
  // The box is looked up anew for each gesture, since the one before may have moved it or the
  // view. Watching starts after the pointer is in place.
  const gesture = async (name, act) => {
    await pause(600);
    const { x, y } = await page.evaluate(() => globalThis.bench.middle());
    await page.mouse.move(x, y);
    await page.evaluate(() => globalThis.bench.watch());
    await act(x, y);
    const { mean, slow } = await page.evaluate(() => globalThis.bench.measured());
    results[name] = mean;
    if (name === 'drag, zoom 1') results['its slowest frames, one in twenty'] = slow;
  };
  const pan = async () => {
    // Thirty steps one way and thirty back add up to nothing, so the next gesture starts from
    // about the same view.
    for (let i = 0; i < 60; i++) await page.mouse.wheel(i < 30 ? 12 : -12, i < 30 ? 8 : -8);
  };
  const zoom = async () => {
    // Control stays down through the wheel steps and must be released afterwards, or later input
    // would count as pressed with it.
    await page.keyboard.down('Control');
    for (let i = 0; i < 60; i++) await page.mouse.wheel(0, i < 30 ? -12 : 12);
    await page.keyboard.up('Control');
  };
  await gesture('drag, everything in view', drag(page));
  await gesture('pan, everything in view', pan);
  await gesture('zoom, everything in view', zoom);
  const key = async (name, keys) => {
    // The listener has to be in place before the key is pressed, and the result is fetched after
    // it.
    await page.evaluate(() => globalThis.bench.awaitKey());
    await page.keyboard.press(keys);
    results[name] = await page.evaluate(() => globalThis.bench.time);
    await pause(1000);
  };
  // These three build on each other: the arrow moves what was selected, and undo takes back that
  // move.
  await key('select all', 'Control+a');
  await key('move all by one step', 'ArrowRight');
  await key('undo that', 'Control+z');
  await page.keyboard.press('Escape');
  await page.evaluate(() => globalThis.bench.look(1));
  await gesture('drag, zoom 1', drag(page));
  await gesture('pan, zoom 1', pan);
  await gesture('zoom, from zoom 1', zoom);
  return results;
}

/** Saves the drawing that is shown, and opens it again: from the chosen file to the complete picture. */
async function openFromDisk(page) {
  const path = join(folder, 'bench.orvandel');
  // The reply to the file dialog is laid ready before the key that opens it, once for saving and
  // once for opening.
  await answer(path);
  await page.keyboard.press('Control+s');
  // The drawing may be emptied only when the file is written, which a path and a cleared dirty
  // flag show.
  await page.waitForFunction(() => __orvandel.store.filePath !== null && !__orvandel.store.dirty);
  await page.evaluate(() => globalThis.bench.empty());
  await answer(path);
  await page.evaluate(() => globalThis.bench.awaitPicture());
  await page.keyboard.press('Control+o');
  return page.evaluate(() => globalThis.bench.time);
}

const { page, folder, answer, stop } = await startEditor({ settings: { app: { startScreen: false } } });
try {
  await page.waitForSelector('[data-testid=canvas]');
  await page.evaluate(install);
  const tables = [];
  for (const count of SIZES) tables.push(await measure(page, count));
  // Saves and reopens what the last size left in the window, so it must run before dragAmong()
  // replaces the drawing.
  const fromDisk = await openFromDisk(page);
  const many = await dragAmong(page, MANY);
  await stop();
  console.log(`${''.padEnd(32)}${SIZES.map(count => `${count} boxes`.padStart(18)).join('')}`);
  for (const [name, limits] of Object.entries(LIMITS)) {
    const cells = SIZES.map((count, i) => {
      const limit = limits[count > 1000 ? 1 : 0];
      // Names with a comma are those of frame times, which get one decimal; the others are rounded
      // to whole milliseconds.
      return `${tables[i][name].toFixed(name.includes(',') ? 1 : 0)} (${limit})`.padStart(18);
    });
    console.log(name.padEnd(32) + cells.join(''));
  }
  console.log(`${'file to complete picture'.padEnd(32)}${fromDisk.toFixed(0).padStart(18)}`);
  console.log(`${`drag, zoom 1, ${MANY} boxes`.padEnd(32)}${many.toFixed(1).padStart(18)}`);
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
