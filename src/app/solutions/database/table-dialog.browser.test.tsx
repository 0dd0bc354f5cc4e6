/*
 * Runs the table dialog from opening to OK on a table with one column: it adds a column, pastes
 * two lines into its name, types over the last name and compares the columns the document then
 * holds.
 */
import { render } from 'preact';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { DialogHost } from '../../ui/dialog-host.tsx';
import './table-dialog.tsx';

test('what is typed after Add Column names the new column, and what is pasted there may name several', async () => {
  const table = { name: 'pump', cols: [{ name: 'id', key: 'PK' }] };
  store.setDoc(drawing({ a: box(2, 2, 2, 1, { sol: { table } }) }));
  render(<DialogHost />, document.body);
  store.openDialog('dbTable', { id: 'a' });
  await page.getByRole('button', { name: 'Add Column' }).click();
  await expect.element(page.getByLabelText('Column').last()).toHaveFocus();
  const clipboardData = new DataTransfer();
  // The tab parts a name from a type, so the second line gives a column "built" of type date,
  // while "maker" keeps the varchar(50) of a new column.
  clipboardData.setData('text/plain', 'maker\r\nbuilt\tdate\r\n');
  document.activeElement!.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  await expect.element(page.getByLabelText('Column').last()).toHaveFocus();
  // The paste made a new last row, whose name is selected, so typing replaces "built" and leaves
  // its type.
  await userEvent.keyboard('year');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect
    .poll(() => store.docPage.shapes.a!.sol!.table!.cols.map(({ name, type }) => [name, type]))
    .toEqual([
      ['id', undefined],
      ['maker', 'varchar(50)'],
      ['year', 'date'],
    ]);
});
