import type { ComponentChildren } from 'preact';

type Answer<T> = T | (() => T);

/** One entry of a popup menu. `label`, `icon` and `keys` fall back to the command's. */
export interface MenuItem {
  label?: string;
  icon?: string;
  /** Shows what the entry does, in place of an icon. */
  picture?: () => ComponentChildren;
  keys?: string;
  cmd?: string;
  arg?: unknown;
  /** Runs instead of a command. */
  action?: () => unknown;
  sub?: Answer<MenuItem[]>;
  /** A separator line. */
  sep?: boolean;
  /** A heading. */
  header?: string;
  /** Draws the entry. */
  render?: () => ComponentChildren;
  /** What is drawn stands beside the menu and is none of its entries, such as a toolbar. */
  aside?: boolean;
  disabled?: Answer<boolean | undefined>;
  checked?: Answer<boolean | undefined>;
  preview?: () => void;
  endPreview?: () => void;
  testid?: string;
}

export interface MenuState {
  /** Window pixels. */
  x: number;
  y: number;
  /** The top of the control that the menu belongs to: it opens above that where there is no room below. */
  above?: number;
  /** The right edge of that control. */
  right?: number;
  /** What that control is called. */
  label?: string;
  items: MenuItem[];
}
