import { centerOf, inflateRect, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { connectorsOf } from '../../core/model/glued-lines.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText, textOf } from '../../core/model/rich-text.ts';
import { descendants } from '../../core/model/tree.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { containerAt, isOpen } from '../../core/pages/drop-target.ts';
import { stepGap } from '../../core/process/step-gap.ts';
import { holdersOf } from '../../core/process/steps.ts';
import { arrowHooks, type Direction } from '../../core/registries/canvas.ts';
import { pinRules } from '../../core/registries/rules.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Master, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { scrollIntoView } from '../../core/view/viewport.ts';
import { masterById } from '../../library/master-by-id.ts';
import { deleteHooks, noteStep } from '../../ui/commands.ts';
import { usualNext } from './after-start.ts';
import { currentConnectorMaster, placeConnector } from './connector-master.ts';
import { mirrorForFlow } from './one-way.ts';
import { followLetters } from './usual-letters.ts';

export const AUTO_CONNECT_DIRS: Readonly<Record<Direction, Point>> = {
  up: { x: 0, y: -1 },
  right: { x: 1, y: 0 },
  down: { x: 0, y: 1 },
  left: { x: -1, y: 0 },
};

/** Inches from centre to centre within which a shape counts as the next one. */
const FARTHEST = 4;
/** Places tried on either side when the one straight ahead is taken. */
const MOST_BESIDE = 20;
/** What shows around the shape that was connected. */
const IN_SIGHT = 0.25;

/** Whether shapes of a master can be a step, which connectors lead to: lines, containers and lanes are none. */
export const isStep = (master: Master): boolean => master.kind !== 'line' && !master.cont && !isChartPart(master);

/** The other shapes of a page that can be a step, with their places. */
function* others(page: Page, shape: Shape): Generator<[other: Shape, bounds: Rect]> {
  for (const id of page.root) {
    const other = page.shapes[id];
    if (!other || other === shape || other.kind === 'line' || !takesPart(page, other)) continue;
    if (!other.cont && !isChartPart(other)) yield [other, keptBounds(page, other)];
  }
}

/** The next shape in a direction, roughly in line. */
function neighbour(page: Page, shape: Shape, u: Point): Shape | undefined {
  const own = shapeBounds(page, shape);
  const from = centerOf(own);
  let best: Shape | undefined;
  let distance = FARTHEST;
  for (const [other, bounds] of others(page, shape)) {
    const to = centerOf(bounds);
    const ahead = (to.x - from.x) * u.x + (to.y - from.y) * u.y;
    const aside = Math.abs((to.x - from.x) * u.y - (to.y - from.y) * u.x);
    if (ahead <= 0 || ahead >= distance || aside >= Math.max(own.w, own.h, bounds.w, bounds.h) / 2) continue;
    best = other;
    distance = ahead;
  }
  return best;
}

/** Whether a connector leads from one shape to another, or between what is grouped in them. */
function isConnected(page: Page, from: string, to: string): boolean {
  const [begins, ends] = [from, to].map(id => new Set([id, ...descendants(page, id)]));
  return connectorsOf(page, begins!).some(line => {
    const { begin, end } = page.shapes[line]!.conn!;
    return begins!.has(begin?.shape ?? '') && ends!.has(end?.shape ?? '');
  });
}

/** How an arrow has led to a shape with words in it. */
interface Joined {
  line: string;
  from: string;
  direction: Direction;
  /** What a new shape would have been made from. */
  master: Master | undefined;
  step: unknown;
  sel: readonly string[];
}

let lastJoined: Joined | undefined;

/** The same as long as nothing else was done or selected. */
const justJoined = (): Joined | undefined =>
  lastJoined?.step === store.undoStack.at(-1) && lastJoined?.sel === store.sel ? lastJoined : undefined;

/** Selects again what an arrow has led to, as if nothing had been clicked since. */
export function selectConnected(sel: readonly string[]): void {
  const joined = lastJoined?.sel === sel ? lastJoined : undefined;
  store.select(sel);
  if (joined) joined.sel = store.sel;
}

const holdsWords = (page: Page, id: string): boolean =>
  [id, ...descendants(page, id)].some(one => hasText(page.shapes[one]!));

/**
 * Connects a shape to the next one in a direction, or to a new one placed there where that is connected already or there is
 * none; `masterId` asks for a new one.
 */
export function autoConnect(id: string, direction: Direction, masterId?: string): void {
  const { doc, docPage } = store;
  const shape = docPage.shapes[id];
  if (!shape) return;
  noteStep('selectShapes', [id]);
  // One like the shape itself was picked for that shape, not for what comes after it.
  const pickedId = masterId ?? (store.quickMaster === shape.master ? undefined : (store.quickMaster ?? undefined));
  noteStep('connectNext', { direction, master: pickedId });
  const chosen = masterById(doc, masterId ?? store.quickMaster ?? '');
  // A beginning that was picked has been used with its first step: it isn't what comes after the second.
  if (store.quickMaster === shape.master && usualNext(docPage, shape) !== shape.master) store.set('quickMaster', null);
  if (arrowHooks.some(hook => hook(shape, direction, chosen, masterId !== undefined))) {
    showSelected();
    return;
  }
  const u = AUTO_CONNECT_DIRS[direction];
  const ahead = masterId ? undefined : neighbour(docPage, shape, u);
  // Who goes on from the same shape wants a branch, and types its text at once: not over that of the first.
  const next = ahead && !isConnected(docPage, id, ahead.id) ? ahead : undefined;
  const picked = masterById(doc, pickedId ?? usualNext(docPage, shape));
  // A lane that was dropped before is no next step; one like the shape itself is.
  const master = picked && (masterId || isStep(picked)) ? picked : undefined;
  const connector = currentConnectorMaster();
  let line = '';
  const draw = (draft: Doc, page: Page) => {
    const target = next?.id ?? placeNext(draft, page, docPage, shape, u, master);
    const begin = endOn(draft, page, id, u);
    const end = endOn(draft, page, target, { x: -u.x, y: -u.y });
    line = placeConnector(draft, page, connector, { begin, end, dynamic: true }).id;
    return [target];
  };
  store.exec('AutoConnect', draw, { merge: `arrow ${doc.nextId}` });
  const isJoined = next !== undefined && holdsWords(docPage, next.id);
  const step = store.undoStack.at(-1);
  lastJoined = isJoined ? { line, from: id, direction, master, step, sel: store.sel } : undefined;
  showSelected();
}

/**
 * Who types right after an arrow has led to a shape with words in it means the next step, as with every other arrow: it gets
 * one, to which the connector leads instead. Gives the step.
 */
export function stepInstead(): string | undefined {
  const joined = justJoined();
  const { docPage } = store;
  const shape = docPage.shapes[joined?.from ?? ''];
  if (!joined || !shape) return undefined;
  const { line, direction, master } = joined;
  noteStep('connectNext', { direction, instead: true });
  const lead = (draft: Doc, page: Page) => {
    const target = placeNext(draft, page, docPage, shape, AUTO_CONNECT_DIRS[direction], master);
    page.shapes[line]!.conn!.end = { shape: target };
    return [target];
  };
  store.exec('AutoConnect', lead, { merge: store.undoStack.at(-1)?.merge });
  showSelected();
  return store.sel[0];
}

slots.meantForWords = stepInstead;

// Who deletes then takes back what the arrow did: the shape at its end was there before.
deleteHooks.push(() => {
  const joined = justJoined();
  if (joined) store.exec('Delete', (doc, page) => deleteShapes(page, [joined.line], { doc }), { select: [] });
  return joined !== undefined;
});

/** The user goes on with the shape, which may lie beyond the edge of the window. */
function showSelected(): void {
  const shape = store.docPage.shapes[store.sel[0] ?? ''];
  if (shape) scrollIntoView(inflateRect(shapeBounds(store.docPage, shape), IN_SIGHT));
}

/** The end of a line on a side of a shape: at its pin there, where it has pins, and rather at one without a line. */
function endOn(doc: Doc, page: Page, id: string, side: Point): ConnEnd {
  const taken = connectorsOf(page, new Set([id])).flatMap(line => {
    const { begin, end } = page.shapes[line]!.conn!;
    return [begin, end].flatMap(glue => (glue?.shape === id ? (glue.point ?? []) : []));
  });
  const pins = connPoints(doc, page, page.shapes[id]!).flatMap(({ idx, dir }) => {
    const isThere = dir && dir.x * side.x + dir.y * side.y > 0.9;
    return isThere && pinRules.some(rule => rule(page, { shape: id, point: idx })) ? idx : [];
  });
  const point = pins.find(idx => !taken.includes(idx)) ?? pins[0];
  return { shape: id, ...(point !== undefined && { point }) };
}

/** Where a new shape of a size comes next in a direction: straight ahead, or beside what is there already. */
function nextPlace(page: Page, shape: Shape, u: Point, { w, h }: { w: number; h: number }): Point {
  const gap = stepGap(page);
  const own = shapeBounds(page, shape);
  const from = centerOf(own);
  const ahead = { x: from.x + u.x * (own.w / 2 + gap + w / 2), y: from.y + u.y * (own.h / 2 + gap + h / 2) };
  // What the shape itself lies on is behind both.
  const taken = [...others(page, shape)].flatMap(([, bounds]) => (rectInside(own, bounds) ? [] : [bounds]));
  const aside = { x: u.y ? w + gap : 0, y: u.x ? h + gap : 0 };
  for (let i = 0; i <= MOST_BESIDE; i++) {
    for (const way of i ? [i, -i] : [0]) {
      const at = { x: ahead.x + aside.x * way, y: ahead.y + aside.y * way };
      const box = { x: at.x - w / 2, y: at.y - h / 2, w, h };
      if (!taken.some(other => rectsIntersect(box, other))) return at;
    }
  }
  return ahead;
}

/** The chart or pool that a lane is in, or the lane itself. */
const wholeOf = (page: Page, lane: Shape): Shape => [lane, ...holdersOf(page, lane)].at(-1)!;

function placeNext(doc: Doc, page: Page, base: Page, shape: Shape, u: Point, master: Master | undefined): string {
  const usable = master && master.kind !== 'line' ? master : undefined;
  const { x, y } = nextPlace(base, shape, u, usable ? sizeOnPage(usable, base) : shape);
  const made = usable
    ? placeMaster(doc, page, usable, x, y)
    : page.shapes[copyShapes(doc, base, page, [shape.id])[0]!]!;
  if (usable) followLetters(page, made);
  else Object.assign(made, { x, y, text: textOf('') });
  const into = connPoints(doc, page, made).find(({ dir }) => dir?.x === -u.x && dir.y === -u.y);
  const mirror = into && mirrorForFlow(made.master, into.idx);
  if (mirror) made[mirror] = !made[mirror];
  const container = base.shapes[shape.memberOf ?? ''];
  // The next step may lie in another lane, but not beside all of them, nor in those of another chart or pool.
  const under = container?.cont?.kind === 'swimlane' && containerAt(base, { x, y }, new Set([made.id]), made);
  const isBeside = container && under && wholeOf(base, container) === wholeOf(base, under);
  if (container?.cont && !isBeside && isOpen(base, container)) {
    made.memberOf = container.id;
    page.shapes[container.id]!.cont!.members.push(made.id);
  }
  return made.id;
}
