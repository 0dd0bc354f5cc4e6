import { renameSheets } from '../formula/rename-sheets.ts';
import { shapeByName, sheetName } from '../model/sheet.ts';
import type { Page, Shape } from '../types/index.ts';

const isPageOrDoc = (sheet: string) => /^the(?:page|doc)$/i.test(sheet);

/** No shape has this name. */
const NOBODY = 'Sheet.0';

/**
 * Makes the formulas of a copy name the copies of the shapes that they named. The one of a cell that names a shape which isn't on
 * the page of the copy goes: it would find nothing there, or a stranger. The cell keeps its value. Texts and actions name the
 * shape by its number then, so that they find it again when they are brought back; where they come from another drawing, and have
 * no `home` in this one, they name nobody.
 */
export function redirectFormulas(
  copy: Pick<Shape, 'fx' | 'events' | 'actions' | 'text'>,
  source: Page,
  newIds: ReadonlyMap<string, string>,
  isHere: (sheet: string) => boolean,
  home?: Page,
): void {
  let isLost = false;
  const redirected = (formula: string) => {
    isLost = false;
    return renameSheets(formula, sheet => {
      const old = shapeByName(source, sheet) ?? (home && shapeByName(home, sheet));
      const id = newIds.get(old?.id ?? '');
      if (id) return sheetName({ id });
      if (isPageOrDoc(sheet) || isHere(sheet)) return undefined;
      isLost = true;
      if (home && old) return sheetName(old);
      return home && /^sheet\.\d+$/i.test(sheet) ? undefined : NOBODY;
    });
  };
  const { fx, events, actions = [], text } = copy;
  for (const name in fx) {
    fx[name] = redirected(fx[name]!);
    if (isLost) delete fx[name];
  }
  if (fx && Object.keys(fx).length === 0) delete copy.fx;
  for (const name in events) events[name as keyof typeof events] = redirected(events[name as keyof typeof events]!);
  for (const action of actions) action.action = redirected(action.action);
  for (const { f } of text?.paras.flatMap(para => para.runs) ?? []) {
    if (f?.type === 'formula' && f.arg) f.arg = redirected(f.arg);
  }
}
