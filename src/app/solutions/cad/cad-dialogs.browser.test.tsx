import { render } from 'preact';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { cadOf } from '../../exchange/dxf/cad-picture.ts';
import { dxfFile } from '../../exchange/dxf/testing/dxf-file.ts';
import { setBridge } from '../../lib/bridge.ts';
import { run } from '../../ui/commands.ts';
import { DialogHost } from '../../ui/dialog-host.tsx';
import './index.ts';
import { drawn } from '../../core/testing/drawn.ts';

/** 10 by 5 inches on two layers, and something that can't be shown. */
const PLAN = dxfFile(
  [['LINE', 8, 'A', 10, 0, 20, 0, 11, 10, 21, 5], ['LINE', 8, 'B', 10, 0, 20, 5, 11, 10, 21, 0], ['3DSOLID']],
  { header: [['$INSUNITS', 70, 1]] },
);

/**
 * Shared by the tests of this file, which is why its calls are cleared before each one.
 */
const message = vi.fn(async () => 0);
const files: Record<string, string> = { '/plans/plan.dxf': PLAN, '/plans/broken.dxf': 'Hello\nWorld\n' };
let chosen: string | null;
let putBack: () => void;

const dialog = () => document.querySelector<HTMLElement>('.dialog');
/**
 * Clicks the first match inside the dialog and waits for the redraw, so that the next selector
 * sees the new content. A missing element throws.
 */
const press = async (selector: string) => {
  dialog()!.querySelector<HTMLElement>(selector)!.click();
  await drawn();
};
/**
 * `chosen` has to be set before the command runs, since the picker reads it then.
 */
const insert = async (path: string | null) => {
  chosen = path;
  await run('insertCad');
  await drawn();
};

beforeEach(() => {
  message.mockClear();
  putBack = setBridge({
    openDialog: (async () => chosen) as never,
    readFile: (async (path: string) => new TextEncoder().encode(files[path])) as never,
    message,
  });
  // The host of the previous test is unmounted before the dialog and the document it shows are
  // replaced.
  render(null, document.body);
  store.closeDialog();
  store.setDoc(drawing({}, { w: 11, h: 8.5 }));
  render(<DialogHost />, document.body);
});

afterEach(() => putBack());

test('an inserted drawing fits the page, and Cancel takes it back', async () => {
  await insert('/plans/plan.dxf');
  // 10 by 5 inches at 1:2 make 5 by 2.5 on the page.
  expect(store.primary).toMatchObject({
    w: expect.closeTo(5),
    h: expect.closeTo(2.5),
    sol: { cad: { file: 'plan.dxf', ratio: 2 } },
  });
  expect(store.toast?.text).toBe("Orvandel can't show 1 3-D solid of this CAD drawing.");
  expect(dialog()!.textContent).toContain('Drawing size: 10 × 5 inches (5 × 2.50 in. on the page).');
  await press('[data-testid=dlg-cancel]');
  // Cancel undoes the whole insertion, so the picture's asset has to be gone as well as the shape.
  expect([store.docPage.root, store.doc.assets, store.canUndo]).toEqual([[], {}, false]);
});

test('layers, scale and protection are set in one step', async () => {
  await insert('/plans/plan.dxf');
  const scale = dialog()!.querySelector<HTMLSelectElement>('[data-testid=cad-scale]')!;
  // Found by its label, since the values of the options are only positions in the list.
  scale.selectedIndex = [...scale.options].findIndex(({ text }) => text === '1:1 (Full size)');
  scale.dispatchEvent(new Event('change', { bubbles: true }));
  await drawn();
  await press('[data-testid=tab-Layer]');
  await press('[aria-label="Show layer B"]');
  await press('[data-testid=tab-Protection]');
  // The first input of this tab is the lock on size and position.
  await press('input');
  await press('[data-testid=dlg-ok]');
  // Layer A is missing here because it is shown as the file has it; only B differs.
  const cad = { file: 'plan.dxf', unit: 'in', ratio: 1, layers: { B: { on: false } }, lockSize: true };
  expect([cadOf(store.primary!), store.primary!.w, store.primary!.prot?.width]).toEqual([cad, 10, true]);
  store.undo();
  // One undo brings back ratio 2, and with it 10 / 2 = 5 inches.
  expect(store.primary!.w).toBeCloseTo(5);
});

test('the chosen layers become shapes', async () => {
  await insert('/plans/plan.dxf');
  await press('[data-testid=dlg-ok]');
  await run('cadConvert');
  await drawn();
  expect(dialog()!.textContent).toContain('This makes about 2 shapes.');
  // Rows are sorted by name, so this takes the tick from layer A and leaves B.
  await press('.solution-table input');
  await press('[data-testid=dlg-ok]');
  expect(store.selShapes).toEqual([expect.objectContaining({ kind: 'line', name: 'Line' })]);
  expect(store.docPage.layers.map(({ name }) => name)).toEqual(['B']);
});

test('a file that is no drawing is refused with the reason', async () => {
  await insert('/plans/broken.dxf');
  expect(message).toHaveBeenCalledWith(
    expect.objectContaining({
      message: "Orvandel couldn't read broken.dxf.",
      detail: 'This file is not a DXF drawing Orvandel can read.',
    }),
  );
  expect([store.docPage.root, dialog()]).toEqual([[], null]);
});
