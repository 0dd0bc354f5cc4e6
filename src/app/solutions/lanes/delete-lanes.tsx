/*
 * Deletes lanes, separators and whole charts, and puts in order what they leave behind. A hook on
 * deletion widens the selection to the parts of its charts, then opens the dialog if the lanes
 * hold shapes that are not selected, or runs cffDeleteLanes at once. The dialog ends in the same
 * command, which learns from its members argument whether the contents go too. The command
 * compares the page from before with the draft: kept steps first move clear of those that close
 * up, then join their new containers in a second edit, and a toast tells whose lane or phase has
 * changed.
 */
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { containersUnder, setContainer } from '../../core/pages/containers.ts';
import { withContents } from '../../core/pages/contents.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { counted } from '../../lib/counted.ts';
import { def, deleteHooks, run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { axesOf, frameLanes, frameOf, frameSeparators, isFrame, isLane, isSeparator } from './chart.ts';
import { layoutCffFrame } from './layout.ts';
import { heldIn, isPool, lanesOf, poolAround } from './pool-lanes.ts';

/** The shapes with the lanes and separators of the charts among them. */
function withParts(page: Page, ids: readonly string[]): string[] {
  const parts = ids.flatMap(id => {
    const frame = page.shapes[id];
    if (!isFrame(frame) || frame.prot?.delete) return [];
    return [...frameLanes(page, frame), ...frameSeparators(page, frame)].map(part => part.id);
  });
  // A lane that is selected together with its chart comes up twice, so the set keeps one of each.
  return [...new Set([...ids, ...parts])];
}

const membersOf = (page: Page, ids: readonly string[]): string[] =>
  ids.flatMap(id =>
    isLane(page.shapes[id]) ? page.shapes[id].cont!.members.filter(member => page.shapes[member]) : [],
  );

// True means that the deletion has been taken over here. An empty lane that is selected alone gets
// undefined, as neither the question nor a separator calls for the command.
deleteHooks.push(sel => {
  const page = store.docPage;
  const ids = withParts(page, sel);
  // Members that are selected themselves go anyway, so only the others are worth a question.
  const members = membersOf(page, ids).filter(id => !ids.includes(id));
  if (members.length > 0) store.openDialog('cffDeleteLane', { ids, count: members.length });
  else if (ids.length > sel.length || ids.some(id => isSeparator(page.shapes[id]))) run('cffDeleteLanes', { ids });
  else return undefined;
  return true;
});

/**
 * Steps that are kept without their lanes stay where they are, unless other steps have moved there: then they stand behind
 * their chart on the draft page, in the room that it has left. `before` is the page with the lanes.
 */
function keepApart(before: Page, page: Page, id: string): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const stepsOf = ({ cont }: Shape) =>
    cont!.members.filter(member => now.shapes[member] && now.shapes[member].kind !== 'line');
  const boxOf = (step: string) => shapeBounds(now, now.shapes[step]!);
  // Lanes can only be told as gone by comparison: they are in the chart on the old page, but no
  // longer on the new one.
  const gone = frameLanes(before, before.shapes[id]!).filter(lane => !now.shapes[lane.id]);
  const others = frameLanes(now, frame).flatMap(stepsOf).map(boxOf);
  const isCovered = (step: string) => others.some(other => rectsIntersect(other, boxOf(step)));
  // One covered step is enough to move the contents of all deleted lanes, so that they keep their
  // arrangement; without one nothing moves.
  if (!gone.flatMap(stepsOf).some(isCovered)) return;
  const { across, breadth } = axesOf(frame);
  const chart = shapeBounds(now, frame);
  // The first free place behind the chart, which has been laid out without the lanes by now. If it
  // ends at 5 and a deleted lane began at 1 with a breadth of 2, its contents move by 4 and the
  // next lane's start at 7.
  let end = chart[across] + chart[breadth];
  for (const lane of gone) {
    const was = shapeBounds(before, lane);
    const by = { x: 0, y: 0, [across]: end - was[across] };
    // Unlike the check above, this takes lines along too.
    const kept = lane.cont!.members.filter(member => now.shapes[member]);
    moveShapes(page, kept, by.x, by.y);
    end += was[breadth];
  }
}

/** The same for the lanes of pools, which close up after the edit. */
function keepApartFromPools(before: Page, page: Page, ids: readonly string[]): void {
  // Deleted lanes by the outermost pool around them. Lanes of a pool that is deleted itself are
  // left out, as nothing closes up there.
  const gone = new Map<Shape, Shape[]>();
  for (const id of ids) {
    const lane = before.shapes[id];
    const home = before.shapes[lane?.memberOf ?? ''];
    if (!lane || !isPool(home) || !lanesOf(before, home).includes(lane)) continue;
    const pool = poolAround(before, home);
    if (!ids.includes(pool.id)) gone.set(pool, [...(gone.get(pool) ?? []), lane]);
  }
  for (const [pool, lanes] of gone) {
    const { across, breadth } = axesOf(pool);
    const now = plain(page);
    const isStep = (id: string) => now.shapes[id] !== undefined && now.shapes[id].kind !== 'line';
    // Measured on the old page, because the pools on the draft have not closed up yet.
    const boxOf = (id: string) => shapeBounds(before, before.shapes[id]!);
    const kept = lanes.flatMap(lane => heldIn(before, lane)).filter(isStep);
    // Foretells where a box will be after closing up: it moves by the breadths of all deleted
    // lanes that end before it. With a lane from 1.125 to 2.875 gone, a step at 3.375 comes to
    // 1.625. The 0.01 lets edges that touch count despite rounding.
    const closedUp = (box: Rect) => {
      const above = lanes.map(({ id }) => boxOf(id)).filter(lane => lane[across] + lane[breadth] <= box[across] + 0.01);
      return { ...box, [across]: box[across] - above.reduce((sum, lane) => sum + lane[breadth], 0) };
    };
    const others = heldIn(before, pool).filter(id => isStep(id) && !kept.includes(id));
    const places = others.map(id => closedUp(boxOf(id)));
    if (!kept.some(id => places.some(place => rectsIntersect(place, boxOf(id))))) continue;
    // The end of the old pool less the breadths of its deleted lanes is where the pool will end,
    // and the kept steps line up from there, lane by lane.
    let end = boxOf(pool.id)[across] + boxOf(pool.id)[breadth];
    for (const { id } of lanes) end -= boxOf(id)[breadth];
    for (const lane of lanes) {
      const by = { x: 0, y: 0, [across]: end - boxOf(lane.id)[across] };
      moveShapes(page, heldIn(before, lane).filter(isStep), by.x, by.y);
      end += boxOf(lane.id)[breadth];
    }
  }
}

/** Steps that were kept without their lane belong to what they lie in once the others have closed up. */
function joinLanes(page: Page, kept: readonly string[]): void {
  // Needs the page after the first edit has settled; before that, the steps could be found in a
  // lane that is about to move away.
  const now = plain(page);
  const left = kept.filter(id => now.shapes[id] && now.shapes[id].kind !== 'line');
  for (const [id, home] of containersUnder(now, left)) setContainer(page, id, home);
}

/** Whose shapes belong to another lane or phase since theirs was deleted, in words. */
function movedOver(before: Page, page: Page): string[] {
  // Counts by the end of the sentence, so that shapes which went the same way share one: three
  // that moved from Sales to Support give one entry with the count 3.
  const moved = new Map<string, number>();
  for (const [id, was] of Object.entries(before.shapes)) {
    const is = page.shapes[id];
    // Deleted shapes have no data here, and the same data object means that nothing was written to
    // it.
    if (!is?.data || is.data === was.data) continue;
    for (const field of ['Function', 'Phase']) {
      const [from, to] = [was, is].map(({ data }) => data?.find(({ key }) => key === field)?.value);
      if (!from || !to || from.includes(to)) continue;
      const way = `of "${from}" now in "${to}".`;
      moved.set(way, (moved.get(way) ?? 0) + 1);
    }
  }
  return [...moved].map(([way, count]) => `${counted(count, 'shape')} ${way}`);
}

def('cffDeleteLanes', {
  label: 'Delete Swimlanes',
  needs: 'argument',
  run: (arg?: { ids?: unknown; members?: boolean }) => {
    if (!Array.isArray(arg?.ids)) return;
    const now = store.docPage;
    // The argument is untyped, so anything but the id of a shape on the current page is dropped.
    const ids = arg.ids.filter((id): id is string => typeof id === 'string' && Object.hasOwn(now.shapes, id));
    // Members and charts have to be read before the deletion, since the lanes that lead to them
    // are gone afterwards.
    const members = membersOf(now, ids);
    const doomed = arg.members ? [...ids, ...withContents(now, members)] : ids;
    const connectors = store.settings.deleteConnectors !== false;
    const frames = new Set(ids.flatMap(id => frameOf(now, now.shapes[id])?.id ?? []));
    // Both edits below count as one step for undo.
    store.asOneStep(() => {
      store.exec(
        'Delete',
        (_, page) => {
          deleteShapes(page, [...new Set(doomed)], { connectors });
          for (const id of frames) {
            // Read afresh for each chart, as it may have been deleted itself.
            const frame: Shape | undefined = plain(page).shapes[id];
            if (!frame) continue;
            // The layout comes first: keepApart looks for steps that are covered once the
            // remaining lanes have closed up.
            layoutCffFrame(page, frame);
            keepApart(now, page, id);
          }
          if (!arg.members) keepApartFromPools(now, page, ids);
        },
        { select: [], arranges: true },
      );
      // An edit of its own, because the pools close up only when the first one is finished.
      if (!arg.members) store.exec('Delete', (_, page) => joinLanes(page, members), { arranges: true });
    });
    const told = movedOver(now, store.docPage);
    if (told.length > 0) store.showToast(told.join(' '));
  },
});

function DeleteLaneDialog({ ids, count }: { ids: string[]; count: number }) {
  const lanes = ids.filter(id => isLane(store.docPage.shapes[id])).length;
  const them = count === 1 ? 'it' : 'them';
  // One lane with three shapes gives: This swimlane holds 3 shapes. Delete them with the lane, or
  // keep them on the page?
  const text = [
    lanes === 1 ? 'This swimlane holds' : 'These swimlanes hold',
    count,
    count === 1 ? 'shape. Delete' : 'shapes. Delete',
    `${them} with the ${lanes === 1 ? 'lane' : 'lanes'}, or keep ${them} on the page?`,
  ].join(' ');
  const deleteAll = () => {
    store.closeDialog();
    run('cffDeleteLanes', { ids, members: true });
  };
  // The main button keeps the shapes; losing them takes the extra one.
  return (
    <Dialog
      title="Delete Swimlane"
      width={420}
      okLabel="Keep the Shapes"
      onOk={() => run('cffDeleteLanes', { ids, members: false })}
      extra={
        <button type="button" class="button" onClick={deleteAll}>
          Delete Shapes Too
        </button>
      }
    >
      <p>{text}</p>
    </Dialog>
  );
}

registerDialog('cffDeleteLane', DeleteLaneDialog);
