/*
 * Turns drops, drags and arrow clicks on a page into reporting lines and then lays the chart out
 * anew. The hooks and the commit listener at module level are the ways in; each finds a manager
 * from where the cards lie and hands over to a function that does its changes in one store step.
 * Within such a step the lines are connected first, then sizes are matched, and the layout comes
 * last because it reads both. The page as it was before the step serves for looking up managers
 * and the order of siblings, while changes go to the draft.
 */
import { useState } from 'preact/hooks';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { pointInRect } from '../../../core/geometry/rect.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { deleteShapes } from '../../../core/pages/delete.ts';
import { arrowHooks, type Direction } from '../../../core/registries/canvas.ts';
import { dropHooks } from '../../../core/registries/hooks.ts';
import { store } from '../../../core/store/store.ts';
import type { Page, Point } from '../../../core/types/index.ts';
import { dateText } from '../../../lib/region.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField } from '../../../ui/fields.tsx';
import { FormRow, Select } from '../../../ui/form-controls.tsx';
import { takeBack } from '../../../ui/take-back.ts';
import { departmentHead } from '../pages/department-head.ts';
import {
  allReports,
  isOrgShape,
  managerOf,
  masterOfType,
  orgEndPoints,
  orgShapes,
  POSITION_TYPES,
} from '../positions.ts';
import { addSolution, connectReport } from '../reporting.ts';
import { designAlike, sizeAlike } from '../sizes.ts';
import { droppedBetween } from './between-colleagues.ts';
import { layoutOrgPage } from './layout.ts';
import { behind } from './sibling-order.ts';
import type { TeamOrder } from './team-order.ts';

const REACH = 0.05;

/** The frontmost position at a point, beside one. */
const positionAt = (page: Page, point: Point, but?: string): string | undefined =>
  orgShapes(page).findLast(id => id !== but && pointInRect(shapeBounds(page, page.shapes[id]!), point, REACH));

/** A position that is dropped on another one reports to it, one on the page of a department to its head. */
function joinChart(id: string): void {
  const dropped = store.docPage.shapes[id];
  if (!isOrgShape(dropped)) return;
  const now = store.docPage;
  // The dropped card itself is left out, or it would be found under its own middle.
  const manager = positionAt(now, dropped, id) ?? departmentHead(store.doc, now);
  store.exec(
    manager === undefined ? 'Org Chart' : 'Add Report',
    (doc, page) => {
      addSolution(doc);
      // Without a manager nothing is laid out: the card stays where it was dropped and only takes
      // its design from the first other position, if there is one.
      if (manager === undefined) {
        const other = orgShapes(now).find(one => one !== id);
        return designAlike(page.shapes[id]!, now.shapes[other ?? '']);
      }
      connectReport(doc, page, manager, id);
      sizeAlike(doc, page, now, manager, [id]);
      // As a fresh position the card has no say in where the chart's corner is, so a drop far to
      // the left doesn't drag the chart along.
      layoutOrgPage(doc, page, { fresh: [id], order: behind(now, manager, [id]) });
    },
    { arranges: true },
  );
}

/** Gives somebody who was dropped between two colleagues that place in their team. */
function moveAmong(now: Page, id: string, order: Required<TeamOrder>): void {
  const isNew = managerOf(now, id) !== order.manager;
  store.exec(
    isNew ? 'Add Report' : 'Re-Layout',
    (doc, page) => {
      addSolution(doc);
      if (isNew) connectReport(doc, page, order.manager, id);
      // Only somebody who had neither manager nor reports before the step is resized; cards that
      // already belonged to a chart keep their size.
      if (managerOf(now, id) === undefined && allReports(now, id).length === 0)
        sizeAlike(doc, page, now, order.manager, [id]);
      layoutOrgPage(doc, page, { fresh: [id], order });
    },
    { arranges: true },
  );
}

/**
 * Positions that are dragged onto another one report to it from then on, and their teams go along. On somebody of the own team
 * they would hide that one, and so go back.
 */
function rehang(ids: readonly string[]): void {
  const now = store.docPage;
  const dragged = ids.filter(id => isOrgShape(now.shapes[id]) && now.shapes[id].parent === undefined);
  if (dragged.length === 0) return;
  // Only the topmost of the dragged positions change managers. If a manager and one of their
  // reports are dragged together, the report's line stays as it is.
  const heads = dragged.filter(id => !dragged.includes(managerOf(now, id) ?? ''));
  // The dragged heads with everybody below them. None of these may become the new manager, as the
  // reporting lines would then form a ring.
  const isLed = new Set(heads.flatMap(id => [id, ...allReports(now, id)]));
  const [only, second] = heads;
  // A place between colleagues is looked for only when a single head is dragged, and it takes
  // precedence over a card underneath.
  const order = second === undefined ? droppedBetween(now, only!, isLed) : undefined;
  if (order) {
    moveAmong(now, only!, order);
    return;
  }
  const under = orgShapes(now).filter(
    id =>
      !dragged.includes(id) && heads.some(head => pointInRect(shapeBounds(now, now.shapes[id]!), now.shapes[head]!)),
  );
  const manager = under.findLast(id => !isLed.has(id));
  if (manager === undefined) {
    // Dropped on free ground, the cards stay where they were moved to.
    if (under.length === 0) return;
    store.exec('Re-Layout', (doc, page) => layoutOrgPage(doc, page), { arranges: true });
    store.showToast("Managers can't report to somebody of their own team.");
    return;
  }
  // Heads that report to this manager already keep their line, but the layout still puts them
  // last: A dragged from A, B, C onto the manager gives B, C, A.
  const others = heads.filter(id => managerOf(now, id) !== manager);
  store.exec(
    'Add Report',
    (doc, page) => {
      addSolution(doc);
      for (const id of others) connectReport(doc, page, manager, id);
      // Who stood alone joins this chart only now.
      const alone = others.filter(id => managerOf(now, id) === undefined && allReports(now, id).length === 0);
      sizeAlike(doc, page, now, manager, alone);
      layoutOrgPage(doc, page, { fresh: dragged, order: behind(now, manager, heads) });
    },
    { arranges: true },
  );
}

// The steps that rehang makes bear other labels, so they don't set it off again.
store.afterCommit.push((label, ids) => {
  if (label === 'Move' || label === 'Duplicate') rehang(ids);
});

/** Adds positions in a row about a point; they report to the manager, if there is one. */
function addPositions(at: Point, count: number, type: string, above?: string): void {
  const now = store.docPage;
  const manager = above ?? departmentHead(store.doc, now);
  const master = builtinMaster(masterOfType(type));
  if (!master) return;
  store.exec(
    count === 1 ? 'Add Position' : `Add ${count} Positions`,
    (doc, page) => {
      addSolution(doc);
      const step = master.w + 0.3;
      const ids = Array.from({ length: count }, (_, i) => {
        // The row is centred on the point: three cards stand at -1, 0 and 1 steps from it, two at
        // -0.5 and 0.5.
        const { id } = placeMaster(doc, page, master, at.x + (i - (count - 1) / 2) * step, at.y);
        if (manager !== undefined) connectReport(doc, page, manager, id);
        return id;
      });
      if (manager !== undefined) sizeAlike(doc, page, now, manager, ids);
      // The new ids aren't on the page before the step, so they are simply appended to the
      // manager's present reports.
      layoutOrgPage(doc, page, { fresh: ids, ...(manager !== undefined && { order: behind(now, manager, ids) }) });
      return ids;
    },
    { arranges: true },
  );
}

/**
 * Clockwise from the top. The arrow hook reckons with the indexes, so the order must match the
 * numbers of the connection points.
 */
const DIRECTIONS: readonly Direction[] = ['up', 'right', 'down', 'left'];

/** The arrow towards the reports of a position adds one, those at its sides a colleague. */
arrowHooks.push((shape, direction, master) => {
  const now = store.docPage;
  const reports = orgEndPoints(now)[0];
  // Quarter turns from the side of the reports. If that side is 2, down gives 0 and adds a report,
  // left gives 1 and right 3 for a colleague, and up gives 2, which is declined.
  const turns = (DIRECTIONS.indexOf(direction) - reports + 4) % 4;
  if (!isOrgShape(shape) || (master && !master.sol?.org) || turns === 2) return false;
  // A head has no manager to share with a colleague, so its side arrows add a report too.
  const manager = turns === 0 ? shape.id : (managerOf(now, shape.id) ?? shape.id);
  const type = POSITION_TYPES.find(name => masterOfType(name) === master?.id) ?? 'Position';
  addPositions(shape, 1, type, manager);
  return true;
});

const today = () => dateText(new Date(), { dateStyle: 'long' });

dropHooks.add((id, master) => {
  if (master.sol?.org) return joinChart(id);
  const place = master.sol?.orgPlace;
  const shape = store.docPage.shapes[id];
  if (!place || !shape) return;
  if (place === 'titleDate') {
    store.exec('Title/Date', (_, page) => {
      const title = { runs: [{ t: 'Organization Chart', s: { bold: true, size: 18 } }] };
      page.shapes[id]!.text = { paras: [title, { runs: [{ t: today() }] }] };
    });
    return;
  }
  // Point and manager are taken before the dropped shape is removed, since both depend on it.
  const at = { x: shape.x, y: shape.y };
  const manager = positionAt(store.docPage, at, id);
  if (place === 'three') {
    store.exec('Remove', (_, page) => deleteShapes(page, [id], { ofItself: true }), { select: [] });
    addPositions(below(at), 3, 'Position', manager);
    return;
  }
  // The drop is a step by then, and can be taken back as if it had never been.
  queueMicrotask(() => store.openDialog('orgMultiple', { at: below(takeBack(id) ?? at), manager }));
});

const below = ({ x, y }: Point): Point => ({ x, y: y + 1 });

const MOST = 50;

/**
 * Asks for number and type, and changes the page only on OK. The hint appears just for a position
 * found under the drop; without one, addPositions may still choose the head of the department.
 */
function OrgMultipleDialog({ at, manager }: { at: Point; manager?: string }) {
  const [count, setCount] = useState(3);
  const [type, setType] = useState<string>('Position');
  return (
    <Dialog title="Add Multiple Shapes" width={360} onOk={() => addPositions(at, count, type, manager)}>
      <FormRow label="Number of shapes">
        <NumberField whole value={count} min={1} max={MOST} onChange={setCount} />
      </FormRow>
      <FormRow label="Shape">
        <Select value={type} onChange={setType} options={POSITION_TYPES.map(name => [name, name])} />
      </FormRow>
      {manager !== undefined && <p class="pane-hint">They will report to the position you dropped them on.</p>}
    </Dialog>
  );
}

registerDialog('orgMultiple', OrgMultipleDialog);
