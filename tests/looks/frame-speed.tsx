// What a change costs around the page: the whole window but its canvas, with a drawing of 5,000 shapes;
// `bench/frame.bench.mjs` prints the milliseconds.
import { render } from 'preact';
import '../../src/app/ui/theme.css';
import '../../src/app/ui/base.css';
import '../../src/app/library/stencils/index.ts';
import '../../src/app/panes/index.ts';
import '../../src/app/shell/edit/index.ts';
import '../../src/app/shell/families/index.ts';
import { store } from '../../src/app/core/store/store.ts';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { PaneArea } from '../../src/app/panes/pane-area.tsx';
import { Ribbon } from '../../src/app/shell/ribbon/ribbon.tsx';
import { TitleBar } from '../../src/app/shell/title-bar/title-bar.tsx';
import { LiveRegion } from '../../src/app/window/live-region.tsx';
import { PageTabs } from '../../src/app/window/page-tabs.tsx';
import { Rulers } from '../../src/app/window/rulers.tsx';
import { StatusBar } from '../../src/app/window/status-bar.tsx';
import './features.ts';

const COUNT = 5000;
const ROUNDS = 30;

const ids = Array.from({ length: COUNT }, (_, i) => `s${i + 1}`);
// The row is not rounded, so the boxes descend in slanting lines: number 150 stands at x 50 and y
// 1.5.
store.setDoc(drawing(Object.fromEntries(ids.map((id, i) => [id, box(i % 100, i / 100, 1, 0.5, `Step ${i}`)]))));

render(
  <div class="frame">
    <TitleBar />
    <Ribbon />
    <PaneArea side="left" />
    <Rulers />
    <PageTabs />
    <PaneArea side="right" />
    <StatusBar />
    <LiveRegion />
  </div>,
  document.getElementById('root')!,
);

const settled = () => new Promise<void>(done => requestAnimationFrame(() => setTimeout(done)));

/** The middle of many rounds: from the notification until every view has been drawn again. */
async function cost(change: (round: number) => void): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // The change runs before the clock starts, so its own cost is left out.
    change(round);
    // What the change itself asked for is done here and now.
    const start = performance.now();
    store.emitNow();
    // Preact queues its renders as microtasks, so they run during this wait and count. The second
    // turn catches updates that the first one caused.
    await Promise.resolve();
    await Promise.resolve();
    times.push(performance.now() - start);
    await settled();
  }
  // With 30 sorted times this takes index 15, the upper of the two middle ones. ROUNDS must stay
  // even, or the index would be a fraction and give undefined.
  return times.sort((a, b) => a - b)[ROUNDS / 2]!;
}

const results: Record<string, number> = {};
await settled();
await settled();
// The baseline: a notification with nothing behind it, to compare the other results with.
results['nothing changed'] = await cost(() => undefined);
results.scrolled = await cost(round => {
  store.scroll = { x: round / 10, y: 0 };
});
// Each round picks another shape, so the selection really changes each time.
results['one shape selected'] = await cost(round => store.select([ids[round]!]));
results['one shape moved'] = await cost(() =>
  store.preview((_, page) => {
    page.shapes.s1!.x += 0.1;
  }),
);
// Drops the preview, so that the next measurements do not carry the moved shape along.
store.cancelPreview();
results['all selected'] = await cost(() => store.select(ids));
// Relies on the step before, which leaves all shapes selected; the same holds for moving them all
// below. The order of these steps must stay.
results['scrolled with all'] = await cost(round => {
  store.scroll = { x: round / 10, y: 0 };
});
results['moved all'] = await cost(() =>
  store.preview((_, page) => {
    for (const id of ids) page.shapes[id]!.x += 0.1;
  }),
);

// The results are put on the window before the title changes, so they are there for whoever waits
// for 'Ready'.
Object.assign(window, { results });
document.title = 'Ready';
