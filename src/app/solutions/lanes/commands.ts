/*
 * Defines the commands that add to, turn and style swimlane charts. Apart from inserting at a
 * given index, starting a chart and extending a pool that stands alone, they go through editFrame,
 * which finds the target chart, runs a recipe on the draft page and then lays the chart out again.
 * Recipes measure on `now`, the page before the edit, and write to `page`; mixing the two up would
 * count a change twice or miss it. What a recipe returns, such as the id of a new lane, is handed
 * on to the store.
 */
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { mayChange } from '../../core/store/may-change.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { masterOf } from '../../core/style/geometry.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { measuredWidth } from '../../generators/text-width.ts';
import { def } from '../../ui/commands.ts';
import {
  axesOf,
  frameLanes,
  frameOf,
  frameSeparators,
  headingSize,
  isFrame,
  isVertical,
  targetFrame,
  titleBarOf,
} from './chart.ts';
import { insertPoolLane } from './join-pool.ts';
import { lineOf } from './lane-data.ts';
import { layoutCffFrame } from './layout.ts';
import {
  addCffFrame,
  addPhase,
  HEADING,
  insertLane,
  LANE_BREADTH,
  laneMaster,
  separatorMaster,
  TITLE_BAR,
} from './new-chart.ts';
import { areEven, nextPhase, spreadPhases } from './next-phase.ts';
import { isPool } from './pool-lanes.ts';
import { turnChart } from './turn-chart.ts';

/**
 * In inches, as sol.margin is. The keys are the names that the "Margins" command accepts.
 */
const CFF_MARGINS: Readonly<Record<string, number>> = {
  none: 0,
  small: 0.0625,
  medium: 0.125,
  large: 0.25,
  xlarge: 0.5,
};

const hasChart = (): boolean => targetFrame(store.docPage) !== undefined;

/** Edits the chart that commands work on and lays it out; nothing without one. `now` is the page before the edit. */
function editFrame(label: string, recipe: (frame: Shape, page: Page, now: Page, doc: Doc) => unknown): void {
  // Kept from before store.exec, so that recipes can still measure the old places after they have
  // begun to change the draft.
  const now = store.docPage;
  const frame = targetFrame(now);
  if (!frame || !mayChange(frame.id)) return;
  store.exec(
    label,
    (doc, page) => {
      // The frame is fetched from the draft page by its id, because the one found above belongs to
      // the page before the edit and must not be written to.
      const select = recipe(page.shapes[frame.id]!, page, now, doc);
      // Comes after the recipe, since the layout has to work from the new sizes, flow and lanes.
      layoutCffFrame(page, frame);
      return select;
    },
    { arranges: true },
  );
}

/** Across the headings of lanes whose labels read across them, at least and at most. */
const WIDE_HEADING = { least: 0.9, most: 2 };

/** So wide that no word of the labels is broken. */
function wideHeading(page: Page, lanes: readonly Shape[]): number {
  const { doc } = store;
  const widths = lanes.flatMap(lane => {
    // Measured with the style in effect for the lane, theme included, with 12 as the size where
    // none is set.
    const { size = 12 } = effectiveStyle(doc, lane, themeOf(doc, page)).char;
    return lineOf(lane)
      .split(/\s+/)
      .map(word => measuredWidth(word, size) + 0.15);
  });
  // The upper limit wins over a longer word. With 0.15 added, a widest word of 0.5 gives 0.65 and
  // so 0.9, one of 1.1 gives 1.25, and one of 3 is held at 2. Without lanes the result is the
  // least width.
  return Math.min(WIDE_HEADING.most, Math.max(WIDE_HEADING.least, ...widths));
}

/** Moves what lies in the lanes of a chart, and its separators, along the lanes. */
function moveInside(page: Page, now: Page, frame: Shape, way: number): void {
  // The computed key replaces one of the two zeros, so the move is along x for lanes across the
  // page and along y for lanes down it.
  const by = { x: 0, y: 0, [axesOf(frame).along]: way };
  // Members and separators are listed from the page before the edit, so only what the chart held
  // then is moved.
  const held = frameLanes(now, frame).flatMap(({ cont }) => cont!.members);
  moveShapes(page, [...held, ...frameSeparators(now, frame).map(({ id }) => id)], by.x, by.y);
}

const lanesOf = (): Shape[] => {
  const frame = targetFrame(store.docPage);
  return frame ? frameLanes(store.docPage, frame) : [];
};

function addChart(): void {
  store.exec(
    'Insert Swimlane',
    (doc, page) => {
      // Leaves 0.75 free on either side but never gets narrower than 4: a page 11 wide gives 9.5,
      // and one 5 wide gives 4, which reaches beyond the right margin.
      const { lanes } = addCffFrame(doc, page, {
        x: 0.75,
        y: 0.75,
        w: Math.max(4, page.w - 1.5),
        laneH: LANE_BREADTH,
        lanes: ['Function', 'Function'],
      });
      return [lanes[0]!.id];
    },
    { arranges: true },
  );
}

def('cffAddLane', {
  label: 'Swimlane',
  icon: 'swimlane',
  tip: 'Add a swimlane.',
  run: () => {
    const { primary, docPage } = store;
    // Comes first because a pool outside a chart gets its lane by itself; otherwise the lane would
    // go to another chart on the page, or a new chart would be started.
    if (isPool(primary) && !frameOf(docPage, primary)) return insertPoolLane(primary);
    const frame = targetFrame(docPage);
    // Without a chart the command makes one with two lanes in place of adding a lane.
    if (!frame) return addChart();
    const lanes = frameLanes(store.docPage, frame);
    const selected = lanes.findIndex(({ id }) => id === store.primary?.id);
    // The new lane goes after the selected one. If the selection isn't a lane of this chart,
    // findIndex gives -1 and the lane goes last: after index 2 where there are three.
    const after = selected < 0 ? lanes.length - 1 : selected;
    editFrame('Insert Swimlane', (_, page, _now, doc) => [insertLane(doc, page, frame, after).id]);
  },
});

def('cffInsertLaneAt', {
  label: 'Insert Swimlane Here',
  needs: 'argument',
  run: (arg?: { frame?: string; index?: number }) => {
    const frame = store.docPage.shapes[arg?.frame ?? ''];
    // A missing index turns into NaN and ends the command on the next line; a fraction is rounded
    // to the nearest place.
    const index = Math.round(Number(arg?.index));
    if (!isFrame(frame) || Number.isNaN(index)) return;
    const last = frameLanes(store.docPage, frame).length - 1;
    // The index is where the new lane shall stand, while insertLane takes the one before it. Index
    // 0 gives -1, ahead of all lanes, and with three lanes an index of 9 is held at 2, after the
    // last.
    const after = Math.max(-1, Math.min(index - 1, last));
    store.exec('Insert Swimlane', (doc, page) => [insertLane(doc, page, frame, after).id], { arranges: true });
  },
});

def('cffAddPhase', {
  label: 'Separator',
  icon: 'separator',
  tip: 'Add a separator to mark a phase across the swimlanes.',
  enabled: hasChart,
  run: () =>
    editFrame('Insert Separator', (frame, page, now, doc) => {
      const place = nextPhase(page, now, now.shapes[frame.id]!, store.primary?.id);
      // Numbered by count and not by the names in use: with two separators there, the new one is
      // "Phase 3".
      const id = addPhase(doc, page, frame.id, `Phase ${frameSeparators(now, frame).length + 1}`, place);
      // Evenness is judged on the page before the edit, as the new phase could upset it. Phases
      // that were even are spread again to stay so, and others keep the sizes they were given.
      if (areEven(now, now.shapes[frame.id]!)) spreadPhases(page, frame);
      return [id];
    }),
});

def('cffOrientation', {
  label: 'Orientation',
  enabled: hasChart,
  needs: 'choice',
  run: (dir?: unknown) => {
    const frame = targetFrame(store.docPage);
    // Any choice but 'v' counts as lanes across the page.
    const isDown = dir === 'v';
    // Turning a chart that already runs this way would turn it back, so nothing happens then.
    if (!frame || isVertical(frame) === isDown) return;
    editFrame('Swimlane Orientation', (_, page, now, doc) => {
      // The masters differ by direction, so the document needs those for the new one. That of the
      // separators is added only if the chart has any.
      keepMaster(doc, laneMaster(isDown));
      if (frameSeparators(now, frame).length > 0) keepMaster(doc, separatorMaster(isDown));
      turnChart(page, now, frame);
    });
  },
});

def('cffDirection', {
  label: 'Direction',
  tip: 'Which side the lane labels are on: left to right (labels on the left) or right to left; for vertical lanes, top to bottom or bottom to top.',
  enabled: hasChart,
  needs: 'choice',
  run: (flow?: unknown) => {
    if (flow !== 'normal' && flow !== 'reverse') return;
    editFrame('Swimlane Direction', (frame, page, now) => {
      const was = now.shapes[frame.id]!;
      // A chart without a flow counts as normal. Choosing the direction it already has must not
      // move its contents again. Going to reverse with a heading of 0.4 shifts them by -0.4, and
      // going back by 0.4.
      const isOther = (was.sol?.flow === 'reverse') !== (flow === 'reverse');
      // Where the headings were is room now, and the other way round.
      if (isOther) moveInside(page, now, was, flow === 'reverse' ? -headingSize(now, was) : headingSize(now, was));
      frame.sol!.flow = flow;
    });
  },
});

def('cffMargins', {
  label: 'Margins',
  tip: 'Space kept between the shapes in a lane and its edges.',
  enabled: hasChart,
  needs: 'choice',
  run: (name?: unknown) => {
    // Only the table's own keys pass; a plain lookup would also find inherited names such as
    // "toString".
    if (typeof name !== 'string' || !Object.hasOwn(CFF_MARGINS, name)) return;
    editFrame('Swimlane Margins', frame => {
      frame.sol!.margin = CFF_MARGINS[name]!;
    });
  },
});

const hasTitleBar = (): boolean => {
  const frame = targetFrame(store.docPage);
  return frame !== undefined && titleBarOf(frame) > 0;
};

def('cffTitleBar', {
  label: 'Title Bar',
  tip: 'Show or hide the title bar above the swimlanes.',
  enabled: hasChart,
  checked: hasTitleBar,
  run: () =>
    editFrame('Title Bar', (frame, page, now) => {
      // Taken before the bar changes, so that the chart keeps its corner and only its height
      // follows.
      const box = shapeBounds(now, now.shapes[frame.id]!);
      const size = titleBarOf(frame) > 0 ? 0 : TITLE_BAR;
      // Must be worked out before the next line, because titleBarOf reads the very field that is
      // written there. Hiding a bar of 0.4 gives -0.4, and a chart 3 high becomes 2.6.
      const by = size - titleBarOf(frame);
      frame.sol!.titleBar = size;
      frame.cont!.headingSize = size;
      frame.beh = { ...frame.beh, hideText: size === 0 };
      setBox(page, frame.id, { ...box, h: Math.max(0.1, box.h + by) });
      // Lanes that run down the page begin below the bar.
      const phases = isVertical(frame) ? frameSeparators(now, frame) : [];
      for (const { id, y } of phases) page.shapes[id]!.y = y + by;
    }),
});

/**
 * The lane's own direction goes before that of its master, and without either the label counts as
 * horizontal.
 */
function readsAcross(lane: Shape): boolean {
  const own = lane.style?.block?.direction ?? masterOf(store.doc, lane)?.style?.block?.direction;
  return (own ?? 'horizontal') === 'horizontal';
}

def('cffRotateLabels', {
  label: 'Rotate Lane Labels',
  tip: 'Turn the lane labels to read across or along the lanes.',
  enabled: hasChart,
  // The first lane speaks for all of them, and a page without a chart shows as unchecked.
  checked: () => {
    const [first] = lanesOf();
    return first !== undefined && !readsAcross(first);
  },
  run: () =>
    editFrame('Rotate Lane Labels', (_, page, now) => {
      // Can't be missing here: editFrame has looked for it on the same page and returned early
      // without one.
      const frame = targetFrame(now)!;
      const lanes = frameLanes(now, frame);
      const old = headingSize(now, frame);
      const wide = wideHeading(now, lanes);
      for (const lane of lanes) {
        // Each lane is turned from its own direction, so lanes that differ swap and don't become
        // alike.
        const direction = readsAcross(lane) ? 'vertical' : 'horizontal';
        const { style } = lane;
        const target = page.shapes[lane.id]!;
        target.style = { ...style, block: { ...style?.block, direction } };
        // Wide where the label reads across its heading: horizontal text in lanes across the page,
        // or vertical text in lanes down it. In the two other cases the label runs along the
        // heading, and HEADING is enough.
        target.cont!.headingSize = (direction === 'vertical') === isVertical(frame) ? wide : HEADING;
      }
      const [first] = lanes;
      if (!first) return;
      // Labels that read across their heading need a wider one, and what is in the lanes makes room.
      const by = page.shapes[first.id]!.cont!.headingSize! - old;
      const { length } = axesOf(frame);
      const box = shapeBounds(now, frame);
      setBox(page, frame.id, { ...box, [length]: box[length] + by });
      // With reversed flow the headings are at the far end, so the added length goes there and the
      // contents can stay.
      if (frame.sol?.flow !== 'reverse') moveInside(page, now, frame, by);
    }),
});

const separators = (): Shape[] => {
  const frame = targetFrame(store.docPage);
  return frame ? frameSeparators(store.docPage, frame) : [];
};

def('cffShowSeparators', {
  label: 'Show Separators',
  tip: 'Show or hide the phase separators.',
  // Also keeps the check mark below from counting without separators, since every() is true for an
  // empty list.
  enabled: () => separators().length > 0,
  checked: () => separators().every(({ hidden }) => !hidden),
  run: () => {
    const all = separators();
    // Hides only if all are showing. With one hidden out of three, the first use shows all three
    // and the next one hides them.
    const isHiding = all.every(({ hidden }) => !hidden);
    editFrame('Show Separators', (_, page) => {
      for (const { id, hidden } of all) {
        // Showing removes the field and doesn't set it to false, so a visible separator carries no
        // trace of having been hidden.
        if (isHiding) page.shapes[id]!.hidden = true;
        else if (hidden) delete page.shapes[id]!.hidden;
      }
    });
  },
});

def('laneStyle', {
  label: 'Lane Style',
  enabled: hasChart,
  needs: 'choice',
  run: (effect?: unknown) =>
    editFrame('Lane Style', (_, page) => {
      for (const { id, style } of lanesOf()) {
        const lane = page.shapes[id]!;
        // Anything but a number falls back to effect 0, and c is set to 0 whatever it was before.
        lane.quick = { c: 0, s: typeof effect === 'number' ? effect : 0 };
        // Takes away only the lane's own fill; the rest of its style, such as the label direction,
        // is kept.
        if (style?.fill) delete lane.style!.fill;
      }
    }),
});
