import { applyChange } from '../../core/cells/cell.ts';
import { withFields } from '../../core/fields.ts';
import type { LineEnds } from '../../core/model/end-texts.ts';
import { store } from '../../core/store/store.ts';
import type { LineStyle, Shape } from '../../core/types/index.ts';
import { def } from '../../ui/commands.ts';

/** The line with its arrows at the other ends. */
const withArrowsSwapped = (line: LineStyle): LineStyle =>
  withFields(line, {
    beginArrow: line.endArrow,
    endArrow: line.beginArrow,
    beginArrowSize: line.endArrowSize,
    endArrowSize: line.beginArrowSize,
  });

/** What stands at an end belongs to the shape there, and stays with it. */
const withTextsSwapped = ({ b, e, bRole, eRole }: LineEnds): LineEnds =>
  withFields({}, { b: e, e: b, bRole: eRole, eRole: bRole });

function reversed({ begin, end, route, arc, conn, gg, style, sol }: Shape): Partial<Shape> {
  const { begin: from, end: to, manual, textPos, ...kept } = conn ?? { route: 'straight' };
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
    ...(style?.line && { style: { ...style, line: withArrowsSwapped(style.line) } }),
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
