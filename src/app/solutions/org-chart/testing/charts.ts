import '../../../library/stencils/index.ts';
import '../../../shell/edit/index.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import { store } from '../../../core/store/store.ts';
import { drawing } from '../../../core/testing/drawing.ts';
import type { Shape } from '../../../core/types/index.ts';
import { importTable } from '../../../data/recordsets/import-table.ts';
import { refreshData } from '../../../data/recordsets/refresh.ts';
import { setBridge } from '../../../lib/bridge.ts';
import { bytesOfText } from '../../../lib/zip.ts';
import { run } from '../../../ui/commands.ts';
import { nameOf } from '../fields.ts';
import { orgFromRows } from '../people/from-rows.ts';
import { managerOf, orgShapes } from '../positions.ts';

export const page = () => store.docPage;
export const person = (name: string): Shape =>
  orgShapes(page())
    .map(id => page().shapes[id]!)
    .find(shape => nameOf(shape) === name)!;
export const select = (...names: string[]) => store.select(names.map(name => person(name).id));
/** The people of the open page, in the chart's order. */
export const names = () => orgShapes(page()).map(id => nameOf(page().shapes[id]!));
/** Whom somebody reports to on the open page; empty for nobody. */
export const boss = (name: string) => nameOf(page().shapes[managerOf(page(), person(name).id) ?? ''] ?? ({} as Shape));
/** Moves the teams of the open page's managers to pages of their own, which the page hides. */
export const toOwnPages = (...managers: string[]) => {
  const { pageId } = store;
  for (const name of managers) {
    select(name);
    run('orgSyncCopy', { hide: true });
    store.setPage(pageId);
  }
};
/** Drags somebody by the mouse to a place that lies a way from another card's middle. */
export const drag = (name: string, onto: string, [dx = 0, dy = 0]: readonly number[] = [0.3, 0]) => {
  const [from, to] = [person(name), person(onto)];
  store.select([from.id]);
  store.asOneStep(() => {
    store.preview((_, page) => moveShapes(page, [from.id], to.x + dx - from.x, to.y + dy - from.y));
    store.commitPreview('Move');
  });
};
export const overlaps = () => {
  const all = orgShapes(page()).map(id => page().shapes[id]!);
  const meet = (a: Shape, b: Shape) =>
    Math.abs(a.x - b.x) < (a.w + b.w) / 2 - 1e-6 && Math.abs(a.y - b.y) < (a.h + b.h) / 2 - 1e-6;
  return all.flatMap((a, i) => all.slice(i + 1).flatMap(b => (meet(a, b) ? `${nameOf(a)}/${nameOf(b)}` : [])));
};

/** Names with their managers, such as "a", "b<a". */
export const chart = (...people: string[]) => {
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  const rows = people.map(text => [...text.split('<'), '', ''].slice(0, 2));
  store.exec(
    'Import',
    (doc, page) => orgFromRows(doc, page, [['Name', 'Reports To'], ...rows], { name: 0, reportsTo: 1 }),
    {
      arranges: true,
    },
  );
};

/** A chart made from a table that somebody changes later. */
export function staffChart(...people: string[]) {
  let header = 'No;Employee;Boss;Type';
  const table = (rows: string[]) => [header, ...rows].join('\n');
  let text = table(people);
  const rows = () => text.split('\n').map(row => row.split(';'));
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  const columns = { name: 1, reportsTo: 2, type: 3, id: 0 };
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows(), columns), { arranges: true });
  return {
    link: () => importTable({ name: 'staff', rows: rows() }, { source: '/staff.csv', link: true }),
    callColumns: (names: string) => {
      header = names;
    },
    refresh: async (...changed: string[]) => {
      text = table(changed);
      const restore = setBridge({
        stat: async () => ({ size: text.length, mtime: text.length }),
        readFile: async () => bytesOfText(text) as never,
        message: async () => 0,
      });
      const { conflicts } = await refreshData();
      restore();
      store.closeDialog();
      return conflicts;
    },
  };
}
