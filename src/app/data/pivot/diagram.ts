import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { takesPart } from '../../core/model/layers.ts';
import { slots } from '../../core/slots.ts';
import { mayChange } from '../../core/store/may-change.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Recordset, Shape } from '../../core/types/index.ts';
import { deepCopy, original } from '../../core/update.ts';
import { type PivotData, pivotDataOf } from './pivot-data.ts';
import { rebuildPivot } from './rebuild.ts';

/** The top nodes on a plain page. */
export const pivotsOn = idsOfKind(shape => pivotDataOf(shape) !== undefined);

const topOf = (page: Page, { id, sol }: Shape): string | undefined =>
  [id, sol?.pivotOf].find(top => top !== undefined && pivotDataOf(page.shapes[top]));

export interface Diagram {
  top: string;
  data: PivotData;
  recordset?: Recordset;
  /** The selected nodes of it, that of a selected breakdown included; the top one when there are none. */
  keys: string[];
}

/** The diagram that commands work on: that of a selected shape, else the first of the page. */
export function currentPivot(): Diagram | undefined {
  const page = store.docPage;
  const selected = store.selShapes;
  const top =
    selected.map(shape => topOf(page, shape)).find(Boolean) ??
    pivotsOn(page).find(id => takesPart(page, page.shapes[id]!));
  const data = top === undefined ? undefined : pivotDataOf(page.shapes[top]);
  if (top === undefined || !data) return undefined;
  const own = selected.filter(({ id, sol }) => id !== top && sol?.pivotOf === top && sol.pivotKey !== undefined);
  const nodes = own.filter(({ sol }) => sol!.pivotRole === 'node' || sol!.pivotRole === 'break');
  const keys = new Set(nodes.map(({ sol }) => sol!.pivotKey!));
  if (keys.size === 0 || store.sel.includes(top)) keys.add('');
  return { top, data, recordset: store.doc.recordsets.find(({ id }) => id === data.rs), keys: [...keys] };
}

/** Changes a copy of the current diagram's data and makes its shapes anew, as one step. */
export function pivotEdit(label: string, edit: (data: PivotData, diagram: Diagram) => void): void {
  const diagram = currentPivot();
  if (!diagram) {
    store.showToast('Select a PivotDiagram node first.');
    return;
  }
  const { top, keys } = diagram;
  if (!mayChange(top)) return;
  const data = deepCopy(diagram.data);
  edit(data, diagram);
  const recipe = (doc: Doc, page: Page) => {
    page.shapes[top]!.sol = { ...original(page).shapes[top]!.sol, pivot: data };
    const ids = rebuildPivot(doc, page, top);
    const chosen = keys.flatMap(key => ids.get(key) ?? []);
    return chosen.length > 0 ? chosen : [top];
  };
  store.exec(label, recipe, { arranges: true, ofItself: true });
}

/** Puts a new diagram of a table on a draft page, its top node at a page point; gives that one's id. */
export function insertPivot(doc: Doc, page: Page, recordset: Recordset, x: number, y: number): string {
  const top = placeMaster(doc, page, builtinMaster('basic.rectangle')!, x, y, { w: 1.7, h: 0.6, text: '' });
  const pivot: PivotData = {
    rs: recordset.id,
    totals: [{ col: '', fn: 'count' }],
    breaks: {},
    collapsed: [],
    merged: {},
    dir: 'tb',
  };
  Object.assign(top, { name: 'PivotDiagram', sol: { pivot, pivotOf: top.id, pivotRole: 'node', pivotKey: '' } });
  if (!doc.solutions.includes('pivot')) doc.solutions.push('pivot');
  rebuildPivot(doc, page, top.id, recordset);
  return top.id;
}

/** Brings all diagrams of tables up to date in a draft document; `now` is the document before the edit. */
export function rebuildPivotsOf(doc: Doc, now: Doc, recordsets: ReadonlyMap<string, Recordset>): void {
  for (const [at, page] of now.pages.entries()) {
    for (const id of pivotsOn(page)) {
      const recordset = recordsets.get(pivotDataOf(page.shapes[id])!.rs);
      if (recordset) rebuildPivot(doc, doc.pages[at]!, id, recordset);
    }
  }
}

slots.pivotColumns = () => currentPivot()?.recordset?.columns ?? [];
