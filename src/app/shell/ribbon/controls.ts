import type { ComponentChildren } from 'preact';
import type { MenuItem } from '../../core/types/index.ts';
import type {
  ButtonItem,
  CheckItem,
  ControlLook,
  CustomItem,
  MenuButtonItem,
  RibbonItem,
  SplitItem,
  StackItem,
} from './ribbon-tab.ts';

/*
 * What the table of tabs is written with. Each takes the id of a command and the key tip; further fields override what
 * the command says about itself.
 */

type ButtonExtra = ControlLook & Pick<ButtonItem, 'arg' | 'dblArg'>;

export const smallButton = (cmd: string, kt?: string, extra?: ButtonExtra): ButtonItem => ({
  t: 'btn',
  cmd,
  kt,
  size: 'small',
  ...extra,
});

export const largeButton = (cmd: string, kt?: string, extra?: ButtonExtra): ButtonItem => ({
  ...smallButton(cmd, kt),
  size: 'large',
  ...extra,
});

export const iconButton = (cmd: string, kt?: string, extra?: ButtonExtra): ButtonItem => ({
  ...smallButton(cmd, kt),
  size: 'icon',
  ...extra,
});

export const splitButton = (
  cmd: string,
  kt: string | undefined,
  menu: () => MenuItem[],
  extra?: ControlLook & Pick<SplitItem, 'arg' | 'offers'>,
): SplitItem => ({ t: 'split', cmd, kt, menu, size: 'small', ...extra });

export const checkBox = (cmd: string, kt?: string, label?: string): CheckItem => ({ t: 'check', cmd, kt, label });

export const menuButton = (
  label: string,
  icon: string,
  menu: () => MenuItem[],
  extra?: ControlLook & Pick<MenuButtonItem, 'enabled' | 'offers'>,
): MenuButtonItem => ({ t: 'menu', label, icon, menu, size: 'small', ...extra });

export const stackColumn = (...items: RibbonItem[]): StackItem => ({ t: 'col', items });

export const stackRow = (...items: RibbonItem[]): StackItem => ({ t: 'row', items });

export const custom = (render: () => ComponentChildren, kt?: string, offers?: readonly string[]): CustomItem => ({
  t: 'custom',
  render,
  kt,
  offers,
});

/** The controls of a group without the columns and rows that they stand in. */
export const controlsOf = (items: readonly RibbonItem[]): RibbonItem[] =>
  items.flatMap(item => ('items' in item ? controlsOf(item.items) : item));

/** Menu entries that each run a command, with its own caption. */
export const commands = (...ids: string[]): MenuItem[] => ids.map(cmd => ({ cmd }));

/**
 * Menu entries that run one command, each with its own argument; `isOn` tells which are in force. The command's icon,
 * the same for all, would hide the marks of these.
 */
export const choices = <T>(
  cmd: string,
  entries: readonly (readonly [label: string, arg: T])[],
  isOn?: (arg: T) => boolean,
): MenuItem[] =>
  entries.map(([label, arg]) => ({ label, cmd, arg, icon: '', ...(isOn && { checked: () => isOn(arg) }) }));

/** The same, each with a picture of what it does. */
export const pictured = <T>(
  picture: (arg: T) => ComponentChildren,
  ...entries: Parameters<typeof choices<T>>
): MenuItem[] => choices(...entries).map(item => ({ ...item, picture: () => picture(item.arg as T) }));

export const SEP: MenuItem = { sep: true };

/** A menu of parts with lines between them; a part without entries is left out. */
export const sections = (...parts: readonly MenuItem[][]): MenuItem[] =>
  parts.filter(part => part.length).flatMap((part, i) => (i ? [SEP, ...part] : part));
