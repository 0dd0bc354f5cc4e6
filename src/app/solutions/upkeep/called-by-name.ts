import { followNames } from '../../core/cells/rename-cells.ts';
import { shapeByName, sheetName } from '../../core/model/sheet.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';

/** What a formula can call a sheet without quotation marks. */
const PLAIN_NAME = /^[a-z_]\w*$/i;

/** Formulas that call a shape by its name go on reading it when it gets another one. */
recalcHooks.add(({ before, base, changed, page }) => {
  const names = new Map<string, string>();
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id]?.name, base.shapes[id]?.name];
    if (!was || now === undefined || was === now || shapeByName(before!, was)?.id !== id) continue;
    const isCalled = PLAIN_NAME.test(now) && shapeByName(base, now)?.id === id;
    names.set(was.toLowerCase(), isCalled ? now : sheetName({ id }));
  }
  if (names.size > 0) followNames(page, names);
});
