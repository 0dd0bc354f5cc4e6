import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { ENDS, type End, markAt, markOf, marksFor, ONE, setMark, ZERO_OR_ONE } from './marks.ts';
import { relationshipsOn } from './references.ts';
import { rowAt } from './table-rows.ts';

const relationships = shapesOfKind(({ master = '', kind }) => kind === 'line' && master.startsWith('db.'));

interface Asked extends Record<End, number> {
  /** The table that is referred to is at the begin. */
  isFromKey: boolean;
}

/** The marks that the columns of a relationship ask for at its ends; nothing where no column says it. */
function askedMarks(page: Page, id: string): Asked | undefined {
  const references = relationshipsOn(page).get(id) ?? [];
  const [first] = references;
  const glue = page.shapes[id]?.conn?.begin;
  if (!first || !glue) return undefined;
  const { from, to, key } = first;
  const marks = marksFor(
    from.sol.table,
    references.map(({ column }) => column),
  );
  const { cols } = to.sol.table;
  // Of a table with itself one row tells.
  const row = rowAt(glue.point, cols.length);
  const isFromKey = glue.shape === to.id && (from !== to || row === undefined || cols[row] === key);
  const [begin, end] = isFromKey ? [marks.key, marks.column] : [marks.column, marks.key];
  return { begin: begin!, end: end!, isFromKey };
}

/** The end at which a relationship doesn't say what its columns do: that there may be no row. No master is for that. */
function optionalEnd(now: Page, id: string): End | undefined {
  const asked = askedMarks(now, id);
  const end = asked?.isFromKey ? 'begin' : 'end';
  return asked?.[end] === ZERO_OR_ONE && markAt(now.shapes[id]!, end) === ONE ? end : undefined;
}

/** The marks of a relationship follow its columns where they said the same: other ones somebody has chosen. */
recalcHooks.add(edit => {
  const { before, page, changed, base } = edit;
  if (!before) return;
  const isOther = (id = '') => before.shapes[id]?.sol?.table !== base.shapes[id]?.sol?.table;
  const concerned = relationships(before, base, changed).filter(
    ({ id, conn }) => changed.has(id) || isOther(conn?.begin?.shape) || isOther(conn?.end?.shape),
  );
  if (concerned.length === 0) return;
  const now = edit.now();
  for (const { id } of concerned) {
    const [old, line] = [before.shapes[id], now.shapes[id]!];
    if (isOnLockedLayer(now, line)) continue;
    const was = old && askedMarks(before, id);
    if (!was) {
      // Copies come with their tables, and keep their marks.
      const isCopy = !old && !ENDS.some(end => before.shapes[line.conn?.[end]?.shape ?? '']);
      const end = isCopy ? undefined : optionalEnd(now, id);
      if (!end) continue;
      setMark(page.shapes[id]!, end, ZERO_OR_ONE);
      changed.add(id);
      continue;
    }
    const isSame = line.master === old.master;
    const is = isSame ? askedMarks(now, id) : undefined;
    // One that was turned round has its marks with it.
    if (isSame && is?.isFromKey !== was.isFromKey) continue;
    for (const end of ENDS) {
      const mark = markAt(old, end);
      if (mark !== was[end] || mark !== markAt(line, end)) continue;
      // With another master somebody has chosen its marks.
      const wanted = isSame ? is?.[end] : markOf(line.master, end);
      if (wanted === undefined || wanted === mark) continue;
      setMark(page.shapes[id]!, end, wanted);
      changed.add(id);
    }
  }
});
