import { isEqual } from '../../../core/equal.ts';
import { plainTextOf } from '../../../core/model/rich-text.ts';
import { recalcHooks } from '../../../core/registries/hooks.ts';
import type { Doc, Page, Shape, TextPara } from '../../../core/types/index.ts';
import { deepCopy, isDraft, original, plain } from '../../../core/update.ts';
import { fieldOf, fieldsText, shownFields, textOn, typedData } from '../fields.ts';
import { isOrgShape } from '../positions.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** Shapes that name the same have the same text and data. */
    syncId?: string;
    /** Made as a copy that stays in step; any other copy goes its own way. */
    syncKeep?: boolean;
  }
}

const valuesOf = ({ data }: Shape): Record<string, string> =>
  Object.fromEntries((data ?? []).map(({ key, value }) => [key, value]));

/** Whether the name alone is bold, as in a new position. */
const hasBoldName = ({ text }: Shape): boolean => {
  const [name, ...rest] = text?.paras ?? [];
  const isBold = ({ runs }: TextPara) => runs.length > 0 && runs.every(({ s }) => s?.bold);
  return name !== undefined && isBold(name) && !rest.some(isBold);
};

/** Whether nothing tells the lines of a text apart, as after typing in place of all of it. */
const isUniform = ({ text }: Shape): boolean => {
  const [first, ...rest] = (text?.paras ?? []).flatMap(({ runs }) => runs);
  return rest.every(({ s }) => isEqual(s ?? {}, first?.s ?? {}));
};

/** Text that was typed fills the fields of a position, and fields that were changed are shown by its text. */
function keepFields(page: Page, old: Shape, now: Shape): void {
  const shown = shownFields(page);
  const shape = page.shapes[now.id]!;
  if (plainTextOf(old) !== plainTextOf(now)) {
    if (hasBoldName(old) && isUniform(now)) {
      for (const [i, { runs }] of shape.text!.paras.entries()) {
        for (const run of runs) {
          if (i === 0) run.s = { ...run.s, bold: true };
          else if (run.s?.bold) delete run.s.bold;
        }
      }
    }
    const data = typedData(old, now, shown);
    if (!isEqual(data, now.data ?? [])) shape.data = data;
    return;
  }
  if (shown.every(name => fieldOf(old, name) === fieldOf(now, name))) return;
  const text = fieldsText(now, shown);
  if (text && plainTextOf({ text }) !== plainTextOf(now)) shape.text = text;
}

const twins = new WeakMap<Page['shapes'], ReadonlyMap<string, string[]>>();

function findTwins({ shapes }: Page): ReadonlyMap<string, string[]> {
  const found = new Map<string, string[]>();
  for (const { id, sol } of Object.values(shapes)) {
    if (sol?.syncId) found.set(sol.syncId, [...(found.get(sol.syncId) ?? []), id]);
  }
  return found;
}

/** The shapes of a page as it was before an edit, by what keeps them the same as others. */
function twinsBefore(page: Page): ReadonlyMap<string, string[]> {
  const known = twins.get(page.shapes) ?? findTwins(page);
  twins.set(page.shapes, known);
  return known;
}

/** Gives all shapes of the drawing that are copies of one its text and data, and the row from which these come. */
function share(doc: Doc, page: Page, source: Shape, changed: Set<string>): void {
  const syncId = source.sol!.syncId!;
  const isNew = original(page).shapes[source.id]?.sol?.syncId !== syncId;
  for (const other of doc.pages) {
    const target = other.id === page.id ? page : other;
    // To look at a whole draft takes its time: only one that has other shapes than before may have other copies.
    const was = original(target);
    const isSame = !isNew && isDraft(target) && Object.keys(target.shapes).every(id => was.shapes[id]);
    for (const id of (isSame ? twinsBefore(was) : findTwins(plain(target))).get(syncId) ?? []) {
      const shape = target.shapes[id];
      if (!shape || id === source.id) continue;
      const text = isOrgShape(source) ? textOn(target, page, source) : source.text;
      if (!isEqual(plain(shape.text), text) && text) shape.text = deepCopy(text);
      if (!isEqual(plain(shape.data), source.data) && source.data) shape.data = deepCopy(source.data);
      if (!isEqual(plain(shape.dlink), source.dlink)) {
        if (source.dlink) shape.dlink = deepCopy(source.dlink);
        else delete shape.dlink;
      }
      if (target === page) changed.add(id);
    }
  }
}

/** Lets text and data of a shape follow each other on a draft page, and its synchronized copies follow both. */
export function keepInStep(doc: Doc, page: Page, old: Shape, now: Shape, changed: Set<string>): void {
  if (isOrgShape(now)) keepFields(page, old, now);
  const shape = plain(page.shapes[now.id]!);
  const isOther =
    plainTextOf(old) !== plainTextOf(shape) ||
    !isEqual(valuesOf(old), valuesOf(shape)) ||
    !isEqual(old.dlink, shape.dlink);
  if (shape.sol?.syncId && isOther) share(doc, page, shape, changed);
}

recalcHooks.add(({ doc, before, page, changed, base }) => {
  for (const id of [...changed]) {
    const now = base.shapes[id];
    if (!now?.sol || (!now.sol.syncId && !isOrgShape(now))) continue;
    const old = before?.shapes[id];
    if (!old) {
      const { sol } = page.shapes[id]!;
      if (sol!.syncKeep) delete sol!.syncKeep;
      else if (sol!.syncId) delete sol!.syncId;
      continue;
    }
    if (old.text !== now.text || old.data !== now.data || old.dlink !== now.dlink)
      keepInStep(doc, page, old, now, changed);
  }
});
