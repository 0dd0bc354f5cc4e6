import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import type { UmlClass } from '../../generators/business/uml-class.ts';
import { runHooks } from '../../ui/commands.ts';
import { coveredBy, pushedOff } from './neighbours.ts';
import { type RowRef, rowBehind, rowBeside, setUml, umlOf, umlRowText, withRows, withRowText } from './rows.ts';

/** The row that is being typed, with what stands in it now, and whether a class is being written from its name on. */
export const umlEdit: { row: RowRef | null; text: string; isWritten?: boolean } = { row: null, text: '' };

const classOf = ({ id }: RowRef) => {
  const shape = store.docPage.shapes[id];
  return shape?.sol?.uml ? shape : undefined;
};

/** Opens another row, or none. */
export function setUmlEdit(row: RowRef | null, isWritten = false): void {
  const shape = row && classOf(row);
  umlEdit.isWritten = isWritten;
  umlEdit.row = shape ? row : null;
  umlEdit.text = shape ? umlRowText(umlOf(shape), row) : '';
  store.emit();
}

/** Writes what was typed into the class. */
function commitUmlRow(): void {
  const { row, text } = umlEdit;
  const shape = row && classOf(row);
  if (!shape || text.trim() === umlRowText(umlOf(shape), row)) return;
  changeClass('Edit Class', shape, withRowText(umlOf(shape), row, text));
}

/** Gives a class other rows, and says so where it lies on a shape now that can't make way. */
export function changeClass(step: string, { id }: Shape, uml: UmlClass): void {
  const before = store.docPage;
  store.exec(step, (_, page) => setUml(page.shapes[id]!, uml), { select: [id] });
  const said = `“${uml.name}” needed more room`;
  if (coveredBy(before, store.docPage, id).length > 0) store.showToast(`${said}, and covers other shapes now.`);
  else if (pushedOff(before, store.docPage).length > 0) store.showToast(`${said} than there is on the page.`);
}

export function closeUmlRow(): void {
  commitUmlRow();
  setUmlEdit(null);
}

/** Enters the row and goes on with a new one behind it. */
export function addUmlRow(): void {
  const { row, text, isWritten } = umlEdit;
  commitUmlRow();
  setUmlEdit(row && rowBehind(row, text), isWritten);
}

/** Enters the row and goes on with the next one, or the previous. Who writes a class never comes round to its name. */
export function goToUmlRow(back: boolean): void {
  const { row, text, isWritten } = umlEdit;
  commitUmlRow();
  const shape = row && classOf(row);
  if (!shape) {
    setUmlEdit(null);
    return;
  }
  const beside = rowBeside(shape, row, text, back);
  const isBehindLast = isWritten && !back && (beside.section === 'name' || !text.trim());
  setUmlEdit(isBehindLast ? rowAfter(shape, row, text) : beside, isWritten);
}

/**
 * Enters the row. Who writes a class from its name on goes on with the next row, and behind the last attribute or
 * operation with new ones until nothing is typed there.
 */
export function enterAndGoOn(): void {
  const { row, text, isWritten } = umlEdit;
  commitUmlRow();
  const shape = row && classOf(row);
  const goesOn = isWritten || row?.section === 'name';
  setUmlEdit(shape && goesOn ? rowAfter(shape, row, text) : null, true);
  entered = shape && !goesOn ? { behind: rowBehind(row, text), doc: store.doc, sel: store.sel } : undefined;
}

/** The row that Enter has just left, until anything else is done. */
let entered: { behind: RowRef; doc: typeof store.doc; sel: readonly string[] } | undefined;

/** Lets who goes on typing after the Enter behind a row write a new one there, and not over the name of the class. */
export function goOnBehind(id: string, typed: string): boolean {
  if (umlEdit.row?.id !== id) {
    if (entered?.behind.id !== id || entered.doc !== store.doc || entered.sel !== store.sel) return false;
    setUmlEdit(entered.behind);
  }
  umlEdit.text += typed;
  store.emit();
  return true;
}

/** The row to write behind one whose text was just entered; after an empty one, the first operation or none. */
function rowAfter(shape: Shape, row: RowRef, text: string): RowRef | null {
  const { id, section, index, isNew } = row;
  const uml = umlOf(shape);
  if (section === 'name') return { id, section: 'attrs', index: 0, isNew: uml.attrs.length === 0 };
  const next = text.trim() ? index + 1 : index;
  if (!isNew && next < uml[section].length) return { id, section, index: next };
  if (text.trim()) return rowBehind(row, text);
  return section === 'attrs' && uml.ops.length > 0 ? { id, section: 'ops', index: 0 } : null;
}

/** Goes on with the first row behind the name of a class, which was typed on the class itself. */
export function goOnFromName(shape: Shape): void {
  setUmlEdit(rowAfter(shape, { id: shape.id, section: 'name', index: 0 }, umlOf(shape).name), true);
}

/** Writes what was typed into the class, and the row stays open. */
export function enterUmlRow(): void {
  const { row, text } = umlEdit;
  if (!row || !text.trim()) return;
  commitUmlRow();
  // The row itself stays the same, and with it the caret in its box.
  delete row.isNew;
}

/** Enters several lines in place of the open row, and goes on with the last of them. */
export function enterUmlLines(lines: readonly string[]): void {
  const { row } = umlEdit;
  const shape = row && classOf(row);
  if (!shape) return;
  changeClass('Edit Class', shape, withRows(umlOf(shape), row, lines));
  const { id, section, index } = rowBehind(row, lines[0] ?? '');
  setUmlEdit({ id, section, index: index + lines.length - 2 });
}

// Commands find what is typed in the drawing.
runHooks.push(enterUmlRow);

/** The drawing with room for the new row that is being typed. */
export function withRoomForRow(row: RowRef): typeof store.doc {
  return update(store.doc, doc => {
    const shape = doc.pages.find(({ id }) => id === store.pageId)?.shapes[row.id];
    if (!shape?.sol?.uml || row.section === 'name') return;
    shape.sol.uml[row.section].splice(row.index, 0, '');
    setUml(shape, shape.sol.uml);
  });
}
