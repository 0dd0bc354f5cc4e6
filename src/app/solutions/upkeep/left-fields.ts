import { idsOfKind } from '../../core/model/found-on-page.ts';
import { docLoadHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { shownText } from '../../core/text/pieces.ts';
import type { Page, Shape, TextRun } from '../../core/types/index.ts';
import { plain, update } from '../../core/update.ts';
import { fieldContext } from '../../render/field-context.ts';

const readsOthers = ({ f }: TextRun) => f?.type === 'formula' && f.arg?.includes('!') === true;

const hasRun = ({ text }: Shape, is: (run: TextRun) => boolean): boolean =>
  text?.paras.some(({ runs }) => runs.some(is)) === true;

const readers = idsOfKind(shape => hasRun(shape, readsOthers));

/** Fields that say something of their own shape: its data, its name, its size. */
const OF_SHAPE: ReadonlySet<string> = new Set([
  'prop',
  'user',
  'formula',
  'shapeName',
  'shapeId',
  'master',
  'width',
  'height',
  'angle',
]);

const readsOwn = ({ f }: TextRun) => f !== undefined && OF_SHAPE.has(f.type);

/** Whether a shape says the same of itself but for its size: who makes it smaller has typed nothing. */
const saysSame = (was: Shape | undefined, now: Shape): boolean =>
  was !== undefined && (['text', 'data', 'user', 'name', 'master'] as const).every(key => was[key] === now[key]);

/** Stands behind what was read from a shape that isn't there any more. */
const LEFT = ' (?)';

/** Whether a field reads a shape, by its number, that isn't on its page. */
const hasLostSource = (page: Page, { f }: TextRun): boolean =>
  [...(f?.arg ?? '').matchAll(/\bSheet\.(\d+)!/gi)].some(([, number]) => !page.shapes[`s${number}`]);

/** Writes into the text of a shape of a draft page what its parts say now. */
function note(page: Page, { id, text }: Shape, said: (run: TextRun) => string): void {
  for (const [p, { runs }] of (text?.paras ?? []).entries()) {
    for (const [r, run] of runs.entries()) {
      const now = said(run);
      if (now !== run.t) page.shapes[id]!.text!.paras[p]!.runs[r]!.t = now;
    }
  }
}

/**
 * Texts note what their fields show, for all who read them without drawing them. Those that read other shapes go on saying it
 * when these are deleted, or when they are copied to where these are not. Then it is marked, for it may be true no longer.
 */
recalcHooks.add(({ doc, before, base, page, changed, isGoingOn, now }) => {
  if (isGoingOn) return;
  const own = [...changed].filter(id => base.shapes[id] && hasRun(base.shapes[id], readsOwn));
  const reading = readers(base);
  const ids = new Set([...own, ...reading]);
  if (ids.size === 0) return;
  const on = reading.length > 0 ? plain(page) : now();
  const context = fieldContext(plain(doc), on, '');
  for (const id of ids) {
    const shape = on.shapes[id];
    if (!shape || (saysSame(before?.shapes[id], shape) && !hasRun(shape, readsOthers))) continue;
    note(page, shape, run => {
      const text = readsOwn(run) ? shownText(run, context(shape)) : run.t;
      return readsOthers(run) && text && hasLostSource(on, run) && !text.endsWith(LEFT) ? text + LEFT : text;
    });
  }
}, 'last');

const dataReaders = ({ shapes }: Page) =>
  Object.values(shapes).filter(shape => hasRun(shape, ({ f }) => f?.type === 'prop'));

/** Drawings of older versions note the data of one shape in all that got the field together with it. */
docLoadHooks.add(doc => {
  const renewed = update(doc, draft => {
    for (const [at, page] of doc.pages.entries()) {
      const shapes = dataReaders(page);
      const context = shapes.length > 0 ? fieldContext(doc, page, '') : undefined;
      for (const shape of shapes) {
        note(draft.pages[at]!, shape, run => (run.f?.type === 'prop' ? shownText(run, context!(shape)) : run.t));
      }
    }
  });
  return renewed === doc ? undefined : renewed;
});
