/*
 * Builds the menus for letter case, font colour and bullets, and the list of pages to go to. The
 * text menus hand a value to a command, while a page entry sets the page in the store directly; a
 * page for editing a master is listed only while it is the current one.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { colorMenu } from '../../../ui/color-grid.tsx';
import { run } from '../../../ui/commands.ts';
import { choices, pictured } from '../controls.ts';

export const textCaseMenu = (): MenuItem[] =>
  choices('textCase', [
    ['Sentence case', 'none'],
    ['lowercase', 'lower'],
    ['UPPERCASE', 'all'],
    ['Capitalize Each Word', 'initial'],
    ['Small Caps', 'small'],
  ]);

export const fontColorMenu = (): MenuItem[] => colorMenu(color => run('fontColor', color ?? '@dk1'), { none: true });

const BULLETS: readonly (readonly [bullet: string, name: string])[] = [
  ['•', 'Round bullet'],
  ['○', 'Hollow bullet'],
  ['■', 'Square bullet'],
  ['◆', 'Diamond bullet'],
  ['➢', 'Arrow bullet'],
  ['✓', 'Check mark bullet'],
  ['–', 'Dash bullet'],
  ['#', 'Numbering'],
];

/**
 * The number sign stands for numbering and is pictured as '1.'; the pairs are turned round, since
 * the entries want the name first.
 */
export const bulletsMenu = (): MenuItem[] =>
  pictured(bullet => (bullet === '#' ? '1.' : bullet), 'bullets', [
    ...BULLETS.map(([bullet, name]): [string, string] => [name, bullet]),
    ['None', ''],
  ]);

/** The pages of the drawing, to go to. */
export const pagesMenu = (): MenuItem[] =>
  store.doc.pages
    .filter(({ id, masterEdit }) => !masterEdit || id === store.pageId)
    .map(({ id, name }) => ({ label: name, checked: id === store.pageId, action: () => store.setPage(id) }));
