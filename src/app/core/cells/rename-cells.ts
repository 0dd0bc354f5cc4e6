import { isEqual } from '../equal.ts';
import { renameCells } from '../formula/rename-cells.ts';
import { renameSheets } from '../formula/rename-sheets.ts';
import { type CellTarget, shapeByName } from '../model/sheet.ts';
import type { Doc, Field, Page, RichText, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { applyChange } from './cell.ts';
import { formulasOf } from './evaluation.ts';
import { sameName } from './rows.ts';

/** What holds formulas in the record of a shape, a page or the document. */
type Formulas = Pick<Shape, 'fx' | 'events' | 'actions' | 'text'>;

/** Gives the new name of a cell, or nothing for one that keeps its name. Letter case makes no difference to names. */
export type RenameCell = (cell: string) => string | undefined;

/** The sections whose values a text can show by the name of their row alone. */
const FIELD_SECTIONS: Readonly<Record<string, string>> = { prop: 'Prop.', user: 'User.' };

/** One record with all that it says about cells rewritten; `ownField` is for fields that name a row of its own sheet. */
function rewritten(
  { fx, events, actions, text }: Formulas,
  rewrite: (formula: string) => string,
  ownField: (field: Field) => Field = field => field,
): Formulas {
  const table = <T extends object>(formulas: T): T =>
    Object.fromEntries(Object.entries(formulas).map(([key, formula]) => [key, rewrite(formula)])) as T;
  const field = (f: Field) => (f.type === 'formula' && f.arg ? { ...f, arg: rewrite(f.arg) } : ownField(f));
  const inText = ({ paras }: RichText): RichText => ({
    paras: paras.map(para => ({ ...para, runs: para.runs.map(run => (run.f ? { ...run, f: field(run.f) } : run)) })),
  });
  return {
    ...(fx && { fx: table(fx) }),
    ...(events && { events: table(events) }),
    ...(actions && { actions: actions.map(action => ({ ...action, action: rewrite(action.action) })) }),
    ...(text?.paras.some(({ runs }) => runs.some(({ f }) => f)) && { text: inText(text) }),
  };
}

/**
 * Cells of a sheet have got other names: their formulas go along, and all formulas of the drawing that read them follow.
 * The document and the page are drafts. Formulas of cells that are `gone` are dropped.
 */
export function followCells(
  doc: Doc,
  page: Page,
  target: CellTarget,
  rename: RenameCell,
  gone: (cell: string) => boolean = () => false,
): void {
  const record = target.t === 'shape' ? target.s : target.t === 'page' ? page : doc;
  const formulas = plain(formulasOf(doc, page, target)) ?? {};
  const kept = Object.entries(formulas).filter(([cell]) => !gone(cell));
  const fx = Object.fromEntries(kept.map(([cell, formula]) => [rename(cell) ?? cell, formula]));
  if (!isEqual(fx, formulas)) applyChange(record, { fx: kept.length > 0 ? fx : undefined });

  const isTarget = (now: Page, sheet: string) =>
    target.t === 'shape'
      ? shapeByName(now, sheet)?.id === target.s.id
      : sheet.toLowerCase() === (target.t === 'page' ? 'thepage' : 'thedoc');
  const rewriteOn = (now: Page, isOwn: boolean) => (formula: string) =>
    renameCells(formula, (cell, sheet) =>
      (sheet === undefined ? isOwn : isTarget(now, sheet)) ? rename(cell) : undefined,
    );
  const ownField = (field: Field) => {
    const section = Object.hasOwn(FIELD_SECTIONS, field.type) ? FIELD_SECTIONS[field.type]! : undefined;
    const name = section && rename(section + field.arg);
    return name ? { ...field, arg: name.slice(section.length) } : field;
  };

  for (const draft of target.t === 'doc' ? doc.pages : [page]) {
    const now = plain(draft);
    for (const id in now.shapes) {
      const isOwn = target.t === 'shape' && target.s.id === id;
      const change = rewritten(now.shapes[id]!, rewriteOn(now, isOwn), isOwn ? ownField : undefined);
      if (Object.keys(change).length > 0) applyChange(draft.shapes[id]!, change);
    }
    applyChange(draft, rewritten({ fx: now.fx }, rewriteOn(now, target.t === 'page')));
  }
  if (target.t === 'doc') applyChange(doc, rewritten({ fx: plain(doc.fx) }, rewriteOn(plain(page), true)));
  if (target.t === 'shape') followGraphic(doc, page, plain(target.s), rename);
}

/** The data graphic of a shape goes on showing its renamed fields, unless other shapes show them by their old names. */
function followGraphic(doc: Doc, page: Page, { dg }: Shape, rename: RenameCell): void {
  const graphic = dg === undefined ? undefined : plain(doc.dataGraphics)[dg];
  if (!graphic) return;
  const pages = plain(doc.pages).map(other => (other.id === page.id ? plain(page) : other));
  const isShown = (name: string) =>
    pages.some(({ shapes }) =>
      Object.values(shapes).some(
        shape => shape.dg === dg && shape.data?.some(({ key, label }) => sameName(key, name) || sameName(label, name)),
      ),
    );
  for (const [i, { field }] of graphic.items.entries()) {
    const name = rename(`Prop.${field}`)?.slice(5);
    if (name && !isShown(field)) doc.dataGraphics[dg!]!.items[i]!.field = name;
  }
}

/** Shapes have got other names, by which formulas of a draft page call them; `names` has the new by the old in lower case. */
export function followNames(page: Page, names: ReadonlyMap<string, string>): void {
  const now = plain(page);
  const rewrite = (formula: string) => renameSheets(formula, sheet => names.get(sheet.toLowerCase()));
  for (const id in now.shapes) {
    const change = rewritten(now.shapes[id]!, rewrite);
    if (Object.keys(change).length > 0) applyChange(page.shapes[id]!, change);
  }
  applyChange(page, rewritten({ fx: now.fx }, rewrite));
}

/**
 * How cells are called once a row of a numbered section is gone. The pattern takes a name apart around the number, which
 * counts from 1. What read a cell of the row then reads row 0, which there never is, and not the row that moved up.
 */
export function withoutRow(pattern: RegExp, row: number) {
  const numberIn = (cell: string) => Number(pattern.exec(cell)?.[2] ?? 0);
  return {
    gone: (cell: string) => numberIn(cell) === row,
    rename: (cell: string) => {
      const number = numberIn(cell);
      if (number < row) return undefined;
      return cell.replace(pattern, (_, before: string, _number, after: unknown) => {
        const rest = typeof after === 'string' ? after : '';
        return before + (number === row ? 0 : number - 1) + rest;
      });
    },
  };
}
