/*
 * Builds the menu for how connectors are routed and how crossing lines jump. Three common styles
 * are direct commands, while the other settings are submenus that compare each value with the
 * layout of the current page. The page is read when the marks are worked out, so they follow the
 * store.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem, PageLayout } from '../../../core/types/index.ts';
import { choices, SEP } from '../controls.ts';

/** A submenu that sets one routing setting of the page and shows the one in force. */
const setting = (
  label: string,
  cmd: 'routeStyle' | 'routeDir' | 'jumpStyle' | 'jumpOn',
  unset: string | undefined,
  entries: readonly (readonly [label: string, value: string])[],
): MenuItem => ({
  label,
  sub: choices(cmd, entries, value => ((store.docPage.layout as PageLayout)[cmd] ?? unset) === value),
});

/**
 * The third argument of setting() is the value that counts as in force when the page has none:
 * without a jumpStyle, "Arc" matches. "More Styles" passes undefined, so a page without a
 * routeStyle matches none of its entries. Side counts are strings because the comparison is
 * strict.
 */
export const connectorsMenu = (): MenuItem[] => [
  { label: 'Right-Angle', icon: 'connector', cmd: 'routeStyle', arg: 'rightAngle' },
  { label: 'Straight', icon: 'connectorStraight', cmd: 'routeStyle', arg: 'straight' },
  { label: 'Curved', icon: 'connectorCurve', cmd: 'routeStyle', arg: 'curved' },
  setting('More Styles', 'routeStyle', undefined, [
    ['Center to Center', 'centerToCenter'],
    ['Flowchart', 'flowchart'],
    ['Tree', 'tree'],
    ['Organization Chart', 'org'],
    ['Simple', 'simple'],
  ]),
  setting('Routing Direction', 'routeDir', 'tb', [
    ['Top to Bottom', 'tb'],
    ['Bottom to Top', 'bt'],
    ['Left to Right', 'lr'],
    ['Right to Left', 'rl'],
  ]),
  SEP,
  { label: 'Show Line Jumps', cmd: 'toggleLineJumps' },
  setting('Line Jump Style', 'jumpStyle', 'arc', [
    ['Arc', 'arc'],
    ['Gap', 'gap'],
    ['Square', 'square'],
    ...['2', '3', '4', '5', '6'].map((count): [string, string] => [`${count} Sides`, count]),
  ]),
  setting('Add Line Jumps To', 'jumpOn', 'last', [
    ['Last Routed Line', 'last'],
    ['Horizontal Lines', 'horizontal'],
    ['Vertical Lines', 'vertical'],
    ['None', 'none'],
  ]),
  SEP,
  { cmd: 'rerouteAll' },
  { label: 'More Layout Options...', cmd: 'layoutDialog' },
];
