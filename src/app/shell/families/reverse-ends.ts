/*
 * Turns the selected lines around by swapping their two ends and mirroring whatever is measured
 * along them. The command keeps the lines that have both ends, then applies to each, in one store
 * step, a patch worked out from its current fields.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { withFields } from '../../core/fields.ts';
import type { LineEnds } from '../../core/model/end-texts.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { def } from '../../ui/commands.ts';

/** What stands at an end belongs to the shape there, and stays with it. */
const withTextsSwapped = ({ b, e, bRole, eRole }: LineEnds): LineEnds =>
  withFields({}, { b: e, e: b, bRole: eRole, eRole: bRole });

/** Its arrows stay at its begin and end, wherever they come from, and so turn with the line. */
function reversed({ begin, end, route, arc, conn, gg, sol }: Shape): Partial<Shape> {
  // The four fields that depend on direction are taken out of kept, so an old one can't outlive
  // the swap: a line glued only at its begin must come out glued only at its end.
  const { begin: from, end: to, manual, textPos, ...kept } = conn ?? { route: 'straight' };
  // An arc of 0.2 becomes -0.2, which keeps the bulge on the same side of the page, and a textPos
  // of 0.25 becomes 0.75. A textPos of 0 still counts, hence the test against undefined.
  return {
    begin: end,
    end: begin,
    ...(route && { route: [...route].reverse() }),
    ...(arc && { arc: -arc }),
    ...(conn && {
      conn: {
        ...kept,
        ...(to && { begin: to }),
        ...(from && { end: from }),
        ...(manual && { manual: [...manual].reverse() }),
        ...(textPos !== undefined && { textPos: 1 - textPos }),
      },
    }),
    ...(gg && { gg: { ...(gg.end && { begin: gg.end }), ...(gg.begin && { end: gg.begin }) } }),
    ...(sol?.ends && { sol: { ...sol, ends: withTextsSwapped(sol.ends) } }),
  };
}

def('reverseEnds', {
  label: 'Reverse Ends',
  icon: 'reverse',
  tip: 'Swap the begin and end of the selected lines and connectors.',
  enabled: () => store.selShapes.some(shape => shape.kind === 'line'),
  run: () => {
    const lines = store.selShapes.filter(({ kind, begin, end }) => kind === 'line' && begin && end);
    store.exec('Reverse Ends', (_, page) => {
      for (const line of lines) applyChange(page.shapes[line.id]!, reversed(line));
    });
  },
});
