/*
 * Opens the dialog for named styles and applies one to the selected shapes and what they contain.
 * A shape holds a reference for each part, text, line or fill, and gives up its own formatting of
 * that part so that the style shows through.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { without } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { Shape, Style, StyleRefs } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';

/** What of a shape's own formatting a named style of each kind takes the place of. */
const REPLACED: Readonly<Record<keyof StyleRefs, readonly (keyof Style)[]>> = {
  text: ['char', 'para', 'block'],
  line: ['line'],
  fill: ['fill'],
};

/**
 * Builds the change without touching the shape. An empty id removes the reference, but the shape's
 * own formatting of the part goes all the same; `quick` is reset for line and fill, not for text.
 */
function styled({ styleRefs, style }: Shape, part: keyof StyleRefs, id: string): Partial<Shape> {
  return {
    styleRefs: id ? { ...styleRefs, [part]: id } : without(styleRefs, [part]),
    style: without(style, REPLACED[part]),
    ...(part !== 'text' && { quick: undefined }),
  };
}

def('defineStyles', {
  label: 'Define Styles...',
  icon: 'palette',
  tip: 'Named text, line and fill styles kept in the drawing: change a style and every shape that uses it changes.',
  run: () => store.openDialog('defineStyles'),
});

def('applyStyle', {
  label: 'Apply Style',
  icon: 'palette',
  needs: 'choice',
  enabled: util.hasSel,
  run: ({ part, id }: { part?: keyof StyleRefs; id?: string } = {}) => {
    if (!part || !Object.hasOwn(REPLACED, part) || typeof id !== 'string') return;
    // An empty id passes, as it takes a style off; any other has to be one of the document's
    // styles.
    if (id && !store.doc.styles?.some(style => style.id === id)) return;
    const { shapes } = store.docPage;
    const ids = util.withKids(store.docPage);
    store.exec('Apply Style', (_, page) => {
      for (const target of ids) applyChange(page.shapes[target]!, styled(shapes[target]!, part, id));
    });
  },
});
