import type { CellTarget } from '../../core/model/sheet.ts';
import { slots } from '../../core/slots.ts';
import type { StoreState } from '../../core/store/state.ts';
import { type EditorStore, type Recipe, store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { editing } from '../../ui/commands.ts';

/** The sheet that is shown; nothing without a shape to show. */
function sheetTarget(sheet: StoreState['sheetOf'], primary: Shape | undefined): CellTarget | undefined {
  if (sheet !== 'shape') return { t: sheet };
  return primary && { t: 'shape', s: primary };
}

/** The same sheet on another state of the page, such as a draft. */
export function currentSheetTarget(page: Page, target: CellTarget): CellTarget | undefined {
  if (target.t !== 'shape') return target;
  const s = page.shapes[target.s.id];
  return s && { t: 'shape', s };
}

/**
 * Edits a sheet, the shown one if no other is given, as one step. The sheet is where the protections of shapes are made,
 * so they don't bind it; those of the whole drawing do.
 */
export function editSheet(
  label: string,
  edit: (doc: Doc, page: Page, target: CellTarget) => void,
  shown = sheetTarget(store.sheetOf, store.primary),
): void {
  if (!shown) return;
  if (editing()) slots.pauseTextEdit?.();
  const recipe: Recipe = (doc, page) => {
    const target = currentSheetTarget(page, shown);
    if (target) edit(doc, page, target);
  };
  const ofItself = !store.doc.protect;
  if (store.exec(label, recipe, { ofItself }) && ofItself) store.tellStep(label);
}

/** Gives the same list of values for as long as the given fields of a record hold them. */
function steady<T extends object>(fields: readonly (keyof T)[]): (record: T) => readonly unknown[] {
  let last: readonly unknown[] = [];
  return record => {
    if (fields.some((field, i) => record[field] !== last[i]) || last.length === 0)
      last = fields.map(key => record[key]);
    return last;
  };
}

const pageSheet = steady<Page>(['id', 'name', 'w', 'h', 'units', 'scale', 'rg', 'user', 'cells', 'fx']);
const docSheet = steady<Doc>(['id', 'props', 'user', 'cells', 'fx', 'protect']);
/** What the cells of shapes say besides their own records. */
const aroundShapes = steady<Page>(['id', 'h', 'scale', 'layers']);
const sharedLooks = steady<Doc>(['masters', 'styles', 'dataGraphics']);

const readsOthers = (fx: Readonly<Record<string, string>> = {}) =>
  Object.values(fx).some(formula => formula.includes('!'));

/** Outlines with more segments have thousands of cells. */
const LONG = 200;

/** The shape of the sheet. One with a long outline shows its new values only when it is let go. */
function restingShape({ doc, primary, previewing, committedPage }: EditorStore): Shape | undefined {
  const before = previewing && primary ? committedPage.shapes[primary.id] : undefined;
  return before && shapeGeometry(doc, before).paths.some(({ segs }) => segs.length > LONG) ? before : primary;
}

/**
 * The sheet that is shown. The view is drawn again when something of it may be another: while other shapes change, only
 * if its formulas read them.
 */
export function useSheet(): CellTarget | undefined {
  const sheet = useStoreValue(store => store.sheetOf);
  const shape = useStoreValue(store => (store.sheetOf === 'shape' ? restingShape(store) : undefined));
  useStoreValue(({ docPage }) => (sheet === 'page' ? pageSheet(docPage) : sheet === 'shape' && aroundShapes(docPage)));
  useStoreValue(({ doc }) => (sheet === 'doc' ? docSheet(doc) : sheet === 'shape' && sharedLooks(doc)));
  useStoreValue(({ docPage, theme }) => docPage.shapes[shape?.parent ?? ''] ?? theme);
  useStoreValue(({ doc, docPage }) => {
    const { fx } = shape ?? (sheet === 'page' ? docPage : doc);
    return readsOthers(fx) && docPage;
  });
  return sheetTarget(sheet, shape);
}
