import { store } from '../../core/store/store.ts';
import { update } from '../../core/update.ts';
import { runHooks } from '../../ui/commands.ts';
import { type RowRef, rowBehind, rowBeside, setUml, umlOf, umlRowText, withRows, withRowText } from './rows.ts';

/** The row that is being typed, with what stands in it now. */
export const umlEdit: { row: RowRef | null; text: string } = { row: null, text: '' };

const classOf = ({ id }: RowRef) => {
  const shape = store.docPage.shapes[id];
  return shape?.sol?.uml ? shape : undefined;
};

/** Opens another row, or none. */
export function setUmlEdit(row: RowRef | null): void {
  const shape = row && classOf(row);
  umlEdit.row = shape ? row : null;
  umlEdit.text = shape ? umlRowText(umlOf(shape), row) : '';
  store.emit();
}

/** Writes what was typed into the class. */
function commitUmlRow(): void {
  const { row, text } = umlEdit;
  const shape = row && classOf(row);
  if (!shape || text.trim() === umlRowText(umlOf(shape), row)) return;
  store.exec('Edit Class', (_, page) => setUml(page.shapes[row.id]!, withRowText(umlOf(shape), row, text)), {
    select: [row.id],
  });
}

export function closeUmlRow(): void {
  commitUmlRow();
  setUmlEdit(null);
}

/** Enters the row and goes on with a new one behind it. */
export function addUmlRow(): void {
  const { row, text } = umlEdit;
  commitUmlRow();
  setUmlEdit(row && rowBehind(row, text));
}

/** Enters the row and goes on with the next one, or the previous. */
export function goToUmlRow(back: boolean): void {
  const { row, text } = umlEdit;
  commitUmlRow();
  const shape = row && classOf(row);
  setUmlEdit(shape ? rowBeside(shape, row, text, back) : null);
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
  store.exec('Edit Class', (_, page) => setUml(page.shapes[row.id]!, withRows(umlOf(shape), row, lines)), {
    select: [row.id],
  });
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
