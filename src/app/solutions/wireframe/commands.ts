/*
 * Adds two commands that edit wireframe controls, one for their state and one for their entries,
 * and offers them from the shape menu and on double-click. Both keep their result in the shape's
 * `sol`. The items command works in two passes: run without an argument it opens the dialog, and
 * the dialog's OK runs it again with the typed lines.
 */
import { dblClickHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem, Shape } from '../../core/types/index.ts';
import { choices } from '../../shell/ribbon/controls.ts';
import { def } from '../../ui/commands.ts';
import { editSelected, someSelected } from '../edit-selected.ts';
import { resizeDown } from '../resize-down.ts';
import {
  type ControlState,
  controlKind,
  hasItems,
  heightFor,
  isControl,
  STATE_LABELS,
  shownStates,
  usualSelected,
} from './controls.ts';

const isState = (value: unknown): value is ControlState =>
  typeof value === 'string' && Object.hasOwn(STATE_LABELS, value);

def('wfState', {
  label: 'Control State',
  icon: 'checkCheck',
  needs: 'choice',
  enabled: () => someSelected(isControl),
  run: (state?: unknown) => {
    // Refuses anything that isn't a key of STATE_LABELS, so a call without a choice changes
    // nothing.
    if (!isState(state)) return;
    editSelected('Control State', isControl, shape => {
      shape.sol = { ...shape.sol, wfState: state };
    });
  },
});

function setItems({ id }: Shape, kind: string, given: unknown, selected: unknown): void {
  // Only the end is trimmed, since leading spaces give the level in a tree; blank lines drop out.
  const items = (Array.isArray(given) ? given : []).map(item => String(item).trimEnd()).filter(Boolean);
  // A missing value gives -1 (none), -5 is raised to -1, and text that isn't a number gives 0.
  const chosen = Math.max(-1, Math.round(Number(selected ?? -1)) || 0);
  store.exec('Edit Items', (_, page) => {
    const shape = page.shapes[id]!;
    // The old entries and mark come out first, so an empty list or the usual mark leaves no key
    // behind and the defaults apply again.
    const { items: _items, selected: _selected, ...others } = shape.sol ?? {};
    shape.sol = {
      ...others,
      ...(items.length > 0 && { items }),
      ...(chosen !== usualSelected(kind) && { selected: chosen }),
    };
    const height = heightFor(kind, items);
    if (height !== undefined) resizeDown(shape, height);
  });
}

def('wfItems', {
  label: 'Edit Items...',
  icon: 'list',
  tip: 'Type the items of a menu, list box, tree, tab control, breadcrumb or accordion, one a line.',
  enabled: () => hasItems(store.primary),
  run: (how?: { items?: unknown; selected?: unknown }) => {
    const { primary } = store;
    if (how === undefined) store.openDialog('wfItems');
    else if (hasItems(primary)) setItems(primary, controlKind(primary)!, how.items, how.selected);
  },
});

dblClickHooks.add(shape => {
  if (!hasItems(shape)) return undefined;
  store.select([shape.id]);
  store.openDialog('wfItems');
  return true;
});

const stateItems = (shape: Shape) =>
  choices(
    'wfState',
    shownStates(shape).map(state => [STATE_LABELS[state as ControlState], state]),
    state => (shape.sol?.wfState ?? 'normal') === state,
  );

shapeMenuHooks.add(shape => {
  if (!isControl(shape)) return undefined;
  const items: MenuItem[] = [{ label: 'State', icon: 'checkCheck', sub: () => stateItems(shape) }];
  if (hasItems(shape)) items.push({ cmd: 'wfItems' });
  return items;
});
