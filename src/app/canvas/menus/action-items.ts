/*
 * Turns a shape's actions into menu entries, with flyout rows gathered under the action whose name
 * is their tag.
 */
import type { MenuItem, Shape, ShapeAction } from '../../core/types/index.ts';
import { SEP } from './separator.ts';

/** Menu entries for the actions that a shape brings with it. */
export function actionItems({ id, actions = [] }: Shape): MenuItem[] {
  const entry = (action: ShapeAction, label: string): MenuItem => ({
    label,
    cmd: 'runShapeAction',
    arg: { shape: id, name: action.name },
    checked: action.checked,
    disabled: Boolean(action.disabled),
  });
  const items: MenuItem[] = [];
  for (const action of actions) {
    if (!action.menu || action.flyout) continue;
    if (action.sep) items.push(SEP);
    const label = action.menu.replace(/^_/, '');
    // Without the check for undefined, an action with no name would take in the flyout rows that
    // have no tag.
    const below = actions.filter(({ flyout, tag }) => flyout && action.name !== undefined && tag === action.name);
    // A parent only opens its submenu; its own command isn't offered.
    if (below.length > 0) items.push({ label, sub: below.map(row => entry(row, row.menu)) });
    else items.push(entry(action, label.replace(/&(?=\w)/, '')));
  }
  return items;
}
