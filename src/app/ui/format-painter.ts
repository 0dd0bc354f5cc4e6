import { applyChange } from '../core/cells/cell.ts';
import { isEqual } from '../core/equal.ts';
import { descendants } from '../core/model/tree.ts';
import { forgetRunStyles, setCharStyle } from '../core/pages/style.ts';
import { store } from '../core/store/store.ts';
import type { CharStyle, QuickStyle, Shape, Style } from '../core/types/index.ts';
import { deepCopy, plain } from '../core/update.ts';
import { keepChoice } from '../lib/local-choices.ts';

/** The format that a click paints. */
export type Painter = {
  /** The source's own style; missing when only text is painted. */
  style?: Style;
  quick?: QuickStyle;
  char?: CharStyle;
  /** Stays on after use. */
  sticky?: boolean;
};

const KEY = 'orvandel.formatPainter';

/** Tells this window's messages from those of others. */
const WINDOW = Math.random().toString(36).slice(2);

export const painter = (): Painter | null => store.formatPainter as Painter | null;

/** Turns the painter on or off, in the user's other windows too unless `share` is false. */
export function setPainter(next: Painter | null | undefined, share = true): void {
  store.formatPainter = next ?? null;
  if (share) keepChoice(KEY, { fp: next ?? null, at: Date.now(), from: WINDOW });
  store.emit();
}

/** Takes over the painter that was turned on or off in another window. */
export function hearPainter({ key, newValue }: Pick<StorageEvent, 'key' | 'newValue'>): void {
  if (key !== KEY || !newValue) return;
  try {
    const message = JSON.parse(newValue);
    if (message.from !== WINDOW) setPainter(message.fp, false);
  } catch {
    // Not one of our messages.
  }
}

globalThis.addEventListener?.('storage', hearPainter);

/** Paints a shape with the picked-up format and selects it. */
export function applyFormatPainter(id: string): void {
  const format = painter();
  if (!format) return;
  const targets = [id, ...descendants(store.docPage, id)];
  store.exec('Format Painter', (_, page) => {
    const shape = page.shapes[id];
    if (!shape) return;
    if (format.style) {
      paint(shape, format);
      if (format.char) forgetRunStyles(page, [id], format.char);
    } else setCharStyle(page, targets, format.char ?? {});
  });
  store.select([id]);
  if (!format.sticky) setPainter(null);
}

function paint(shape: Shape, { style, quick }: Painter): void {
  const own = plain(shape).style;
  const next = deepCopy(style!);
  if (shape.kind === 'line') delete next.fill;
  else if (next.line) {
    delete next.line.beginArrow;
    delete next.line.endArrow;
  }
  if (own?.block || next.block) next.block = { ...own?.block, ...next.block };
  applyChange(shape, { ...(!isEqual(own ?? {}, next) && { style: next }), ...(quick && { quick }) });
}
