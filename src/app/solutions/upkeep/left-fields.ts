import { idsOfKind } from '../../core/model/found-on-page.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { shownText } from '../../core/text/pieces.ts';
import type { Page, Shape, TextRun } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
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

/** Stands behind what was read from a shape that isn't there any more. */
const LEFT = ' (?)';

/** Whether a field reads a shape, by its number, that isn't on its page. */
const hasLostSource = (page: Page, { f }: TextRun): boolean =>
  [...(f?.arg ?? '').matchAll(/\bSheet\.(\d+)!/gi)].some(([, number]) => !page.shapes[`s${number}`]);

/**
 * Texts note what their fields show, for all who read them without drawing them. Those that read other shapes go on saying it
 * when these are deleted, or when they are copied to where these are not. Then it is marked, for it may be true no longer.
 */
recalcHooks.add(({ doc, base, page, changed, isGoingOn, now }) => {
  if (isGoingOn) return;
  const own = [...changed].filter(id => base.shapes[id] && hasRun(base.shapes[id], readsOwn));
  const reading = readers(base);
  const ids = new Set([...own, ...reading]);
  if (ids.size === 0) return;
  const on = reading.length > 0 ? plain(page) : now();
  const context = fieldContext(plain(doc), on, '');
  for (const id of ids) {
    const shape = on.shapes[id];
    for (const [p, { runs }] of (shape?.text?.paras ?? []).entries()) {
      for (const [r, run] of runs.entries()) {
        let text = readsOwn(run) ? shownText(run, context(shape!)) : run.t;
        if (readsOthers(run) && text && hasLostSource(on, run) && !text.endsWith(LEFT)) text += LEFT;
        if (text !== run.t) page.shapes[id]!.text!.paras[p]!.runs[r]!.t = text;
      }
    }
  }
}, 'last');
