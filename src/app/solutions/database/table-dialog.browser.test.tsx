import { render } from 'preact';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { DialogHost } from '../../ui/dialog-host.tsx';
import './table-dialog.tsx';

test('what is typed after Add Column names the new column', async () => {
  const table = { name: 'pump', cols: [{ name: 'id', key: 'PK' }] };
  store.setDoc(drawing({ a: box(2, 2, 2, 1, { sol: { table } }) }));
  render(<DialogHost />, document.body);
  store.openDialog('dbTable', { id: 'a' });
  await page.getByRole('button', { name: 'Add Column' }).click();
  await expect.element(page.getByLabelText('Column').last()).toHaveFocus();
  await userEvent.keyboard('owner');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => store.docPage.shapes.a!.sol!.table!.cols.map(({ name }) => name)).toEqual(['id', 'owner']);
});
