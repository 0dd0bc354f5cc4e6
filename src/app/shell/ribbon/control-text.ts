import { store } from '../../core/store/store.ts';
import { C } from '../../ui/commands.ts';
import { shownKeys } from '../../ui/shown-keys.ts';
import type { ControlLook, RibbonItem } from './ribbon-tab.ts';

type CommandItem = ControlLook & { cmd: string };

/** What a command is called where the points of its dialog don't matter. */
export const withoutDots = (label: string): string => label.replace(/\.\.\.$/, '');
const withKeys = (label: string, keys: string | undefined) => (keys ? `${label} (${shownKeys(keys)})` : label);

/** The accessible name of a control. */
export const controlLabel = ({ cmd, label }: CommandItem): string =>
  withKeys(withoutDots(label ?? C[cmd]?.label ?? cmd), C[cmd]?.keys);

/** The text of a ScreenTip: a title, and a description on the next line. */
export function tipText({ cmd, label, tip }: CommandItem): string {
  const command = C[cmd];
  const title = withKeys(withoutDots(label ?? command?.label ?? ''), command?.keys);
  const description = tip ?? command?.tip;
  return description ? `${title}\n${description}` : title;
}

/** The icon that stands for a group: the first among its controls. */
export function groupIcon(items: readonly RibbonItem[]): string | undefined {
  for (const item of items) {
    const icon =
      'items' in item
        ? groupIcon(item.items)
        : 'cmd' in item
          ? (item.icon ?? (item.t === 'check' ? undefined : C[item.cmd]?.icon))
          : 'icon' in item
            ? item.icon
            : undefined;
    if (icon) return icon;
  }
  return undefined;
}

/** How much ScreenTips say. */
export function tipStyle(): 'full' | 'short' | 'none' {
  const { screenTips, screenTipStyle } = store.settings;
  if (screenTipStyle === 'short' || screenTipStyle === 'none') return screenTipStyle;
  return screenTips === false ? 'short' : 'full';
}
