import { pointDistance } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { avoidRules } from '../../core/registries/rules.ts';
import { masterOf } from '../../core/style/master.ts';
import type { Shape } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';

const isTransition = ({ kind, master }: Shape) => kind === 'line' && master === 'uml.st.transition';
const transitions = shapesOfKind(isTransition);
const transitionsOf = idsOfKind(isTransition);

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

/** Inches between ends that seem to be one. */
const MET = 0.05;

/**
 * Where the arrow of a transition ends no other begins: that would seem to point both ways. The two between the same states
 * run beside each other.
 */
avoidRules.push((page, line, shape, at) => {
  const { begin, end } = line.conn ?? {};
  if (!isTransition(line) || !begin || !end || begin.shape === end.shape) return false;
  const [there, back] = begin.shape === shape ? (['end', 'begin'] as const) : (['begin', 'end'] as const);
  const far = line.conn![there]!.shape;
  return transitionsOf(page).some(id => {
    const other = page.shapes[id];
    if (id === line.id || other?.conn?.[there]?.shape !== shape || other.conn[back]?.shape === far) return false;
    return other[there] !== undefined && pointDistance(other[there], at) < MET;
  });
});
