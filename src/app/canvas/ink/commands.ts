/*
 * Registers the commands for drawing, erasing, selecting and converting ink. Choosing a pen, a
 * colour or a thickness ends in `take`, which stores the pen and switches to the ink tool at once.
 * Selecting and deleting work on what `topInk` gives for the page at that moment.
 */
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { isInk } from '../../core/model/ink.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { InkPen } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';
import { inkToShape } from './ink-to-shape.ts';
import { INK_PENS } from './pens.ts';
import { topInk } from './stroke.ts';

function take({ id, color, width, opacity, highlighter }: InkPen): void {
  // Copied field by field, so that nothing else a caller's object carries gets into the store.
  store.inkPen = { id, color, width, opacity, ...(highlighter && { highlighter }) };
  store.setTool('ink');
}

/**
 * A pen's id is a string without these fields and so fails here, which sends `inkPen` to look it
 * up among the presets. A width of 0 or NaN fails too.
 */
const isPen = (arg: unknown): arg is InkPen => {
  const { color, width, opacity } = (arg ?? {}) as Partial<InkPen>;
  return typeof color === 'string' && Number(width) > 0 && Number.isFinite(opacity);
};

def('inkPen', {
  label: 'Pen',
  icon: 'pen',
  checked: () => store.tool === 'ink',
  run: (pen?: string | InkPen) => take(isPen(pen) ? pen : (INK_PENS.find(({ id }) => id === pen) ?? INK_PENS[0]!)),
});

def('inkColor', {
  label: 'Pen Color',
  icon: 'palette',
  needs: 'choice',
  run: (color?: string) => {
    // The spread keeps the other traits, `highlighter` among them: a recoloured highlighter
    // remains one.
    if (color) take({ ...store.inkPen, id: 'custom', color: String(color) });
  },
});

def('inkThickness', {
  label: 'Thickness',
  icon: 'lineStyle',
  needs: 'choice',
  run: (points?: number) => {
    const width = Number(points);
    // A missing argument becomes NaN, which fails `> 0`; Infinity passes that and needs the second
    // test.
    if (width > 0 && Number.isFinite(width)) take({ ...store.inkPen, id: 'custom', width });
  },
});

for (const [tool, label, icon] of [
  ['ink', 'Draw with Ink', 'pen'],
  ['eraser', 'Eraser', 'eraser'],
] as const) {
  def(`tool.${tool}`, {
    label,
    icon,
    checked: () => store.tool === tool,
    // Running the command of the tool in hand puts it away again.
    run: () => store.setTool(store.tool === tool ? 'pointer' : tool),
  });
}

const inkOn = idsOfKind(isInk);

/** While a drag goes on no ink is added. */
const hasInk = (): boolean => inkOn(store.committedPage).length > 0;

def('selectInk', {
  label: 'Select All Ink',
  icon: 'select',
  run: () => {
    store.setTool('pointer');
    store.select(topInk(store.docPage).map(({ id }) => id));
  },
});

def('deleteAllInk', {
  label: 'Erase All Ink on Page',
  icon: 'trash',
  enabled: hasInk,
  run: () => {
    const ids = topInk(store.docPage).map(({ id }) => id);
    store.exec('Erase All Ink', (_doc, page) => deleteShapes(page, ids, { connectors: false }));
  },
});

def('inkToShape', { label: 'Ink to Shape', icon: 'shapes', enabled: hasInk, run: inkToShape });
