import { readersOf } from '../cells/readers.ts';
import { pageHasFormulas, recalcPageFormulas } from '../cells/recalc.ts';
import { followLines } from '../connectors/branches.ts';
import { linesAtOtherOutlines } from '../connectors/other-outlines.ts';
import { linesOverData } from '../connectors/over-data.ts';
import { isSameSince, type PageChanges, pageChanges } from '../model/changes.ts';
import { isCopiedPage } from '../model/copied.ts';
import { flattened } from '../model/draft-shapes.ts';
import { editFew } from '../model/edit-few.ts';
import { noteEdit, noteSame } from '../model/found-on-page.ts';
import { holdLocked } from '../model/held.ts';
import { indexOf } from '../model/page-index.ts';
import { type Following, WorkPage } from '../model/work-page.ts';
import { recalcHooks } from '../registries/hooks.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page } from '../types/index.ts';
import { isDraft, plain } from '../update.ts';
import { freeForbiddenEnds } from './allowed-ends.ts';
import { isMovedAsWhole } from './moved-as-whole.ts';
import { pageEdit } from './page-edit.ts';
import { releaseDeleted } from './released.ts';
import { settlePage } from './settle.ts';

/**
 * Brings the pages that an edit changed up to date; gives the document to keep. That is the one before the edit when
 * nothing is left of it: a connector that was pulled away from its shapes is back at them.
 */
export function recalcAfterEdit(before: Doc, after: Doc, how: Following = {}): Doc {
  const isAboutAll =
    before.fx !== after.fx ||
    before.user !== after.user ||
    before.props !== after.props ||
    before.cells !== after.cells ||
    before.pages.length !== after.pages.length;
  const looksAlike = (['theme', 'masters', 'styles', 'dataGraphics'] as const).every(key => before[key] === after[key]);
  const oldPages = new Map(before.pages.map(page => [page.id, page]));
  const todo = after.pages.flatMap(page => {
    const old = oldPages.get(page.id);
    const concerned = [...linesOverData(before, after, page), ...linesAtOtherOutlines(before, after, page)];
    if (old === page && !isAboutAll && before.theme === after.theme && concerned.length === 0) return [];
    const changes = pageChanges(old, page);
    for (const id of concerned) changes.changed.add(id);
    if (old && themeOf(before, old).font !== themeOf(after, page).font) {
      for (const id of indexOf(page).of('textHeights')) changes.changed.add(id);
    }
    const isConcerned = isTouched(changes) || isResized(old, page) || pageHasFormulas(after, page);
    return isConcerned ? { page, old, changes } : [];
  });
  if (todo.length === 0) return kept(after, how);

  const told = editFew(after, draft => {
    for (const { page, old, changes } of todo) {
      const target = draft.pages[after.pages.indexOf(page)]!;
      const isAboutShapes = !isAboutAll && looksAlike && old !== undefined && hasOtherShapesOnly(old, page);
      informShapes(draft, old, target, changes, page, how, isAboutShapes ? new Set(changes.changed) : undefined);
    }
  });
  const informed = how.ofItself ? told : holdLocked(after, told);

  let result = informed;
  for (const { page, old, changes } of todo) {
    const at = informed.pages.findIndex(({ id }) => id === page.id);
    const now = informed.pages[at];
    if (!now || !isTouched(changes)) continue;
    // A copied page stays as it is but for what it says of itself.
    const isCopy = !old && isCopiedPage(page);
    const before = isCopy ? page : old;
    const { changed } = isCopy ? pageChanges(page, now) : changes;
    const others = differences(page, now, { ...changes, changed });
    const work = new WorkPage(informed, now, { before, changed, others, how });
    settlePage(work);
    const ids = new Set([...changes.changed, ...work.replaced, ...others]);
    const settled = work.finished();
    if (old) noteEdit(old, settled, ids);
    result = catchUp(withPage(result, at, settled), at, ids, work.replaced, how);
    const settle = (doc: Doc, changed: Set<string>) => settleLines(doc, at, changed, ids, how);
    if (old) result = followLines(result, at, { before: old, edited: page }, settle);
    if (old) noteEdit(old, result.pages[at]!, ids);
  }
  return isSameSince(before, before, result) ? before : kept(result, how);
}

/**
 * A drawing with plain records of all shapes. What is only shown until the pointer moves on isn't worth such a copy; it never
 * leaves the window.
 */
function kept(doc: Doc, { isGoingOn }: Following): Doc {
  let result = doc;
  for (const [at, page] of doc.pages.entries()) {
    const shapes = flattened(page.shapes, isGoingOn);
    if (shapes === page.shapes) continue;
    result = withPage(result, at, { ...page, shapes });
    noteSame(page, result.pages[at]!);
  }
  return result;
}

/** Whether two states of a page differ in nothing but their shapes. */
const hasOtherShapesOnly = (old: Page, page: Page): boolean =>
  [...new Set([...Object.keys(old), ...Object.keys(page)])].every(
    key => key === 'shapes' || key === 'root' || old[key as keyof Page] === page[key as keyof Page],
  );

const withPage = (doc: Doc, at: number, page: Page): Doc =>
  doc.pages[at] === page ? doc : { ...doc, pages: doc.pages.with(at, page) };

/** So often formulas and what settles take turns: two that contradict each other would never end. */
const MOST_TURNS = 4;

/**
 * Gives formulas the values of a page whose shapes have settled since, and lets settle what these change, in turns. `ids`
 * grows by all that is changed.
 */
function catchUp(doc: Doc, at: number, ids: Set<string>, settled: ReadonlySet<string>, how: Following): Doc {
  let now = doc;
  let moved = settled;
  for (let turn = 1; turn < MOST_TURNS && moved.size > 0; turn++) {
    if (readersOf(now.pages[at]!, moved).size === 0) break;
    const page = now.pages[at]!;
    const changes: PageChanges = { changed: new Set(), deleted: new Set() };
    const informed = editFew(now, draft => informShapes(draft, page, draft.pages[at]!, changes, page, how, moved));
    const others = differences(page, informed.pages[at]!, changes);
    const work = new WorkPage(informed, informed.pages[at]!, { before: page, changed: changes.changed, others, how });
    if (isTouched(changes)) settlePage(work);
    for (const id of [...changes.changed, ...work.replaced, ...others]) ids.add(id);
    now = withPage(informed, at, work.finished());
    moved = work.replaced;
  }
  return now;
}

/** Brings a page up to date after some of its lines were changed. `ids` grows by all that changes. */
function settleLines(doc: Doc, at: number, changed: Set<string>, ids: Set<string>, how: Following): Doc {
  const page = doc.pages[at]!;
  const work = new WorkPage(doc, page, { before: page, changed, others: new Set(), how });
  settlePage(work);
  for (const id of [...changed, ...work.replaced]) ids.add(id);
  return withPage(doc, at, work.finished());
}

/** The shapes that are gone, and those that formulas and hooks changed without a word. */
function differences(page: Page, now: Page, { changed, deleted }: PageChanges): Set<string> {
  const since = pageChanges(page, now);
  return new Set([...deleted, ...since.deleted, ...[...since.changed].filter(id => !changed.has(id))]);
}

const isTouched = ({ changed, deleted }: PageChanges) => changed.size > 0 || deleted.size > 0;

/** Whether the page has another size, or its lengths and areas read otherwise. */
const isResized = (before: Page | undefined, { w, h, scale, units, layout }: Page) =>
  before !== undefined &&
  (before.w !== w ||
    before.h !== h ||
    before.scale !== scale ||
    before.units !== units ||
    before.layout.areaUnits !== layout.areaUnits ||
    before.layout.dimUnits !== layout.dimUnits ||
    before.layout.areaPrecision !== layout.areaPrecision);

/**
 * Does the same for one page of a draft, or of a document that is being built in place. `base` is the page as the edit
 * left it.
 */
export function propagateEdits(
  doc: Doc,
  before: Page | undefined,
  page: Page,
  changes: PageChanges,
  { base }: { base?: Page } = {},
): void {
  // What is found on a page that is still being built must not be kept for it.
  const now = (): Page => (isDraft(page) ? plain(page) : { ...page, shapes: { ...page.shapes } });
  informShapes(doc, before, page, changes, base ?? now(), {});
  if (!isTouched(changes)) return;
  const work = new WorkPage(plain(doc), now(), { before, changed: changes.changed, others: changes.deleted });
  settlePage(work);
  for (const id of work.replaced) page.shapes[id] = work.get(id)!;
}

/** Formulas, references to deleted shapes, and what diagram types do on every edit. `since`: see `recalcPageFormulas`. */
function informShapes(
  doc: Doc,
  before: Page | undefined,
  page: Page,
  changes: PageChanges,
  base: Page,
  { isGoingOn = false }: Following,
  since?: ReadonlySet<string>,
): void {
  const { changed, deleted } = changes;
  const hasFormulas = mayHoldFormulas(doc, before, base, changed);
  if (hasFormulas) recalcPageFormulas(doc, before, page, changed, base, since);
  const hasOtherSize = isResized(before, base);
  if (!isTouched(changes) && !hasOtherSize) return;
  // Dozens of hooks would look at each of thousands of shapes.
  if (before && !hasFormulas && !hasOtherSize && isMovedAsWhole(before, base)) return;
  if (deleted.size > 0) releaseDeleted(page, base, deleted, changed);
  const edit = pageEdit(doc, page, { before, base, changed, isGoingOn });
  freeForbiddenEnds(edit);
  for (const hook of recalcHooks) hook(edit);
}

/** Asks only the changed shapes when the page had no formula before. */
function mayHoldFormulas(doc: Doc, before: Page | undefined, base: Page, changed: ReadonlySet<string>): boolean {
  if (!before || doc.fx || base.fx || indexOf(before).of('formulas').length > 0) return true;
  for (const id of changed) if (base.shapes[id]?.fx) return true;
  return false;
}
