/*
 * Checks that steps stay in their lane and phase while a chart is put in order, spaced, moved,
 * copied or resized. Each test starts from a new drawing to which three phases are added, notes
 * the home of each step, runs a command on the shared store and compares the homes again. Noting
 * them also checks the data stored on the steps against where they really stand. After each test
 * the page must be free of faults.
 */
import { beforeEach, expect, test } from 'vitest';
import { pasteShapes } from '../../canvas/clipboard/paste-shapes.ts';
import { selectionPayload } from '../../canvas/clipboard/payload.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { placeBasic } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { faults } from '../../core/testing/random.ts';
import type { Shape } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import '../../shell/edit/index.ts';
import '../../shell/families/layout.ts';
import '../../shell/families/pages.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import { run } from '../../ui/commands.ts';
import { axesOf, frameLanes, frameSeparators, isFrame } from './chart.ts';
import './index.ts';

/**
 * These are functions because a change puts a new page into the store: a page or shape kept from
 * before still shows the old state, which the tests use for comparing.
 */
const page = () => store.docPage;
const frame = () => Object.values(page().shapes).find(isFrame)!;
/**
 * Goes lane by lane, and members may include lines, so callers that mean only boxes filter these
 * out.
 */
const steps = () => frameLanes(page(), frame()).flatMap(lane => lane.cont!.members.map(id => page().shapes[id]!));

/** Each step with its lane, and with the phase that holds all of it; what its data say must be the same. */
function homes(): Record<string, string> {
  const phases = frameSeparators(page(), frame());
  return Object.fromEntries(
    steps()
      .filter(({ kind }) => kind !== 'line')
      .map(step => {
        const [box, data] = [shapeBounds(page(), step), new Map(step.data?.map(({ label, value }) => [label, value]))];
        // A step that crosses the border of a phase is in none: around is then undefined, and its
        // data must have no phase either. The small tolerance along x allows for rounding where a
        // step touches a border.
        const around = phases.find(phase => {
          const room = shapeBounds(page(), phase);
          return (
            room.x <= box.x + 1e-6 &&
            box.x + box.w <= room.x + room.w + 1e-6 &&
            room.y <= box.y &&
            box.y + box.h <= room.y + room.h
          );
        });
        expect([data.get('Function'), data.get('Phase')]).toEqual([
          plainTextOf(page().shapes[step.memberOf!]!),
          around && plainTextOf(around),
        ]);
        // The text is the key, so of two steps with the same text only the later one counts.
        return [plainTextOf(step), `${data.get('Function')}, ${data.get('Phase')}`];
      }),
  );
}

/** Phases stand edge to edge up to the end of their chart. */
function areWhole(): void {
  const { along, length } = axesOf(frame());
  const boxes = frameSeparators(page(), frame()).map(phase => shapeBounds(page(), phase));
  const chart = shapeBounds(page(), frame());
  for (const [i, box] of boxes.entries()) {
    // The last phase has no next one and is held against the end of the chart instead. Without a
    // number of digits, toBeCloseTo allows a difference of less than 0.005.
    expect(box[along] + box[length]).toBeCloseTo(boxes[i + 1]?.[along] ?? chart[along] + chart[length]);
  }
}

beforeEach(() => {
  store.setDoc(makeFromTemplate(templateById('cff'), 'us', 0));
  for (let i = 0; i < 3; i++) run('cffAddPhase');
  // Vitest runs a function returned from beforeEach after the test, so this looks at the page each
  // test leaves behind.
  return () => expect(faults(page())).toEqual([]);
});

test.each([
  ['relayout', 'flow-lr'],
  ['relayout', 'flow-tb'],
  ['relayout', { style: 'tree-lr', spacing: 2 }],
  ['relayout', { style: 'radial', spacing: 0.2 }],
  ['relayout', 'flow-tb', 'v'],
  ['relayout', { style: 'flow-lr', spacing: 1 }, 'v'],
])('steps keep lane and phase: %s, %o, %s', (command, how, dir = 'h') => {
  run('cffOrientation', dir);
  // Taken after the chart was turned, so that only the command itself is compared, and undo has to
  // lead back to the turned chart.
  const before = homes();
  const was = page();
  run(command, how);
  expect(page()).not.toBe(was);
  expect(homes()).toEqual(before);
  areWhole();
  store.undo();
  // The very same page object has to come back after one undo, so the whole command must be a
  // single step of the history.
  expect(page()).toBe(was);
});

test.each([
  ['autoAlignSpace', ['Check order', 'In stock?', 'Ship order', 'Receive order']],
  ['distH', ['Place order', 'Ship order', 'Receive order']],
  ['distV', ['Place order', 'Choose another item', 'Ship order']],
])('steps that come to the edge of their lane or phase stay in it: %s', (command, names) => {
  store.exec('Spacing', (_, page) => {
    page.layout.spacing = 0.1;
  });
  // Noted after the spacing was changed, or that change alone would make the page differ from was.
  const [before, was] = [homes(), page()];
  store.select(names.map(name => steps().find(step => plainTextOf(step) === name)!.id));
  run(command);
  expect(page()).not.toBe(was);
  expect(homes()).toEqual(before);
});

test('the steps of a lane that becomes the first one keep below the names of the phases', () => {
  const [first, second] = frameLanes(page(), frame()) as [Shape, Shape];
  const [step] = second.cont!.members;
  store.exec('Move', (_, page) => {
    // A shape's y is its middle, so half its height is added: in a lane that begins at 3, a step
    // 0.6 high gets y 3.35 and its upper edge lies at 3.05.
    page.shapes[step!]!.y = shapeBounds(page, second).y + page.shapes[step!]!.h / 2 + 0.05;
  });
  const before = homes();
  // Moving the first lane down by 3 brings the second to the top, where the step's small distance
  // from its lane's edge no longer suffices.
  store.exec('Move', (_, page) => moveShapes(page, [first.id], 0, 3));
  expect(shapeBounds(page(), page().shapes[step!]!).y).toBeGreaterThan(
    shapeBounds(page(), frameSeparators(page(), frame())[0]!).y + 0.29,
  );
  expect(homes()).toEqual(before);
});

test('lanes that are copied to another page are one chart there, with its phases; beside the old ones they join its chart', async () => {
  const [first, second] = frameLanes(page(), frame()) as [Shape, Shape];
  const before = homes();
  store.select([first.id, second.id]);
  const payload = selectionPayload()!;
  const count = () => Object.values(page().shapes).filter(({ sol }) => sol?.cff).length;
  await pasteShapes(payload);
  // The chart has 7 such shapes: itself, three lanes and three phases. The two copied lanes make
  // 9. Their steps bear the same texts as the old ones, so homes stay equal only if the copies
  // came into lanes and phases of the same names.
  expect([count(), homes()]).toEqual([9, before]);
  run('newPage');
  await pasteShapes(payload);
  const copied = Object.entries(before).filter(([, home]) => !home.startsWith('Fulfillment'));
  // The new page holds one chart, two lanes and three phases, which makes 6; homes in the lane
  // that was not copied are left out.
  expect([count(), homes()]).toEqual([6, Object.fromEntries(copied)]);
});

test.each(['h', 'v'])('phases that get wider or are put in between leave each step in its own: %s', dir => {
  run('cffOrientation', dir);
  const { along, length } = axesOf(frame());
  const before = homes();
  const wider = (at: number) => {
    const { id } = frameSeparators(page(), frame())[at]!;
    const box = shapeBounds(page(), page().shapes[id]!);
    store.exec('Size', (_, page) => setBox(page, id, { ...box, [length]: box[length] + 1.2 }));
    const now = shapeBounds(page(), page().shapes[id]!);
    // The phase has to grow at its end, with its beginning in place. The arrow function keeps map
    // from passing the index to closeTo as its precision.
    expect([now[along], now[length]]).toEqual([box[along], box[length] + 1.2].map(value => expect.closeTo(value)));
    expect(homes()).toEqual(before);
    areWhole();
  };
  for (const at of [0, 1, 2]) wider(at);
  // With the first phase selected, the new one comes in between. Homes contain the names of
  // phases, so the old ones must keep theirs too.
  store.select([frameSeparators(page(), frame())[0]!.id]);
  run('cffAddPhase');
  expect(homes()).toEqual(before);
  areWhole();
});

test('a text that stands beside a step goes with it when the chart is put in order', () => {
  const step = steps().find(shape => plainTextOf(shape) === 'Ship order')!;
  store.exec('Note', (doc, page) => {
    // The note's middle is 0.2 below the step's lower edge and half its height is 0.125, which
    // leaves a gap of 0.075.
    const note = placeBasic(doc, page, 'text', step.x, step.y + step.h / 2 + 0.2, 1, 0.25);
    note.text = textOf('by train');
    return [note.id];
  });
  const { id } = store.primary!;
  const off = store.primary!.y - step.y;
  run('relayout', 'flow-lr');
  const [now, note] = [page().shapes[step.id]!, page().shapes[id]!];
  // The step must really have moved, or the note would keep its distance without doing anything.
  expect(now.x).not.toBeCloseTo(step.x);
  expect([note.x - now.x, note.y - now.y]).toEqual([expect.closeTo(0), expect.closeTo(off)]);
});

test('a step that stands over several lanes goes on doing so when the chart is put in order, and hides none', () => {
  const wide = steps().find(shape => plainTextOf(shape) === 'Ship order')!;
  // Now reaches from 3.5 to 7.7 down the page, while its place and width along the lanes stay.
  store.exec('Size', (_, page) => setBox(page, wide.id, { ...shapeBounds(page, wide), y: 3.5, h: 4.2 }));
  const was = shapeBounds(page(), page().shapes[wide.id]!);
  // The height of the first lane is skipped here and by slice(1) below, so it alone may change.
  const [, first, ...others] = frameLanes(page(), frame()).map(({ h }) => h);
  run('relayout', 'flow-lr');
  const now = shapeBounds(page(), page().shapes[wide.id]!);
  expect([now.y, now.h]).toEqual([was.y, was.h].map(value => expect.closeTo(value)));
  expect(
    frameLanes(page(), frame())
      .map(({ h }) => h)
      .slice(1),
  ).toEqual([first, ...others]);
  // Lines are left out, since connectors that end at the wide step may touch its bounds.
  const hidden = steps().filter(
    step => step.kind !== 'line' && step.id !== wide.id && rectsIntersect(shapeBounds(page(), step), now),
  );
  expect(hidden).toEqual([]);
});
