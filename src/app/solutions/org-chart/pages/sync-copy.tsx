/*
 * Copies a manager's team to another page, and brings direct reports that a copy lacks to the open
 * page. Shapes of one person share a `sol.syncId`, which is set before copying so that the copy
 * carries it and can be recognized later. `orgSyncCopy` without choices opens the dialog, whose OK
 * runs the same command again with them; `createSyncCopy` then does the work within one edit.
 * `orgExpand` searches the other pages for the manager's `syncId` and copies the reports found
 * there. In both, `layoutOrgPage` comes after people are placed and joined.
 */
import { useState } from 'preact/hooks';
import { boundsOfIds } from '../../../core/model/bounds.ts';
import { copyShapes } from '../../../core/pages/copy.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import { addPage, isForeground } from '../../../core/pages/page-list.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { newId } from '../../../lib/ids.ts';
import { def, run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { Checkbox, FormRow, type Option, Select } from '../../../ui/form-controls.tsx';
import { layoutOrgPage } from '../arranging/layout.ts';
import { primaryPosition } from '../arranging/layout-commands.ts';
import { behind } from '../arranging/sibling-order.ts';
import { setSubordinatesHidden } from '../arranging/subordinates.ts';
import { linesOf, textOn } from '../fields.ts';
import { allReports, directReports, isOrgShape, linesAmong, managerOf } from '../positions.ts';
import { connectReport } from '../reporting.ts';
import { sizeAlike, unshrink } from '../sizes.ts';
import { copiesOn } from './moving-people.ts';
import { syncIdOf } from './sync-id.ts';

/** Where a copied team begins on its page. */
const CORNER = { x: 0.75, y: 0.9 };

/**
 * An object, even an empty one, makes the command copy at once; without one it opens the dialog.
 */
interface SyncCopy {
  /** The page to copy to, a new one when missing. */
  page?: string;
  /** Hides the team where it was. */
  hide?: boolean;
}

/** The last of the pages behind one that show teams of its people: the next one comes behind it. */
function lastOfTeams({ pages }: Doc, from: Page): string {
  const people = new Set(copiesOn(from).map(id => from.shapes[id]!.sol!.syncId));
  // A page counts when it has at least one person without a manager there and the `syncId` of each
  // such person is found on `from` too.
  const isTeam = (page: Page) => {
    const heads = copiesOn(page).filter(id => managerOf(page, id) === undefined);
    return heads.length > 0 && heads.every(id => people.has(page.shapes[id]!.sol!.syncId));
  };
  const behind = pages.slice(pages.findIndex(({ id }) => id === from.id) + 1).map(page => plain(page));
  const end = behind.findIndex(page => !isTeam(page));
  // With the pages A, B and C behind `from`, of which C shows no team, `end` is 2 and B is the
  // answer. If A shows none, the index is -1, nothing is found there, and the new page comes right
  // behind `from`.
  return behind[(end < 0 ? behind.length : end) - 1]?.id ?? from.id;
}

/**
 * Changes both draft pages: members on `from` get a `syncId`, and their team may be shown and
 * hidden again. When `to` names no page, a new one is made with the id `newPageId`.
 */
function createSyncCopy(doc: Doc, from: Page, id: string, { page: to, hide }: SyncCopy, newPageId: string): void {
  // Read before the team is opened, since the end of the function needs it to close the team
  // again.
  const wasCollapsed = Boolean(from.shapes[id]!.sol?.collapsed);
  if (wasCollapsed) setSubordinatesHidden(from, [id], true);
  const now = plain(from);
  const team = [id, ...allReports(now, id)];
  // This has to come before `source` is taken: the lookups below rely on a `syncId` on each
  // member.
  for (const member of team) syncIdOf(from, member);

  let target = doc.pages.find(page => page.id === to);
  const isNew = !target;
  if (!target) {
    target = addPage(doc, lastOfTeams(doc, now), { name: linesOf(now.shapes[id])[0] || 'Team', grows: true });
    // The caller chose this id before the edit, because it also names the page to `execDoc`.
    target.id = newPageId;
  }
  const source = plain(from);
  // Who is there already isn't to stand there twice.
  const there = new Map(
    Object.values(plain(target).shapes).flatMap(({ id, sol }) => (sol?.syncId ? [[sol.syncId, id]] : [])),
  );
  const coming = team.filter(member => !there.has(source.shapes[member]!.sol!.syncId!));
  // Leads from a member on the source page to the card that stood on the target before. The new
  // copies aren't in it.
  const cards = new Map(
    team.flatMap(member => {
      const card = there.get(source.shapes[member]!.sol!.syncId!);
      return card === undefined ? [] : [[member, card] as const];
    }),
  );
  const copies = copyShapes(doc, source, target, [...linesAmong(source, coming), ...coming], 0, 0, cards);
  for (const copy of copies) {
    const shape = target.shapes[copy]!;
    // What hid or collapsed a shape belongs to the source page, and `hiddenBy` names a shape
    // there, so a copy starts visible and open.
    if (shape.hidden) delete shape.hidden;
    const { hiddenBy: _, collapsed: __, ...sol } = shape.sol ?? {};
    shape.sol = sol.syncId ? { ...sol, syncKeep: true } : sol;
    if (isOrgShape(shape)) shape.text = textOn(target, source, plain(shape));
  }
  // A part of a large chart has room for cards that can be read.
  if (isNew) unshrink(doc, target);
  const positions = copies.filter(copy => target.shapes[copy]!.sol?.org);
  // On a page without synchronized shapes the copies move to the corner as a whole: a box at x 3
  // and y 2.4 goes by -2.25 and -1.5. A single `syncId` on the target, even of somebody outside
  // the team, prevents this.
  const box = there.size === 0 && boundsOfIds(plain(target), positions);
  if (box) moveShapes(target, copies, CORNER.x - box.x, CORNER.y - box.y);
  // Two people who were both on the target already get the same manager there as on the source
  // page. For a pair with a new copy the lookup in `cards` gives nothing, so it is passed over
  // here.
  for (const member of there.size > 0 ? team : []) {
    const [card, manager] = [member, managerOf(source, member) ?? ''].map(one => cards.get(one));
    if (card && manager && managerOf(plain(target), card) !== manager) connectReport(doc, target, manager, card);
  }
  layoutOrgPage(doc, target, { fresh: positions });
  // A team that was collapsed is hidden again even without `hide`, as it was opened just for the
  // copying.
  if (!hide && !wasCollapsed) return;
  setSubordinatesHidden(from, [id], false);
  layoutOrgPage(doc, from);
}

def('orgSyncCopy', {
  label: 'Create Synchronized Copy',
  icon: 'copy',
  tip: 'Copy the selected manager and their team to another page. Changes to names and shape data show in both places.',
  enabled: () => {
    const shape = primaryPosition();
    return shape !== undefined && (Boolean(shape.sol?.collapsed) || directReports(store.docPage, shape.id).length > 0);
  },
  run: (how?: SyncCopy) => {
    // `typeof null` is 'object' too, hence the second test.
    if (typeof how !== 'object' || how === null) return store.openDialog('orgSyncCopy');
    const { id } = primaryPosition()!;
    const from = store.pageId;
    const newPageId = newId('pg');
    // The open page itself, or a page that is gone, is no target; a new page is made instead.
    const isThere = store.doc.pages.some(page => page.id === how.page && page.id !== from);
    const pageId = isThere ? how.page! : newPageId;
    const isMade = store.execDoc(
      'Create Synchronized Copy',
      doc => createSyncCopy(doc, doc.pages.find(page => page.id === from)!, id, { ...how, page: pageId }, newPageId),
      { pageId },
    );
    if (isMade) store.showToast('Made a synchronized copy. Names and shape data stay the same on both pages.');
  },
});

/**
 * The choice that stands for no page: on OK the dialog then leaves `page` out.
 */
const NEW_PAGE = '';

function OrgSyncCopyDialog() {
  const [page, setPage] = useState(NEW_PAGE);
  const [hide, setHide] = useState(true);
  const others = store.doc.pages.filter(other => isForeground(other) && other.id !== store.pageId);
  return (
    <Dialog
      title="Create Synchronized Copy"
      width={420}
      onOk={() => run('orgSyncCopy', { ...(page !== NEW_PAGE && { page }), hide })}
    >
      <p class="pane-hint">
        Copy the selected manager and their team. Names and shape data stay the same in both places.
      </p>
      <FormRow label="Copy to">
        <Select
          value={page}
          onChange={setPage}
          options={[[NEW_PAGE, 'New page'], ...others.map(({ id, name }): Option<string> => [id, name])]}
        />
      </FormRow>
      <Checkbox label="Hide subordinates on the original page" checked={hide} onChange={setHide} />
    </Dialog>
  );
}

registerDialog('orgSyncCopy', OrgSyncCopyDialog);

def('orgExpand', {
  label: 'Expand Subordinates',
  icon: 'users',
  tip: 'Add the direct reports of a synchronized copy from the page where its team is.',
  enabled: () => Boolean(primaryPosition()?.sol?.syncId),
  run: () => {
    const manager = primaryPosition()!;
    const { syncId } = manager.sol!;
    const now = store.docPage;
    // Grows with the copies, so that a report who stands on several pages under one `syncId` is
    // added once.
    const here = new Set(Object.values(now.shapes).flatMap(({ sol }) => sol?.syncId ?? []));
    // A team that was hidden when it was copied is here already.
    const hidden = directReports(now, manager.id).filter(id => now.shapes[id]!.sol?.hiddenBy === manager.id);
    let count = hidden.length;
    store.execDoc('Expand Subordinates', doc => {
      const page = doc.pages.find(({ id }) => id === now.id)!;
      if (hidden.length > 0) setSubordinatesHidden(page, [manager.id], true);
      const fresh: string[] = [];
      for (const other of store.doc.pages) {
        if (other.id === now.id) continue;
        const twins = Object.values(other.shapes).filter(({ sol }) => sol?.syncId === syncId);
        for (const report of new Set(twins.flatMap(({ id }) => directReports(other, id)))) {
          // Pages are read from the store but changed in the draft, so the draft's own page is
          // needed for a new `syncId`.
          const from = doc.pages.find(({ id }) => id === other.id)!;
          const known = syncIdOf(from, report);
          if (here.has(known)) continue;
          here.add(known);
          const [copy] = copyShapes(doc, plain(from), page, [report]);
          const shape = page.shapes[copy!]!;
          const { hiddenBy: _, collapsed: __, ...sol } = shape.sol!;
          // The copies start on one spot below the manager, for a y of 2 and an h of 0.5 at 2.85,
          // and the layout at the end arranges them.
          Object.assign(shape, { x: manager.x, y: manager.y + manager.h / 2 + 0.6, sol: { ...sol, syncKeep: true } });
          if (shape.hidden) delete shape.hidden;
          shape.text = textOn(page, other, plain(shape));
          sizeAlike(doc, page, now, manager.id, [copy!]);
          connectReport(doc, page, manager.id, copy!);
          fresh.push(copy!);
          count++;
        }
      }
      // Reports that were merely shown again count as well, so their page is laid out too. At 0
      // the draft is unchanged: a report without a `syncId` would have got a new one and been
      // added.
      if (count > 0) layoutOrgPage(doc, page, { fresh, order: behind(now, manager.id, fresh) });
    });
    const added = `Added ${count} ${count === 1 ? 'position' : 'positions'}.`;
    store.showToast(count > 0 ? added : 'All the direct reports are already on this page.');
  },
});
