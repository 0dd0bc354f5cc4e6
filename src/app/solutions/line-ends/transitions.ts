import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { masterOf } from '../../core/style/master.ts';
import type { Shape } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';

const transitions = shapesOfKind(({ kind, master }) => kind === 'line' && master === 'uml.st.transition');

const joins = (line: Shape | undefined) => Boolean(line?.conn?.begin && line.conn.end);

/** A transition says what it may be labelled with until it joins two states: there that would stand across the drawing. */
recalcHooks.add(({ doc, before, page, changed, base }) => {
  if (!before) return;
  for (const line of transitions(before, base, changed)) {
    const { id, text } = line;
    if (!changed.has(id) || !text || !joins(line) || joins(before.shapes[id])) continue;
    if (plainTextOf(line) === masterOf(doc, line)?.text) delete page.shapes[id]!.text;
  }
});
