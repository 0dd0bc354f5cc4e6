/*
 * Checks that the help and the ribbon agree. The names on each tab are gathered from TABS into one
 * map, with groups and submenus followed down; the topics are rendered to static markup, and the
 * paths they print in bold are looked up in that map. Other tests pin what a search finds, ask for
 * a tip on each ribbon menu and look at the topics of single ribbon groups.
 */
import { renderToStaticMarkup } from 'preact-render-to-string';
import { expect, test } from 'vitest';
import type { MenuItem } from '../core/types/index.ts';
import { GROUP_HELP } from '../panes/help/group-help.ts';
import { findTopics } from '../panes/help/help-topic.ts';
import { allHelpTopics, HELP_TOPICS } from '../panes/help/topics.ts';
import { withoutDots } from '../shell/ribbon/control-text.ts';
import { controlsOf } from '../shell/ribbon/controls.ts';
import type { RibbonItem } from '../shell/ribbon/ribbon-tab.ts';
import { TABS } from '../shell/ribbon/tabs.ts';
import { C } from '../ui/commands.ts';
import { flagValue } from '../ui/menu-state.ts';
import { menuTip } from '../ui/screen-tips.ts';

// Vite turns an eager glob into static imports, so these modules have run before the names are
// gathered below. The results are dropped; what counts is what the modules do on loading.
import.meta.glob('../{data,dialogs,exchange,panes,schedule,solutions}/**/index.ts', { eager: true });
import.meta.glob('../{canvas,shell}/*/{index,commands}.ts', { eager: true });

const textOf = (id: string): string => {
  const { body } = allHelpTopics().find(topic => topic.id === id)!;
  return renderToStaticMarkup(<div>{body()}</div>);
};

/**
 * A label of its own wins over that of the command; an item with neither, such as a separator,
 * gives an empty name.
 */
const nameOf = ({ label, cmd }: { label?: string; cmd?: string }) => withoutDots(label || (cmd && C[cmd]?.label) || '');

/**
 * Parents and children land in one flat list, so a path is checked name by name, not for its
 * nesting.
 */
const menuNames = (items: MenuItem[]): string[] =>
  items.flatMap(item => [nameOf(item), ...(item.sub ? menuNames(flagValue(item.sub)) : [])]);

const controlNames = (items: readonly RibbonItem[]): string[] =>
  items.flatMap(item => {
    if ('items' in item) return controlNames(item.items);
    // These add no name, so help can't send anyone to them by a path.
    if (item.t === 'sep' || item.t === 'custom') return [];
    return [nameOf(item), ...('menu' in item ? menuNames(item.menu()) : [])];
  });

/** What is called by a name on each tab. */
const onTab = new Map(
  TABS.map(({ label, groups }) => [label, groups.flatMap(group => [group.label, ...controlNames(group.items)])]),
);
const FILE_VIEW = ['New', 'Open', 'Save As', 'Print', 'Export', 'Options', 'Proofing', 'Save', 'Advanced', 'Personal'];
// These names are kept by hand: a help path that starts with File passes only if each further name
// is in this list.
onTab.set('File', FILE_VIEW);

test('every group of the ribbon is described, and nothing else', () => {
  const groups = TABS.flatMap(({ id, groups }) => groups.map(group => `${id}/${group.id}`));
  // Sorting both sides leaves order out of it. A group without help and help for a group that is
  // gone both fail.
  expect(Object.keys(GROUP_HELP).sort()).toEqual(groups.sort());
});

test.each(HELP_TOPICS.map(({ id }) => id))('what the topic "%s" sends the user to is there', id => {
  const markup = textOf(id);
  // Bold text with " > " in it counts as a path: "Home > Clipboard" becomes the tab Home and the
  // name Clipboard, which must be in the entry for Home. An unknown tab has no entry, so its path
  // is lost too.
  const paths = [...markup.matchAll(/<b>([^<]* > [^<]*)<\/b>/g)].map(([, path]) => path!.split(' > '));
  const lost = paths.filter(([tab, ...names]) => names.some(name => !onTab.get(tab!)?.includes(name)));
  expect(lost).toEqual([]);
});

test.each([
  ['connectors glue', ['Connectors and glue']],
  ['pencil', ['Drawing with ink']],
  ['print some pages', ['Printing and exporting']],
  ['save as pdf', ['Printing and exporting']],
  ['paper size', ['Printing and exporting']],
  ['arrowheads', ['Connectors and glue']],
  ['transparent', ['Formatting and themes']],
  ['watermark', ['Formatting and themes']],
  ['page number', ['Text', 'Printing and exporting']],
  ['nothing of the kind', []],
])('a search for %j finds its topics', (search, titles) => {
  // The order counts as well: "page number" must give Text before Printing and exporting.
  expect(findTopics(HELP_TOPICS, search).map(({ title }) => title)).toEqual(titles);
});

test('every menu of the ribbon says what it is for', () => {
  const menus = TABS.flatMap(({ groups }) => groups.flatMap(({ items }) => controlsOf(items))).filter(
    item => item.t === 'menu',
  );
  expect(menus.filter(({ label, tip }) => !tip && !menuTip(label)).map(({ label }) => label)).toEqual([]);
});

test('a topic of the ribbon lists what its group offers', () => {
  // The topics made from ribbon groups follow directly after the written ones, so this index is
  // the first of them.
  expect(allHelpTopics()[HELP_TOPICS.length]).toMatchObject({ id: 'rb-home-clipboard', title: 'Home > Clipboard' });
  const clipboard = textOf('rb-home-clipboard');
  expect(clipboard).toContain('<kbd>Ctrl+V</kbd>');
  expect(clipboard).not.toContain('This tab appears');
  expect(textOf('rb-pictureFormat-size')).toContain('This tab appears when you work on a picture.');
});
