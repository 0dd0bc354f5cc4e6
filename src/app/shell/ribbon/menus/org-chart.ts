/*
 * Builds the menus that set the layout, the position type and the look of organisation charts.
 * Entries carry a command and its value, while the marks for layout and look come from the
 * selection first, then from the page, then from a default.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem, Shape } from '../../../core/types/index.ts';
import { choices, SEP } from '../controls.ts';
import { solutionPart } from '../solution-marks.ts';

function currentLayout(): unknown {
  // With several layouts selected, the first one found wins; shapes without one are passed over.
  const chosen = store.selShapes.map(shape => solutionPart(shape, 'orgLayout')).find(Boolean);
  return chosen ?? store.docPage.layout.org ?? 'h';
}

const layouts = (header: string, entries: readonly (readonly [label: string, id: string])[]): MenuItem[] => [
  { header },
  ...choices('orgLayout', entries, id => {
    const current = currentLayout();
    // A stored 'side' has no entry of its own and marks '2 Columns'.
    return current === id || (id === 'side2' && current === 'side');
  }),
];

export const orgLayoutMenu = (): MenuItem[] => [
  ...layouts('Horizontal', [
    ['Center', 'h'],
    ['Left', 'hl'],
    ['Right', 'hr'],
    ['Stagger', 'stagger'],
  ]),
  ...layouts('Vertical', [
    ['Left', 'vl'],
    ['Right', 'vr'],
    ['Both Sides', 'vb'],
  ]),
  ...layouts('Side by Side', [
    ['2 Columns', 'side2'],
    ['3 Columns', 'side3'],
    ['4 Columns', 'side4'],
  ]),
  ...layouts('Other', [
    ['Left to Right', 'lr'],
    ['Bottom to Top', 'bt'],
  ]),
  SEP,
  { label: 'Best Fit to Page', icon: 'fitWindow', cmd: 'orgBestFit' },
];

export const orgPositionTypeMenu = (): MenuItem[] =>
  choices(
    'orgSetType',
    ['Executive', 'Manager', 'Position', 'Assistant', 'Consultant', 'Vacancy', 'Staff'].map(type => [type, type]),
  );

/**
 * The index of a name is the value that the command gets and that is compared with the stored
 * style, so reordering the names would change what existing charts show as marked.
 */
const STYLES = ['Classic', 'Belt', 'Card', 'Bubble', 'Tab', 'Outline', 'Shaded', 'Notched', 'Underline', 'Badge'];

function currentStyle(): unknown {
  const isPosition = (shape: Shape) => Boolean(solutionPart(shape, 'org'));
  const position =
    store.selShapes.find(isPosition) ??
    Object.values(store.docPage.shapes).find(shape => shape.kind !== 'line' && isPosition(shape));
  // Without a position, or with one that has no style, index 0 marks 'Classic'.
  return (position && solutionPart(position, 'style')) ?? 0;
}

export const orgShapeStyleMenu = (): MenuItem[] => {
  const current = currentStyle();
  return choices(
    'orgStyle',
    STYLES.map((label, i) => [label, i]),
    i => current === i,
  );
};
