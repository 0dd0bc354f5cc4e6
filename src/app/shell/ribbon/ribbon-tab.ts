import type { ComponentChildren } from 'preact';
import type { MenuItem } from '../../core/types/index.ts';

/** "small" has the label beside the icon, "large" below it, "icon" none. */
export type ControlSize = 'small' | 'large' | 'icon';

/** What a control shows; the parts that are missing come from its command. */
export interface ControlLook {
  label?: string;
  icon?: string;
  tip?: string;
  /** "small" when missing. */
  size?: ControlSize;
  /** Key tip: the letters that press the control after Alt and those of the tab. */
  kt?: string;
  testid?: string;
}

/** Runs a command. */
export interface ButtonItem extends ControlLook {
  t: 'btn';
  cmd: string;
  arg?: unknown;
  /** The argument of a double click. */
  dblArg?: unknown;
}

/** Runs a command, and has a menu of related choices beside it. */
export interface SplitItem extends ControlLook, Offers {
  t: 'split';
  cmd: string;
  arg?: unknown;
  menu: () => MenuItem[];
}

/** Commands whose choices a control offers without naming them: its menu is drawn, or it is a gallery. */
interface Offers {
  offers?: readonly string[];
}

/** Only opens a menu. */
export interface MenuButtonItem extends ControlLook, Offers {
  t: 'menu';
  label: string;
  icon: string;
  /** Asked when the menu opens. */
  menu: () => MenuItem[];
  /** Always when missing. */
  enabled?: () => boolean;
}

/** A check box that shows and changes a command's state. */
export interface CheckItem extends ControlLook {
  t: 'check';
  cmd: string;
}

/** Controls below each other, or beside each other. */
export interface StackItem {
  t: 'col' | 'row';
  items: readonly RibbonItem[];
}

export interface SeparatorItem {
  t: 'sep';
}

/** Draws itself: a gallery, a box. */
export interface CustomItem extends Offers {
  t: 'custom';
  render: () => ComponentChildren;
  kt?: string;
}

export type RibbonItem = ButtonItem | SplitItem | MenuButtonItem | CheckItem | StackItem | SeparatorItem | CustomItem;

export interface RibbonGroup {
  /** Unique within its tab. */
  id: string;
  label: string;
  /** The command of the small button beside the caption. */
  launcher?: string;
  launcherTip?: string;
  /** Stands for the group when it has no room; the first of its controls' icons when missing. */
  icon?: string;
  items: readonly RibbonItem[];
}

export interface RibbonTab {
  id: string;
  label: string;
  /** Key tip: the letters that choose the tab after Alt. */
  kt: string;
  /** Of a tab that shows only while there is something for it: the name of its set of tools. */
  contextual?: string;
  /** Colour of a contextual tab's caption. */
  ctxColor?: string;
  /** Asked after every change in the window; always when missing. */
  visible?: () => boolean;
  groups: readonly RibbonGroup[];
}
