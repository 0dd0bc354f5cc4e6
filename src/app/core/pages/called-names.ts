import { renameSheets } from '../formula/rename-sheets.ts';
import { everyShape, foundOnPage } from '../model/found-on-page.ts';
import { shapeByName } from '../model/sheet.ts';
import type { Page, RichText, Shape } from '../types/index.ts';

const fieldsIn = (text: RichText | undefined): string[] =>
  text?.paras.flatMap(({ runs }) => runs.flatMap(({ f }) => (f?.type === 'formula' && f.arg ? f.arg : []))) ?? [];

const formulasIn = ({ fx, events, actions, text }: Shape): string[] => [
  ...Object.values(fx ?? {}),
  ...Object.values(events ?? {}),
  ...(actions ?? []).map(({ action }) => action),
  ...fieldsIn(text),
];

/** The sheets that a formula names besides its own. */
function sheetsIn(formula: string): string[] {
  const sheets: string[] = [];
  if (formula.includes('!')) renameSheets(formula, sheet => void sheets.push(sheet));
  return sheets.filter(sheet => !/^the(?:page|doc)$/i.test(sheet));
}

const sheetsOf = (shape: Shape): string[] => formulasIn(shape).flatMap(sheetsIn);

const isAlikeText = (was: RichText | undefined, now: RichText | undefined) =>
  was === now || fieldsIn(was).join('\n') === fieldsIn(now).join('\n');

/** The names by which formulas call the shapes of a plain page, in small letters. */
export const calledNames = foundOnPage<ReadonlySet<string>>(
  shapes => new Set(everyShape(shapes).flatMap(shape => sheetsOf(shape).map(sheet => sheet.toLowerCase()))),
  (was, now) =>
    was === now ||
    (was?.fx === now?.fx &&
      was?.events === now?.events &&
      was?.actions === now?.actions &&
      isAlikeText(was?.text, now?.text)),
);

/** Of some shapes of a plain page those that follow others by formulas, by the names of these; `isGone` tells which count. */
export function followedNames(page: Page, ids: readonly string[], isGone: (id: string) => boolean): Set<string> {
  const names = ids.flatMap(id => {
    const followed = sheetsOf(page.shapes[id]!).flatMap(sheet => shapeByName(page, sheet) ?? []);
    return followed.filter(({ id }) => isGone(id)).map(({ name }) => name);
  });
  return new Set(names);
}
