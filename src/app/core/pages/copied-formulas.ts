import { renameSheets } from '../formula/rename-sheets.ts';
import { shapeByName, sheetName } from '../model/sheet.ts';
import type { Page, Shape } from '../types/index.ts';

const isPageOrDoc = (sheet: string) => /^the(?:page|doc)$/i.test(sheet);

/**
 * Makes the formulas of a copy name the copies of the shapes that they named. One that names a shape which isn't on the
 * page of the copy goes: it would find nothing there, or a stranger. Its cell keeps the value.
 */
export function redirectFormulas(
  copy: Pick<Shape, 'fx' | 'events' | 'actions' | 'text'>,
  source: Page,
  newIds: ReadonlyMap<string, string>,
  isHere: (sheet: string) => boolean,
): void {
  let isLost = false;
  const redirected = (formula: string) => {
    isLost = false;
    return renameSheets(formula, sheet => {
      const id = newIds.get(shapeByName(source, sheet)?.id ?? '');
      if (!id && !isPageOrDoc(sheet) && !isHere(sheet)) isLost = true;
      return id && sheetName({ id });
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
