/*
 * Holds the edits of a ribbon customization as functions that leave the given record alone and
 * return a new one, or the same one when there is nothing to move. A group stands in one of two
 * places: within a tab of the user's, or in the shared `groups` list with the id of its tab. Group
 * edits go through editGroups, which covers both, so a group's id is enough to find it.
 */
import type { CustomGroup, RibbonCustomization } from '../../shell/ribbon/customization.ts';
import { TABS } from '../../shell/ribbon/tabs.ts';

/** Built-in tabs that can be arranged: contextual ones come and go with their shapes. */
const arrangedTabs = () => TABS.filter(({ contextual }) => !contextual);

/** Six letters and digits. */
const newId = (): string => Math.random().toString(36).slice(2, 8).padEnd(6, '0');

/**
 * A tab is stored with its bare id, but outside its record it goes by a prefixed one: "ab12cd" is
 * "cu-ab12cd" in the order, in the renames and in the selection.
 */
const ownTab = ({ tabs = [] }: RibbonCustomization, id: string) => tabs.find(tab => `cu-${tab.id}` === id);

export const isOwnTab = (ribbon: RibbonCustomization, id: string): boolean => ownTab(ribbon, id) !== undefined;

/** The ids of all tabs in the order in which they show. */
export function tabOrder({ tabs = [], order = [] }: RibbonCustomization): string[] {
  const all = [...arrangedTabs().map(({ id }) => id), ...tabs.map(({ id }) => `cu-${id}`)];
  // Drops ids of tabs that are gone and repeated ones, where the first place counts.
  const known = order.filter((id, i) => all.includes(id) && order.indexOf(id) === i);
  // Tabs that the order doesn't name come last, so none is lost when the stored order is old or
  // empty.
  return [...known, ...all.filter(id => !known.includes(id))];
}

/**
 * An empty name counts as none and falls through to the next; the id itself is the last resort.
 */
export const tabLabel = (ribbon: RibbonCustomization, id: string): string =>
  ribbon.renames?.[id] || TABS.find(tab => tab.id === id)?.label || ownTab(ribbon, id)?.label || id;

/** The groups that the user put on a tab. */
export const ownGroups = (ribbon: RibbonCustomization, tab: string): CustomGroup[] => [
  ...(ownTab(ribbon, tab)?.groups ?? []),
  ...(ribbon.groups ?? []).filter(group => group.tab === tab),
];

function editGroups(
  ribbon: RibbonCustomization,
  edit: <G extends CustomGroup>(groups: readonly G[]) => G[],
): RibbonCustomization {
  // Fields that are absent stay absent, as the spread of undefined adds nothing.
  return {
    ...ribbon,
    ...(ribbon.groups && { groups: edit(ribbon.groups) }),
    ...(ribbon.tabs && { tabs: ribbon.tabs.map(tab => ({ ...tab, groups: edit(tab.groups) })) }),
  };
}

const changeGroup = (ribbon: RibbonCustomization, id: string, change: (group: CustomGroup) => Partial<CustomGroup>) =>
  editGroups(ribbon, groups => groups.map(group => (group.id === id ? { ...group, ...change(group) } : group)));

/**
 * A command stands in a group at most once; adding it again keeps its place.
 */
export const addCommand = (ribbon: RibbonCustomization, group: string, cmd: string): RibbonCustomization =>
  changeGroup(ribbon, group, ({ cmds }) => ({ cmds: cmds.includes(cmd) ? cmds : [...cmds, cmd] }));

export const removeCommand = (ribbon: RibbonCustomization, group: string, cmd: string): RibbonCustomization =>
  changeGroup(ribbon, group, ({ cmds }) => ({ cmds: cmds.filter(other => other !== cmd) }));

export const removeGroup = (ribbon: RibbonCustomization, id: string): RibbonCustomization =>
  editGroups(ribbon, groups => groups.filter(group => group.id !== id));

/** Takes a tab of the user's away, with all that stands on it. */
export function removeTab(ribbon: RibbonCustomization, id: string): RibbonCustomization {
  const { tabs = [], groups = [], order = [], renames = {} } = ribbon;
  // Takes the one key out of a copy, so the given record keeps its renames.
  const { [id]: _, ...others } = renames;
  return {
    ...ribbon,
    tabs: tabs.filter(tab => `cu-${tab.id}` !== id),
    groups: groups.filter(group => group.tab !== id),
    order: order.filter(other => other !== id),
    renames: others,
  };
}

/** Swaps a tab with its neighbour; gives the same record at either end. */
export function moveTab(ribbon: RibbonCustomization, id: string, by: 1 | -1): RibbonCustomization {
  // tabOrder makes a new list, so the swap below doesn't touch the stored order. The result holds
  // the ids of all arranged tabs, even if nothing was stored before.
  const order = tabOrder(ribbon);
  const at = order.indexOf(id);
  const neighbour = order[at + by];
  // The first tab moved up looks at index -1, which is undefined. An unknown id has the index -1
  // too and, moved down, would find the first tab as its neighbour, so it is checked separately.
  if (at < 0 || neighbour === undefined) return ribbon;
  order[at] = neighbour;
  order[at + by] = id;
  return { ...ribbon, order };
}

const newGroup = (): CustomGroup => ({ id: newId(), label: 'New Group', cmds: [] });

/** Each gives the customization and the id of what is new. */
export function addTab(ribbon: RibbonCustomization): [RibbonCustomization, string] {
  const tab = { id: newId(), label: 'New Tab', groups: [newGroup()] };
  const id = `cu-${tab.id}`;
  // The order is taken from the ribbon before the tab is in it; otherwise its id would be there
  // twice.
  return [{ ...ribbon, tabs: [...(ribbon.tabs ?? []), tab], order: [...tabOrder(ribbon), id] }, id];
}

export function addGroup(ribbon: RibbonCustomization, tab: string): [RibbonCustomization, string] {
  const group = newGroup();
  const { tabs = [], groups = [] } = ribbon;
  // A built-in tab has no record in the customization that could hold a group, so the group goes
  // into the shared list and names its tab.
  if (!isOwnTab(ribbon, tab)) return [{ ...ribbon, groups: [...groups, { ...group, tab }] }, group.id];
  const withGroup = tabs.map(own => (`cu-${own.id}` === tab ? { ...own, groups: [...own.groups, group] } : own));
  return [{ ...ribbon, tabs: withGroup }, group.id];
}

export const renameGroup = (ribbon: RibbonCustomization, id: string, label: string): RibbonCustomization =>
  changeGroup(ribbon, id, () => ({ label }));

export function renameTab(ribbon: RibbonCustomization, id: string, label: string): RibbonCustomization {
  const { tabs = [], renames = {} } = ribbon;
  // The name of a built-in tab can't be changed in place and is kept under its id instead.
  if (!isOwnTab(ribbon, id)) return { ...ribbon, renames: { ...renames, [id]: label } };
  // tabLabel looks at the renames first, so an entry left there would hide the new label of the
  // tab.
  const { [id]: _, ...others } = renames;
  return { ...ribbon, renames: others, tabs: tabs.map(tab => (`cu-${tab.id}` === id ? { ...tab, label } : tab)) };
}
