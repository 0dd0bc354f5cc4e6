/*
 * Builds the masters and pages of the document from the raw ones of a file. Masters have to be in
 * the context before pages are read, because shapes find there what they are based on. addPages
 * then returns the state of each page by its raw id, which finishPages takes once the whole
 * document is there. A page or visible master that can't be read is left out, and the others still
 * go in.
 */
import type { Master, Page } from '../../../core/types/index.ts';
import { guarded } from '../../../lib/guarded.ts';
import type { VisioImportContext } from './import-context.ts';
import type { PageImportState } from './page-state.ts';
import type { RawMaster, RawPage } from './raw-page.ts';
import { indexShapeTree, type RawShape } from './raw-shape.ts';
import { masterFromVisio } from './read-master.ts';
import { readVisioPage } from './read-page.ts';
import { keepShownFields } from './shown-fields.ts';

export const SKIPPED = {
  page: 'A page could not be read and was skipped.',
  master: 'A master could not be read and was skipped.',
};

/** Makes masters known to the shapes that are based on them. */
export function addMasters(context: VisioImportContext, masters: readonly RawMaster[]): void {
  for (const { id, nameU, shapes, rels } of masters) {
    const index = new Map<string, RawShape>();
    for (const shape of shapes) indexShapeTree(shape, index, id);
    context.masters.set(id, { name: nameU, shapes: index, top: shapes, rels });
  }
}

/** The visible masters as a stencil shows them. */
export const makeMasters = (context: VisioImportContext, masters: readonly RawMaster[]): Master[] =>
  masters.flatMap(raw =>
    raw.hidden ? [] : (guarded(`Reading the master ${raw.name}`, () => masterFromVisio(context, raw)) ?? []),
  );

/** What pages show of the whole document, once that is there. */
export function finishPages({ doc }: VisioImportContext, states: ReadonlyMap<string, PageImportState>): void {
  for (const state of states.values()) guarded('Reading fields', () => keepShownFields(doc, state));
}

/** Adds the pages to the document; without any it keeps the one that it began with. */
export function addPages(context: VisioImportContext, pages: readonly RawPage[]): Map<string, PageImportState> {
  const states = new Map<string, PageImportState>();
  const { doc } = context;
  const [standard] = doc.pages as [Page];
  doc.pages = [];
  context.usesTheme = false;
  for (const raw of pages) {
    const state = guarded(`Reading the page ${raw.name}`, () => readVisioPage(context, raw));
    if (!state) {
      context.skipped(SKIPPED.page);
      continue;
    }
    doc.pages.push(state.page);
    states.set(raw.id, state);
  }
  // A second pass, since a page may name a background that comes later in the list. A background
  // that was skipped, or a page that names itself, gives no link.
  for (const { id, backPage } of pages) {
    const behind = backPage === undefined ? undefined : states.get(backPage);
    const page = states.get(id)?.page;
    if (page && behind && behind.page !== page) page.backPage = behind.page.id;
  }
  // Must come before the check of units: every is true for an empty list, which would make the
  // document metric.
  if (!doc.pages.length) doc.pages = [standard];
  if (doc.pages.every(({ units }) => /^(?:mm|cm|m)$/.test(units))) doc.units = 'metric';
  return states;
}
