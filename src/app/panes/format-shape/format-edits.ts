import { isEqual } from '../../core/equal.ts';
import { withFields } from '../../core/fields.ts';
import { formattedMembers, writeStyle } from '../../core/pages/style.ts';
import { style } from '../../core/records/look.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { BlockStyle, Doc, Effects, FillStyle, LineStyle, Shape, Style } from '../../core/types/index.ts';
import { def, noteStep } from '../../ui/commands.ts';

/** How a value is being set. */
export interface Pace {
  /** It is still being dragged: the drawing shows it, and no step is made yet. */
  goesOn?: boolean;
  /** Steps with the same key are undone as one. */
  merge?: string;
}

/** The values to write over the look that a shape has; nothing leaves the shape as it is. */
type Change<T> = T | ((look: T) => T | undefined);

/** A look without what data graphics put over it, which must not become the shape's own. */
const ownLook = (doc: Doc, shape: Shape) =>
  effectiveStyle(doc, shape.dg ? withFields(shape, { dg: undefined }) : shape, store.theme);

/** The selected shapes and everything formatted with them, as they are without what is only being shown. */
function targets(): Shape[] {
  const page = store.committedPage;
  const ids = new Set(store.sel.flatMap(id => [id, ...formattedMembers(page, id)]));
  return [...ids].flatMap(id => page.shapes[id] ?? []);
}

type LookPart = 'fill' | 'line' | 'effects' | 'block';

/** Changes a part of the look of each selected shape, over what the shape itself has there. */
function format<Part extends LookPart>(
  label: string,
  part: Part,
  change: Change<NonNullable<Style[Part]>>,
  { goesOn, merge }: Pace = {},
): void {
  const doc = store.committedDoc;
  const changes = targets().flatMap((shape): [id: string, values: Style[Part]][] => {
    if (part === 'fill' && shape.kind === 'line') return [];
    const look = ownLook(doc, shape)[part] as NonNullable<Style[Part]>;
    const values = typeof change === 'function' ? change(look) : change;
    if (!values) return [];
    // A shape has its fill whole or not at all.
    if (part !== 'fill') return [[shape.id, values]];
    const fill = withFields<object>(look, values) as Style[Part];
    return isEqual(fill, look) ? [] : [[shape.id, fill]];
  });
  const recipe = (_: Doc, page: { shapes: Record<string, Shape> }) => {
    for (const [id, values] of changes) writeStyle(page.shapes[id]!, part, values, { replace: part === 'fill' });
  };
  if (goesOn) store.preview(recipe);
  else {
    // What a macro does again to the shapes that are selected then.
    if (changes[0]) noteStep('formatShapes', { [part]: changes[0][1] });
    store.exec(label, recipe, { merge });
  }
}

def('formatShapes', {
  label: 'Format Shapes',
  icon: 'palette',
  needs: 'argument',
  run: (look?: unknown) => {
    const values = style(look, []) ?? {};
    const ids = targets().map(({ id, kind }) => [id, kind] as const);
    store.exec('Format Shapes', (_, page) => {
      for (const part of ['fill', 'line', 'effects', 'block'] as const satisfies LookPart[]) {
        if (!values[part]) continue;
        for (const [id, kind] of ids) {
          if (part === 'fill' && kind === 'line') continue;
          writeStyle(page.shapes[id]!, part, values[part], { replace: part === 'fill' });
        }
      }
    });
  },
});

export const changeFill = (change: Change<FillStyle>, pace?: Pace): void => format('Fill', 'fill', change, pace);
export const changeLine = (change: Change<LineStyle>, pace?: Pace): void => format('Line', 'line', change, pace);
export const changeEffects = (change: Change<Effects>, pace?: Pace): void => format('Effects', 'effects', change, pace);
export const changeBlock = (change: Change<BlockStyle>, pace?: Pace): void =>
  format('Text Block', 'block', change, pace);

/** Gives the fill of each selected shape another kind, and nothing of the old one but what the new one takes over. */
export const replaceFill = (change: (look: FillStyle) => FillStyle): void =>
  changeFill(look => ({ ...NOTHING, ...change(look) }));

const NOTHING: FillStyle = {
  type: undefined,
  color: undefined,
  color2: undefined,
  transparency: undefined,
  pattern: undefined,
  gradient: undefined,
};
