import { followNames } from '../../core/cells/rename-cells.ts';
import { everyShape } from '../../core/model/found-on-page.ts';
import { shapeByName, sheetName } from '../../core/model/sheet.ts';
import { calledNames } from '../../core/pages/called-names.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';

/** These are the page and the document, whatever a shape is called. */
const isTaken = (name: string) => /^the(?:page|doc)$/i.test(name);

/** What a formula can call a sheet without quotation marks. */
const isPlain = (name: string) => /^[a-z_]\w*$/i.test(name) && !isTaken(name);

/**
 * Formulas that call a shape by its name go on reading it when it gets another one. They don't turn to a namesake when it is
 * deleted.
 */
recalcHooks.add(({ before, base, changed, page }) => {
  const names = new Map<string, string>();
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id]?.name, base.shapes[id]?.name];
    if (!was || isTaken(was) || now === undefined || was === now || shapeByName(before!, was)?.id !== id) continue;
    const isCalled = isPlain(now) && shapeByName(base, now)?.id === id;
    names.set(was.toLowerCase(), isCalled ? now : sheetName({ id }));
  }
  const called = before && calledNames(before);
  const isOneGone = () => everyShape(before!.shapes).some(({ id }) => !base.shapes[id]);
  for (const name of called?.size && isOneGone() ? called : []) {
    const was = shapeByName(before!, name);
    if (was?.name.toLowerCase() === name && !base.shapes[was.id]) names.set(name, sheetName(was));
  }
  if (names.size > 0) followNames(page, names);
});
