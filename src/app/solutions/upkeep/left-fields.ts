import { idsOfKind } from '../../core/model/found-on-page.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { shownText } from '../../core/text/pieces.ts';
import type { Page, TextRun } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { fieldContext } from '../../render/field-context.ts';

const readsOthers = ({ f }: TextRun) => f?.type === 'formula' && f.arg?.includes('!') === true;

const readers = idsOfKind(({ text }) => text?.paras.some(({ runs }) => runs.some(readsOthers)) === true);

/** Stands behind what was read from a shape that isn't there any more. */
const LEFT = ' (?)';

/** Whether a field reads a shape, by its number, that isn't on its page. */
const hasLostSource = (page: Page, { f }: TextRun): boolean =>
  [...(f?.arg ?? '').matchAll(/\bSheet\.(\d+)!/gi)].some(([, number]) => !page.shapes[`s${number}`]);

/**
 * Texts that read other shapes note what they show: that is what they go on saying when these are deleted, or when they are
 * copied to where these are not. Then it is marked, for it may be true no longer.
 */
recalcHooks.add(({ doc, base, page, isGoingOn }) => {
  const ids = isGoingOn ? [] : readers(base);
  if (ids.length === 0) return;
  const now = plain(page);
  const context = fieldContext(plain(doc), now, '');
  for (const id of ids) {
    const shape = now.shapes[id];
    for (const [p, { runs }] of (shape?.text?.paras ?? []).entries()) {
      for (const [r, run] of runs.entries()) {
        let text = readsOthers(run) ? shownText(run, context(shape!)) : run.t;
        if (readsOthers(run) && text && hasLostSource(now, run) && !text.endsWith(LEFT)) text += LEFT;
        if (text !== run.t) page.shapes[id]!.text!.paras[p]!.runs[r]!.t = text;
      }
    }
  }
});
