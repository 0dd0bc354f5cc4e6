import { list, name, or, record, table, text } from '../../core/records/kind.ts';
import { C } from '../../ui/commands.ts';
import { largeButton } from './controls.ts';
import type { RibbonGroup, RibbonTab } from './ribbon-tab.ts';

export interface CustomGroup {
  id: string;
  label: string;
  /** Command ids. */
  cmds: string[];
}

/** What the user changed about the ribbon; kept in the settings. Own tabs are named "cu-" and their id. */
export interface RibbonCustomization {
  /** Own groups, each with the id of the tab that it joins. */
  groups?: (CustomGroup & { tab: string })[];
  tabs?: { id: string; label: string; groups: CustomGroup[] }[];
  /** Captions by tab id. */
  renames?: Record<string, string>;
  /** Tab ids; tabs that are not named follow. */
  order?: string[];
}

const cmds = or(list(name), () => []);
const groupRecord = record<CustomGroup>({ id: name, label: text, cmds }, {});
const customization = record<RibbonCustomization>(
  {},
  {
    groups: list(record<CustomGroup & { tab: string }>({ id: name, label: text, cmds, tab: name }, {})),
    tabs: list(
      record<NonNullable<RibbonCustomization['tabs']>[number]>(
        { id: name, label: text, groups: or(list(groupRecord), () => []) },
        {},
      ),
    ),
    renames: table(text),
    order: list(name),
  },
);

/** What is sound of a customization that was stored or comes from a file. */
export const soundCustomization = (value: unknown): RibbonCustomization => customization(value, []) ?? {};

const customGroup = ({ id, label, cmds }: CustomGroup): RibbonGroup => ({
  id: `cu-${id}`,
  label,
  items: cmds.filter(cmd => Object.hasOwn(C, cmd)).map(cmd => largeButton(cmd)),
});

/** The tabs as the user arranged them, contextual ones last. */
export function customizedTabs(builtIn: readonly RibbonTab[], custom: RibbonCustomization): RibbonTab[] {
  const { groups = [], tabs = [], renames = {}, order = [] } = custom;
  const joined = (tab: string) => groups.filter(group => group.tab === tab).map(customGroup);
  const changed = (tab: RibbonTab): RibbonTab => {
    const more = joined(tab.id);
    const label = renames[tab.id] || tab.label;
    return more.length || label !== tab.label ? { ...tab, label, groups: [...tab.groups, ...more] } : tab;
  };
  const own = tabs.map(({ id, label, groups }, i): RibbonTab => {
    const tabId = `cu-${id}`;
    return {
      id: tabId,
      label: renames[tabId] || label,
      kt: `Y${i + 1}`,
      groups: [...groups.map(customGroup), ...joined(tabId)],
    };
  });
  const fixed = [...builtIn.filter(({ contextual }) => !contextual).map(changed), ...own];
  const place = ({ id }: RibbonTab) => (order.includes(id) ? order.indexOf(id) : order.length);
  return [...fixed.sort((a, b) => place(a) - place(b)), ...builtIn.filter(({ contextual }) => contextual).map(changed)];
}
