import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { cellRules } from '../../core/registries/rules.ts';
import type { Shape } from '../../core/types/index.ts';
import { cellWidths, FRAME_CELLS, frameCells } from '../../generators/engineering/control-frame.ts';

/** The cell with the tolerance itself, which is changed most. */
const TOLERANCE = 1;

/** What a frame begins with: the symbol of a characteristic. */
const BEGINS = /^[⏤⏥○⌭⌒⌓∠⟂⊥∥⌖◎⌯↗⌰]/u;

/** Words of their own that belong to the cell before them, such as Ⓜ. */
const MODIFIER = /\s+(?=[\u{24b6}-\u{24cf}])/gu;

const trimmed = (cells: readonly string[]) => cells.map(cell => cell.replaceAll('\u00a0', ' ').trim()).filter(Boolean);

/** The cells of a frame after something was typed in one of them: another text for it, several, or a whole frame. */
function changedCells(cells: readonly string[], at: number, typed: string): string[] {
  const text = typed.trim();
  if (BEGINS.test(text) && /[|\s]/.test(text)) {
    return trimmed(text.includes('|') ? text.split('|') : text.replace(MODIFIER, '\u00a0').split(/[ \t\n]+/));
  }
  // Without its symbol or its tolerance a frame says nothing; a datum may go.
  if (!text && at <= TOLERANCE) return [...cells];
  return [...cells.slice(0, at), ...trimmed(text.split('|')), ...cells.slice(at + 1)];
}

const sum = (widths: readonly number[]) => widths.reduce((all, width) => all + width, 0);

/** Makes room for more cells, or takes that of fewer away; the frame's beginning stays. */
function widen(frame: Shape, factor: number): void {
  const { w, locX = 0.5, angle = 0 } = frame;
  const along = (factor - 1) * w * locX;
  const turn = (angle * Math.PI) / 180;
  frame.w = factor * w;
  frame.x += Math.cos(turn) * along;
  frame.y -= Math.sin(turn) * along;
}

function write(frame: Shape, at: number, typed: string): void {
  const old = frameCells(frame);
  const next = changedCells(old, at, typed);
  if (next.length !== old.length) widen(frame, sum(cellWidths(next)) / sum(cellWidths(old)));
  const cells = next.join('|');
  const field = frame.data?.find(({ key }) => key === FRAME_CELLS);
  if (field) field.value = cells;
  frame.sol!.fcf = cells;
}

cellRules.push(({ sol }) => (sol?.fcf ? { usual: TOLERANCE, write } : undefined));

/** A text that a frame is given as a whole, as by a macro, changes its tolerance, or all of it. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of changed) {
    const { sol, text } = base.shapes[id] ?? {};
    if (!sol?.fcf || !text || text === before?.shapes[id]?.text) continue;
    const frame = page.shapes[id]!;
    write(frame, TOLERANCE, plainTextOf({ text }));
    delete frame.text;
  }
});
