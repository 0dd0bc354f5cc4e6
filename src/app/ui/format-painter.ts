import { applyChange } from '../core/cells/cell.ts';
import { descendants } from '../core/model/tree.ts';
import { forgetRunStyles, setCharStyle } from '../core/pages/style.ts';
import { store } from '../core/store/store.ts';
import { geomOf, masterOf } from '../core/style/master.ts';
import { quickOverMaster } from '../core/style/over-master.ts';
import type { CharStyle, QuickStyle, Shape, Style } from '../core/types/index.ts';
import { deepCopy, plain } from '../core/update.ts';
import { keepChoice } from '../lib/local-choices.ts';

/** The format that a click paints. */
export type Painter = {
  /** The look of the source as far as it isn't its quick style; missing when only text is painted. */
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

/** Paints a shape, or what is in a group that draws nothing itself, with the picked-up format and selects it. */
export function applyFormatPainter(id: string): void {
  const format = painter();
  if (!format) return;
  const { doc, docPage } = store;
  const pressed = docPage.shapes[id];
  const within = [id, ...descendants(docPage, id)];
  const targets = pressed && geomOf(doc, pressed).t !== 'none' ? [id] : within;
  store.exec('Format Painter', (_, page) => {
    if (!page.shapes[id]) return;
    if (format.style) {
      for (const target of targets) paint(page.shapes[target]!, format);
      if (format.char) forgetRunStyles(page, targets, format.char);
    } else setCharStyle(page, within, format.char ?? {});
  });
  store.select([id]);
  if (!format.sticky) setPainter(null);
}

function paint(shape: Shape, { style, quick }: Painter): void {
  const record = plain(shape);
  const { doc, theme } = store;
  const next = deepCopy(style!);
  if (shape.kind === 'line') delete next.fill;
  else if (next.line) {
    delete next.line.beginArrow;
    delete next.line.endArrow;
  }
  const block = { ...record.style?.block, ...next.block };
  // What the shape's master says would show in place of a look that comes from the theme.
  const over = quickOverMaster(doc, theme, record, quick);
  if (!next.fill && over.fill) {
    next.fill = over.fill;
    if (over.char) next.char = { ...over.char, ...next.char };
  }
  if (over.line) next.line = { ...over.line, ...next.line };
  if (Object.keys(block).length > 0) next.block = block;
  applyChange(shape, {
    style: Object.keys(next).length > 0 ? next : undefined,
    quick: quick ?? (masterOf(doc, record)?.quick ? { c: 0, s: 3 } : undefined),
  });
}
