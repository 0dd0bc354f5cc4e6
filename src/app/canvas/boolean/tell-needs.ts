import { store } from '../../core/store/store.ts';

/** Says why an operation has nothing to work with: it leaves the shapes in a group as they are. */
export function tellNeeds(label: string, shapes: 'a shape' | 'two shapes'): void {
  const isInGroup = store.selShapes.some(({ parent }) => parent !== undefined);
  store.showToast(
    isInGroup
      ? `${label} leaves shapes in a group as they are. Ungroup them first.`
      : `${label} needs ${shapes} with a fill or an outline.`,
  );
}
