import { hasText } from '../../core/model/rich-text.ts';
import { descendants } from '../../core/model/tree.ts';
import type { EditorStore } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, FullStyle, Page, Shape } from '../../core/types/index.ts';

/** The first of a shape and its members that shows a look of its own: a mere group shows that of what it holds. */
function firstSeen(doc: Doc, page: Page, shape: Shape, isOne: (shape: Shape) => boolean): Shape | undefined {
  const isSeen = (one: Shape) => one.kind !== 'group' || shapeGeometry(doc, one).paths.length > 0;
  if (isSeen(shape) || !shape.children?.length) return isOne(shape) ? shape : undefined;
  return descendants(page, shape.id)
    .flatMap(id => page.shapes[id] ?? [])
    .find(member => isSeen(member) && isOne(member));
}

/** The look that the pane shows of the first selected shape; none of a fill where all are lines. */
export function shownLook(store: EditorStore, part: 'fill' | 'line' | 'text'): FullStyle | undefined {
  const { doc, docPage, primary, theme } = store;
  if (!primary) return undefined;
  const isGroupText = part === 'text' && hasText(primary);
  const shape = isGroupText
    ? primary
    : firstSeen(doc, docPage, primary, ({ kind }) => part !== 'fill' || (kind !== 'line' && kind !== 'guide'));
  return shape && effectiveStyle(doc, shape, theme);
}
