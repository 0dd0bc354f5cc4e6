// How quick Gantt charts, calendars and timelines are in the running editor, in milliseconds; in brackets stands what each
// may take. Drags are mean frames.
import { rmSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { startEditor } from '../scripts/editor.mjs';

const { page, folder, stop } = await startEditor({ settings: { app: { startScreen: false } } });

/**
 * The limit is printed beside the time for comparison; going over it does not make the run fail.
 */
const show = (name, time, limit) => console.log(`${name.padEnd(48)}${time.toFixed(1).padStart(7)} (${limit})`);

/** A page of its own for what a function puts there, seen at zoom 1 from its corner. */
async function open(fill) {
  await page.evaluate(() => __qv.run('newPage'));
  // The function travels as source text, so it can use globals of the page but nothing from this
  // file.
  await page.evaluate(fill);
  // Zoom and scroll are set after filling, so that a view changed by the commands does not shift
  // the places that at() finds.
  await page.evaluate(() => {
    __qv.view.zoomTo(1);
    __qv.store.set('scroll', { x: 0, y: 0 });
  });
  await pause(1000);
}

/** Where a shape's box has a point, in window pixels. */
const at = (id, x, y) =>
  page.evaluate(
    ([id, x, y]) => {
      // x and y are parts of the shape's width and height: 0.5, 0.5 is its middle and 1, 0.5 the
      // middle of its right edge. The point goes from the shape to the page, from there to the
      // canvas, and the canvas's corner makes it window pixels.
      const { store, geo, view } = __qv;
      const shape = store.docPage.shapes[id];
      const place = geo.apply(geo.worldMatrix(store.docPage, shape), { x: x * shape.w, y: y * shape.h });
      const screen = view.toScreen(place);
      const { left, top } = document.querySelector('[data-testid=canvas]').getBoundingClientRect();
      return [left + screen.x, top + screen.y];
    },
    [id, x, y],
  );

async function drag(name, [x, y]) {
  await page.mouse.move(x, y);
  await page.evaluate(() => {
    window.pictures = [];
    // Runs until `pictures` is taken away below; the callback still waiting then does nothing
    // more.
    const next = time => {
      window.pictures?.push(time);
      if (window.pictures) requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
  });
  await page.mouse.down();
  for (let i = 1; i <= 60; i++) await page.mouse.move(x + 2 * i, y);
  // Read before the button is released, so the work of dropping is not part of the mean. A list of
  // n frames has n - 1 intervals between them.
  const time = await page.evaluate(() => {
    const { pictures } = window;
    window.pictures = undefined;
    return (pictures.at(-1) - pictures[0]) / (pictures.length - 1);
  });
  await page.mouse.up();
  show(name, time, 18);
}

/**
 * Finds a part of the chart by its `gk`, such as "b:2" for a bar, and fails if there is none.
 */
const part = key =>
  page.evaluate(key => Object.values(__qv.store.docPage.shapes).find(({ sol }) => sol?.gk === key).id, key);

try {
  await page.waitForFunction(() => '__qv' in globalThis);
  const scheduled = await page.evaluate(() => {
    const { newGanttDef, schedule } = __qv.gantt;
    const times = Array.from({ length: 10 }, () => {
      // A chart with one task supplies the pattern for 2000. Each round builds its own chart
      // before the clock starts, so none is scheduled twice.
      const chart = newGanttDef({ tasks: 1, start: '2027-01-04' });
      const [task] = chart.tasks;
      chart.tasks = Array.from({ length: 2000 }, (_, i) => ({ ...task, id: i + 1 }));
      // The links run backwards, from [1999, 2000] to [1, 2], so a task's predecessor is settled
      // by a link that stands later in the list.
      chart.links = Array.from({ length: 1999 }, (_, i) => [1999 - i, 2000 - i]);
      const start = performance.now();
      schedule(chart);
      return performance.now() - start;
    });
    return Math.min(...times);
  });
  show('2,000 linked tasks scheduled, last link first', scheduled, 50);

  await open(() => {
    const { store, run } = __qv;
    run('insertGantt', { tasks: 200, start: '2027-01-04', at: { x: 0, y: 0 } });
    const bars = Object.values(store.docPage.shapes).filter(({ sol }) => sol?.gk?.startsWith('b:'));
    // Groups of ten bars are selected and linked, which gives 20 chains. A dragged bar can thus
    // push only the tasks of its own chain.
    for (let i = 0; i < 200; i += 10) {
      store.select(bars.slice(i, i + 10).map(({ id }) => id));
      run('ganttLink');
    }
  });
  await drag('a bar dragged, 200 tasks linked in tens', await at(await part('b:2'), 0.5, 0.5));
  await page.mouse.click(...(await at(await part('c:1:dur'), 0.5, 0.5)));
  await page.keyboard.type('3');
  // Set up after the 3 is typed, so the first key it hears is Enter. The promise is left on the
  // window, because waiting for it here would hold up the press that fulfils it.
  await page.evaluate(() => {
    window.shown = new Promise(done => {
      const hear = () => {
        const start = performance.now();
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => done(performance.now() - start);
        requestAnimationFrame(() => port2.postMessage(0));
      };
      addEventListener('keydown', hear, { capture: true, once: true });
    });
  });
  await page.keyboard.press('Enter');
  show('a duration typed there', await page.evaluate(() => window.shown), 50);

  await open(() => {
    const { store, run } = __qv;
    // Months count from zero here: 2 is March, which the dates of the entries below must match.
    run('insertCalendar', { kind: 'month', year: 2027, month: 2 });
    const [id] = store.sel;
    store.exec('Entries', (doc, page) => {
      // 150 entries over 30 days make five a day. The layout is done once, after the last of them.
      for (let i = 0; i < 150; i++) {
        const date = `2027-03-${String(1 + (i % 30)).padStart(2, '0')}`;
        __qv.calendar.addAppt(doc, page, { cal: id, date, from: '09:00', to: '10:00', subject: `Call ${i}` });
      }
      __qv.calendar.layoutCalendar(doc, page, id);
    });
    store.select([id]);
  });
  const month = await page.evaluate(() => __qv.store.sel[0]);
  // The calendar is taken hold of near its upper edge, in the middle of its width.
  await drag('a month with 150 entries dragged', await at(month, 0.5, 0.04));

  await open(() => {
    const { store, run } = __qv;
    run('insertTimeline', { start: '2027-01-01', end: '2027-12-31' });
    const [id] = store.sel;
    for (let i = 0; i < 100; i++) {
      // Days end at 28, so the date exists in any month: number 13 becomes 2027-02-14.
      const date = `2027-${String(1 + (i % 12)).padStart(2, '0')}-${String(1 + (i % 28)).padStart(2, '0')}`;
      run('timelineAddMilestone', { date, text: `Milestone ${i}` });
    }
    // Selects the timeline itself again after the milestones, so that the drag at its right end
    // finds it selected and stretches it.
    store.select([id]);
  });
  const timeline = await page.evaluate(() => __qv.store.sel[0]);
  await drag('a timeline with 100 markers stretched', await at(timeline, 1, 0.5));
} finally {
  await stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
