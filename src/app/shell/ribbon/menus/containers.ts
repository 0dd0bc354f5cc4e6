/*
 * Builds the menus for the margin, resizing and heading of containers. Margins are held in inches
 * throughout, and only their labels follow the unit of the page.
 */
import { isMetric } from '../../../core/model/page-scale.ts';
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { fmtLen, unitOf } from '../../../core/view/units.ts';
import { PER_INCH } from '../../../lib/length-units.ts';
import { numberText } from '../../../lib/region.ts';
import { choices } from '../controls.ts';

const INCHES = [0.0625, 0.125, 0.25, 0.375, 0.5];
/**
 * Divided into inches to match the stored margins: 10 mm becomes about 0.394.
 */
const MILLIMETRES = [2, 3, 5, 10, 15].map(length => length / PER_INCH.mm);

const marginNow = (): number | undefined => store.primary?.cont?.margin;

/**
 * The tolerance absorbs rounding from unit conversion; a missing margin equals nothing, not even
 * 0.
 */
const isSame = (a: number, b: number | undefined) => b !== undefined && Math.abs(a - b) < 0.001;

/** Margins in the unit of the page, with the present one. */
function margins(): (readonly [label: string, inches: number])[] {
  const units = isMetric(unitOf(store.docPage).id) ? 'mm' : 'in';
  const usual = units === 'mm' ? MILLIMETRES : INCHES;
  const now = marginNow();
  // Zero or no margin needs no extra entry, since the menu adds "None" itself. A margin of 0.3 on
  // an inch page is unlisted and gets sorted in between 0.25 and 0.375.
  const isListed = !now || usual.some(inches => isSame(inches, now));
  const all = isListed ? usual : [...usual, now].sort((a, b) => a - b);
  return all.map(inches => [units === 'mm' ? fmtLen({ units }, inches, 2) : `${numberText(inches, 4)}"`, inches]);
}

export const containerMarginMenu = (): MenuItem[] =>
  choices('containerMargin', [['None', 0], ...margins()], margin => isSame(margin, marginNow()));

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

/**
 * Looks at the whole selection, unlike the two menus above, so containers with different headings
 * can match several entries. A missing heading counts as "top".
 */
export const containerHeadingMenu = (): MenuItem[] =>
  choices('containerHeading', HEADINGS, heading =>
    store.selShapes.some(({ cont }) => cont && (cont.heading ?? 'top') === heading),
  );
