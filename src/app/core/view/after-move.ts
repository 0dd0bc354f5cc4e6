import { autoSizeBox, setPageBox } from '../pages/auto-size.ts';
import { containersUnder, groupsUnder, setContainer } from '../pages/containers.ts';
import { addToGroup } from '../pages/group.ts';
import { type ExecOptions, type Recipe, store } from '../store/store.ts';

/** Puts shapes that were moved or dropped into the group or container that they lie on now, and out of others. */
export function updateMembership(ids: readonly string[]): void {
  const groups = groupsUnder(store.docPage, ids);
  if (groups.size > 0) {
    store.exec('Add to Group', (_doc, page) => {
      for (const [group, members] of groups) addToGroup(page, group, members);
    });
  }
  const grouped = new Set([...groups.values()].flat());
  const containers = containersUnder(
    store.docPage,
    ids.filter(id => !grouped.has(id)),
  );
  if (containers.size === 0) return;
  store.exec('Container Membership', (_doc, page) => {
    for (const [id, container] of containers) setContainer(page, id, container);
  });
}

/** Makes the current page cover its shapes, when it sizes itself. What is in sight stays where it is. */
export function autoSizePage(): void {
  const box = autoSizeBox(store.docPage);
  if (!box) return;
  let by = { x: 0, y: 0 };
  store.exec('Auto Size', (_doc, page) => {
    by = setPageBox(page, box);
  });
  store.moveView(by);
}

/** An edit that may put shapes beside the page: in the same step the page covers them, when it sizes itself. */
export function execFitted(label: string, recipe: Recipe, options?: ExecOptions): void {
  store.asOneStep(() => {
    if (store.exec(label, recipe, options)) autoSizePage();
  });
}
