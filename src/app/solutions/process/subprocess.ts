import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { centerOf, pointDistance, rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { descendants, topAncestor } from '../../core/model/tree.ts';
import { copyRecords } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { setEndGlue } from '../../core/pages/glue.ts';
import { moveShapes, withContainerMembers } from '../../core/pages/move.ts';
import { addPage, freePageName, isForeground, linkedPage } from '../../core/pages/page-list.ts';
import { ON_LOCKED_LAYER } from '../../core/pages/touch.ts';
import { masterIdOf, processOf } from '../../core/process/steps.ts';
import { store } from '../../core/store/store.ts';
import type { ConnEnd, Doc, Master, Page, Point, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { def, run } from '../../ui/commands.ts';
import { topSel, twoD } from '../../ui/selection.ts';
import { freePlace } from '../../ui/view-area.ts';
import { isVertical } from '../lanes/chart.ts';
import { bringLanes, homesOf, standInLanes } from './own-lanes.ts';
import { bringPools, nameLanes, poolsAround } from './own-pools.ts';
import { addStartAndEnd, type CutFlow } from './start-and-end.ts';

const SUBPROCESS = 'Subprocess';
const LONGEST = 60;

/** A name that no page has yet, made of a text of any length. */
export function uniquePageName(doc: Doc, text: string): string {
  const line = text.replace(/\s+/g, ' ').trim() || SUBPROCESS;
  const name = [...line].slice(0, LONGEST).join('').trim();
  return freePageName(doc, 1, number => (number === 1 ? name : `${name} ${number}`));
}

/**
 * Makes a hyperlink to a page, and a double-click, lead from a draft shape to its details. It takes the place of the one that
 * a double-click followed to a page before; all others stay.
 */
function linkToPage(shape: Shape, name: string): void {
  const links = plain(shape).links ?? [];
  const old = shape.beh?.dblClick === 'hyperlink' ? links.find(link => link.isDefault) : undefined;
  const link = { id: newId('hl'), sub: name, desc: name, isDefault: true };
  const others = links.map(other => (other.isDefault ? { ...other, isDefault: false } : other));
  const at = old?.sub && !old.address ? links.indexOf(old) : links.length;
  shape.links = others.toSpliced(at, 1, link);
  shape.beh = { ...shape.beh, dblClick: 'hyperlink' };
}

/** Adds a page behind the one that is shown; a master that is edited there is no page to stand behind. */
function addDetailPage(doc: Doc, page: Page, name: string): Page {
  const after = isForeground(page) ? page : doc.pages.findLast(isForeground);
  return addPage(doc, after?.id ?? null, { name });
}

def('subCreateNew', {
  label: 'Create New',
  icon: 'subprocess',
  run: () => {
    const { doc, docPage, primary } = store;
    const step = twoD(primary) ? primary : undefined;
    if (step && isOnLockedLayer(docPage, step)) return store.showToast(ON_LOCKED_LAYER);
    const name = uniquePageName(doc, plainTextOf(step));
    const isMade = store.exec('Create Subprocess Page', (draft, page) => {
      const shape = step ? page.shapes[step.id]! : newStep(draft, page);
      addDetailPage(draft, page, name);
      linkToPage(shape, name);
      return [shape.id];
    });
    if (isMade) {
      store.showToast(`Created the page "${name}". Double-click the shape or use its hyperlink to go there.`);
    }
  },
});

/** The step that stands for a process of its own, in the notation of some steps. */
function subprocessMaster(steps: readonly Shape[]): Master {
  const isBpmn = steps.some(step => masterIdOf(step).startsWith('bpmn.'));
  return builtinMaster(isBpmn ? 'bpmn.collapsedSub' : 'flow.subprocess')!;
}

function newStep(doc: Doc, page: Page): Shape {
  const master = subprocessMaster(processOf(plain(page)).steps);
  const { x, y } = freePlace(master);
  return placeMaster(doc, page, master, x, y, { text: SUBPROCESS });
}

def('subLink', {
  label: 'Link to Existing',
  icon: 'link',
  enabled: () => store.selShapes.length === 1,
  run: (name?: string) => {
    const { doc, docPage, primary } = store;
    if (name === undefined) {
      const others = doc.pages.filter(page => isForeground(page) && page !== docPage);
      if (others.length === 0) return store.showToast('This drawing has no other page. "Create New" makes one.');
      return store.openDialog('choose', {
        title: 'Link to Existing Page',
        label: 'Page',
        options: others.map(page => ({ value: page.name, label: page.name })),
        onOk: (chosen: string) => run('subLink', chosen),
      });
    }
    const target = linkedPage(doc.pages, String(name));
    if (!target) throw new Error(`there is no page named "${name}".`);
    store.exec('Link to Page', (_, page) => linkToPage(page.shapes[primary!.id]!, target.name));
  },
});

def('subFromSelection', {
  label: 'Create from Selection',
  icon: 'scan',
  enabled: () => store.sel.length > 0,
  run: () => {
    const chosen = topSel();
    store.exec('Create Subprocess from Selection', (doc, page) => [moveToSubprocess(doc, page, chosen)]);
  },
});

/** Inches from the edges of the new page to what is moved there. */
const CORNER = 1;

/** Moves shapes of a draft page to a page of their own and leaves one step in their place; gives its id. */
function moveToSubprocess(doc: Doc, page: Page, chosen: readonly string[]): string {
  const now = plain(page);
  const moved = movedWith(now, chosen);
  const bounds = boundsOfIds(
    now,
    chosen.filter(id => moved.has(id)),
  );
  if (!bounds) throw new Error('select shapes that can be moved and are in no group, or whole groups.');

  const name = uniquePageName(doc, SUBPROCESS);
  const detail = addDetailPage(doc, page, name);
  const tops = now.root.filter(id => moved.has(id));
  moveRecords(doc, now, detail, tops);
  const by = { x: CORNER - bounds.x, y: CORNER - bounds.y };
  moveShapes(detail, tops, by.x, by.y, { withMembers: false });

  const outer = Object.values(now.shapes).filter(
    ({ id, conn }) =>
      conn && !moved.has(topAncestor(now, id)) && (isIn(now, moved, conn.begin) || isIn(now, moved, conn.end)),
  );
  const homes = homesOf(now, tops);
  const pools = homes ? undefined : poolsAround(now, tops);
  const lane = homes?.frame ?? pools?.around[0];
  addStartAndEnd(doc, detail, cutFlows(now, moved, outer, by), lane && !isVertical(lane));
  if (homes) bringLanes(doc, now, detail, homes, name);
  if (pools) bringPools(doc, now, detail, pools);
  const { steps } = processOf(now);
  const own = steps.filter(({ id }) => moved.has(topAncestor(now, id)));
  const master = subprocessMaster(own.length > 0 ? own : steps);
  const center = clearPlace(now, moved, own, { ...centerOf(bounds), ...straightOn(outer) }, master);
  const step = placeMaster(doc, page, master, center.x, center.y, { text: name });
  linkToPage(step, name);
  if (homes) standInLanes(page, now, homes, step.id, moved);
  if (pools) nameLanes(page, pools, step.id);
  for (const { id, conn } of outer) {
    for (const end of ['begin', 'end'] as const) {
      if (isIn(now, moved, conn![end])) setEndGlue(page.shapes[id]!, end, { shape: step.id });
    }
  }
  deleteShapes(page, [...tops, ...doubledFlows(now, moved, outer)], { connectors: false });
  return step.id;
}

/** Where a step hides none of those that stay: at the wanted place, or at that of the nearest step that was moved. */
function clearPlace(
  page: Page,
  moved: ReadonlySet<string>,
  own: readonly Shape[],
  wanted: Point,
  { w, h }: Pick<Master, 'w' | 'h'>,
): Point {
  const staying = page.root.flatMap(id => {
    const shape = page.shapes[id];
    const isSolid = shape && shape.kind !== 'line' && !shape.cont && !moved.has(id) && !isScenery(shape);
    return isSolid ? shapeBounds(page, shape) : [];
  });
  const isClear = ({ x, y }: Point) => !staying.some(box => rectsIntersect(box, { x: x - w / 2, y: y - h / 2, w, h }));
  const places = own.map(step => centerOf(shapeBounds(page, step)));
  places.sort((a, b) => pointDistance(a, wanted) - pointDistance(b, wanted));
  return [wanted, ...places].find(isClear) ?? wanted;
}

/** The connectors that joined the moved steps with others, as they are on the new page, which is moved `by` a way. */
function cutFlows(page: Page, moved: ReadonlySet<string>, outer: readonly Shape[], by: Point): CutFlow[] {
  const { at } = processOf(page);
  return outer.flatMap(line => {
    const { begin, end } = line.conn!;
    const isIncoming = isIn(page, moved, end);
    const step = at(isIncoming ? end : begin);
    const there = at(isIncoming ? begin : end);
    if (!step || !there || isIn(page, moved, begin) === isIncoming) return [];
    const { x, y } = centerOf(shapeBounds(page, there));
    return { step: step.id, isIncoming, name: plainTextOf(there), other: { x: x + by.x, y: y + by.y }, line };
  });
}

/** Several steps may lead to the same one: the step that stands for them does so once. Gives the connectors that are too many. */
function doubledFlows(page: Page, moved: ReadonlySet<string>, outer: readonly Shape[]): string[] {
  const flows = new Set<string>();
  return outer.flatMap(line => {
    const { begin, end } = line.conn!;
    if (!begin || !end) return [];
    const ends = [begin, end].map(glue => (isIn(page, moved, glue) ? '' : glue.shape));
    const flow = JSON.stringify([ends, plainTextOf(line), line.master, line.style, line.data, line.comments]);
    if (flows.has(flow)) return [line.id];
    flows.add(flow);
    return [];
  });
}

/** Where a step has to stand for connectors that run straight to go on doing so. */
function straightOn(connectors: readonly Shape[]): Partial<Point> {
  const on: Partial<Point> = {};
  for (const { parent, route = [] } of connectors) {
    const [first] = route;
    if (parent !== undefined || !first) continue;
    const isStraight = (axis: 'x' | 'y') => route.every(point => Math.abs(point[axis] - first[axis]) < 1e-6);
    if (isStraight('y')) on.y ??= first.y;
    else if (isStraight('x')) on.x ??= first.x;
  }
  return on;
}

const isIn = (page: Page, ids: ReadonlySet<string>, end: Pick<ConnEnd, 'shape'> | undefined): boolean =>
  end !== undefined && ids.has(topAncestor(page, end.shape));

/**
 * The top-level shapes that go with the chosen ones: what containers hold, what is attached to a shape, and the connectors
 * among them. A connector to a shape that stays goes on joining it, and what is protected stays too.
 */
function movedWith(page: Page, chosen: readonly string[]): Set<string> {
  const all = withContainerMembers(page, chosen);
  for (const id of all) {
    const shape = page.shapes[id];
    if (!shape || shape.prot?.delete || isOnLockedLayer(page, shape)) all.delete(id);
  }
  const shapes = page.root.flatMap(id => page.shapes[id] ?? []);
  for (const { id, callout, glue2d } of shapes) {
    const leader = callout?.target ?? glue2d?.shape;
    if (leader && isIn(page, all, { shape: leader })) all.add(id);
  }
  for (const { id, kind, conn } of shapes) {
    if (kind !== 'line') continue;
    const ends = [conn?.begin, conn?.end].filter(end => end !== undefined);
    if (!ends.every(end => isIn(page, all, end))) all.delete(id);
    else if (ends.length === 2) all.add(id);
  }
  return all;
}

/** Puts shapes onto another draft page as they are, with their layers and comments. */
function moveRecords(doc: Doc, from: Page, to: Page, tops: readonly string[]): void {
  const ids = tops.flatMap(id => [id, ...descendants(from, id)]);
  to.root.push(...copyRecords(doc, from, to, tops, new Map(ids.map(id => [id, id]))));
  const layers = new Set<string>();
  for (const id of ids) {
    const { comments, layers: own = [] } = from.shapes[id]!;
    if (comments) to.shapes[id]!.comments = comments;
    for (const layer of own) layers.add(layer);
  }
  to.layers.push(...deepCopy(from.layers.filter(({ id }) => layers.has(id))));
  to.comments.push(...deepCopy(from.comments.filter(({ shape }) => shape !== undefined && ids.includes(shape))));
}
