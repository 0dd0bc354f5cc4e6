import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { choices } from '../controls.ts';

export const containerMarginMenu = (): MenuItem[] =>
  choices(
    'containerMargin',
    [['None', 0], ...[0.0625, 0.125, 0.25, 0.375, 0.5].map((inches): [string, number] => [`${inches}"`, inches])],
    margin => store.primary?.cont?.margin === margin,
  );

export const containerResizeMenu = (): MenuItem[] =>
  choices(
    'containerResize',
    [
      ['No Automatic Resize', 'none'],
      ['Expand as Needed', 'expand'],
      ['Always Fit to Contents', 'fit'],
    ],
    way => (store.primary?.cont?.autoResize ?? 'none') === way,
  );

const HEADINGS = [
  ['Heading: Top', 'top'],
  ['Heading: Left side', 'left'],
  ['Heading: Right side', 'right'],
  ['Heading: Bottom', 'bottom'],
  ['Heading: None', 'none'],
] as const;

export const containerHeadingMenu = (): MenuItem[] =>
  choices('containerHeading', HEADINGS, heading =>
    store.selShapes.some(({ cont }) => cont && (cont.heading ?? 'top') === heading),
  );
