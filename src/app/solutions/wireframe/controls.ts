import { runGenerator } from '../../core/presets/generator.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Shape } from '../../core/types/index.ts';
import { WF_STATES } from '../../generators/software/wireframe/control.ts';
import { LIST_ROW, TREE_ROW, USUAL_ENTRIES, USUAL_SELECTED } from '../../generators/software/wireframe/lists.ts';

/** The states of wireframe controls with their names. */
export const STATE_LABELS = {
  normal: 'Normal',
  checked: 'Checked',
  unchecked: 'Unchecked',
  indeterminate: 'Indeterminate',
  selected: 'Selected',
  pressed: 'Pressed',
  focused: 'Focused',
  disabled: 'Disabled',
};

export type ControlState = keyof typeof STATE_LABELS;

const FIELDS = new Set(['textbox', 'password', 'search', 'date', 'spin', 'combo', 'dropdown', 'textarea']);

export const statesOf = (kind: string): readonly string[] =>
  (Object.hasOwn(WF_STATES, kind) ? WF_STATES[kind] : undefined) ??
  (FIELDS.has(kind) ? ['normal', 'focused', 'disabled'] : ['normal', 'selected', 'disabled']);

/** The states of a control that can be seen on it. */
export function shownStates(shape: Shape): readonly string[] {
  const kind = controlKind(shape)!;
  const look = (wfState: string) =>
    JSON.stringify(runGenerator('wfCtl', { ...shape, sol: { ...shape.sol, wfState } }, shape.w, shape.h, { kind }));
  const normal = look('normal');
  return Object.hasOwn(WF_STATES, kind)
    ? statesOf(kind)
    : statesOf(kind).filter(state => state === 'normal' || look(state) !== normal);
}

/** What kind of wireframe control a shape is, if it is one. */
export function controlKind(shape: Shape | undefined): string | undefined {
  const geom = shape && geomOf(store.doc, shape);
  return geom?.t === 'gen' && geom.g === 'wfCtl' ? String(geom.p?.kind ?? '') : undefined;
}

export const isControl = (shape: Shape): boolean => controlKind(shape) !== undefined;

export const hasItems = (shape: Shape | undefined): shape is Shape =>
  Object.hasOwn(USUAL_ENTRIES, controlKind(shape) ?? '');

/** The entries that a control shows. */
export function itemsOf(shape: Shape): string[] {
  const { items } = shape.sol ?? {};
  if (Array.isArray(items) && items.length > 0) return items.map(String);
  return USUAL_ENTRIES[controlKind(shape) as keyof typeof USUAL_ENTRIES](shape.h);
}

/** The entry that a kind of control marks unless another one is chosen; -1 for none. */
export const usualSelected = (kind: string): number => USUAL_SELECTED[kind] ?? -1;

const ROWS: Record<string, number> = { listbox: LIST_ROW, tree: TREE_ROW, menu: LIST_ROW, contextMenu: LIST_ROW };
const SEPARATOR = 0.06;

export const isMenu = (kind: string | undefined): boolean => kind === 'menu' || kind === 'contextMenu';

/** The height that a control needs for its entries; nothing for kinds that keep their own. */
export function heightFor(kind: string, items: readonly string[]): number | undefined {
  const row = ROWS[kind];
  if (row === undefined || items.length === 0) return undefined;
  const separators = isMenu(kind) ? items.filter(item => /^-+$/.test(item.trim())).length : 0;
  return 0.06 + (items.length - separators) * row + separators * SEPARATOR;
}
