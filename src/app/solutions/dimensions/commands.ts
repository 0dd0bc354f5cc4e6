/*
 * Defines the commands that change selected dimensions and give shapes a category, along with the
 * tests for which shapes each applies to. A command uses the same test to be enabled and to choose
 * what it edits, so a mixed selection is edited only where it fits. Those that need a choice open
 * a dialog when run without one, and the dialog runs the same command again with the choice.
 */
import { hasText } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { DataField, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { DIM_OFFSET, type DimensionLine, isDimension, MARK_DECIMALS } from '../../render/dimension/dimension.ts';
import { DIM_PRECISIONS, DIM_UNITS } from '../../render/dimension/length-text.ts';
import { def } from '../../ui/commands.ts';
import { editSelected, someSelected } from '../edit-selected.ts';

type Kind = DimensionData['kind'];

/** Kinds whose line stands beside what it measures. */
const BESIDE = new Set<Kind>(['horizontal', 'vertical', 'aligned', 'baseline']);

/**
 * The first one in the selection; the precision dialog takes its starting values from it.
 */
export const selectedDimension = (): DimensionLine | undefined => store.selShapes.find(isDimension);

export const standsBeside = (shape: Shape): boolean => isDimension(shape) && BESIDE.has(shape.sol.dim.kind);
export const isBaseline = (shape: Shape): boolean => isDimension(shape) && shape.sol.dim.kind === 'baseline';
/**
 * An ordinate dimension can be flipped although its line doesn't stand beside what it measures.
 */
const isFlippable = (shape: Shape) => standsBeside(shape) || (isDimension(shape) && shape.sol.dim.kind === 'ordinate');
const hasMarks = (shape: Shape) => isBaseline(shape) && Boolean(shape.sol!.dim!.marks?.length);

/**
 * The test passed in has to imply isDimension, since the edit reaches into the dimension's data
 * without a check.
 */
function editDimensions(label: string, is: (shape: Shape) => boolean, edit: (dim: DimensionData) => void): void {
  editSelected(label, is, shape => edit(shape.sol!.dim!));
}

/**
 * An undefined value passes, as it means that this setting is to stay as it is.
 */
const isCode = (codes: readonly (readonly [code: string, label: string])[], value: unknown): boolean =>
  value === undefined || codes.some(([code]) => code === value);

def('dimPrecision', {
  label: 'Precision & Units...',
  icon: 'ruler',
  tip: 'Choose the units and precision this dimension shows.',
  enabled: () => someSelected(isDimension),
  run: (how?: { units?: string; precision?: string }) => {
    if (how === undefined) return store.openDialog('dimPrecision');
    // Object() turns null or a plain value into something that can be destructured, which then
    // simply yields no settings.
    const { units, precision } = Object(how) as Partial<Record<string, string>>;
    // Both are checked before anything is edited, so one unknown code leaves the other setting
    // unchanged too.
    if (!isCode(DIM_UNITS, units) || !isCode(DIM_PRECISIONS, precision)) return;
    editDimensions('Precision & Units', isDimension, dim => {
      // The page's units are kept as no units at all: choosing "page" removes the property, and an
      // undefined choice touches nothing.
      if (units !== undefined && units !== 'page') dim.units = units;
      else if (units !== undefined && dim.units !== undefined) delete dim.units;
      // An empty precision likewise removes the dimension's own one.
      if (precision) dim.precision = precision;
      else if (precision === '' && dim.precision !== undefined) delete dim.precision;
    });
  },
});

def('dimStyle', {
  label: 'Dimension Style',
  needs: 'choice',
  enabled: () => someSelected(isDimension),
  run: (style?: unknown) => {
    // Anything but these two styles is ignored, a run without a choice included.
    if (style !== 'arch' && style !== 'eng') return;
    editDimensions('Dimension Style', isDimension, dim => {
      dim.style = style;
    });
  },
});

def('dimFlip', {
  label: 'Flip Dimension Side',
  icon: 'flipV',
  tip: 'Move the dimension line to the other side of what it measures.',
  enabled: () => someSelected(isFlippable),
  // For a line beside what it measures the offset changes its sign, with the default standing in
  // for a missing one, so a second flip brings it back. Subtracting from 0 keeps a zero offset
  // from becoming -0.
  run: () =>
    editDimensions('Flip Dimension', isFlippable, dim => {
      if (dim.kind === 'ordinate') dim.offset = Math.max(0.1, dim.offset ?? 0.5);
      else dim.offset = 0 - (dim.offset ?? DIM_OFFSET);
    }),
});

/** The middle of the first of the widest gaps between the marks and the ends. */
function nextMark(marks: readonly number[]): number {
  // Marks are fractions of the length from 0 to 1. Without marks the result is 0.5, then 0.25, as
  // the first of two equal gaps wins, then 0.75. Sorting works on a new array, so the order of the
  // marks themselves stays.
  const places = [0, ...marks, 1].sort((a, b) => a - b);
  let widest = 1;
  for (let i = 2; i < places.length; i++) {
    // The small margin keeps rounding errors from letting a later gap of the same width win.
    if (places[i]! - places[i - 1]! > places[widest]! - places[widest - 1]! + 1e-9) widest = i;
  }
  return rounded((places[widest - 1]! + places[widest]!) / 2, MARK_DECIMALS);
}

def('dimAddPoint', {
  label: 'Add Dimension Point',
  icon: 'plus',
  tip: 'Add a point to a baseline dimension.',
  enabled: () => someSelected(isBaseline),
  run: () =>
    editDimensions('Add Dimension Point', isBaseline, dim => {
      const marks = [...(dim.marks ?? [])];
      // The new mark goes to the end and not to its sorted place, so that removing a point takes
      // the one added last.
      dim.marks = [...marks, nextMark(marks)];
    }),
});

def('dimRemovePoint', {
  label: 'Remove Dimension Point',
  icon: 'minus',
  enabled: () => someSelected(hasMarks),
  run: () =>
    editDimensions('Remove Dimension Point', hasMarks, dim => {
      // Takes the last entry, not the one furthest along: of 0.5 and 0.25 it removes 0.25. The
      // list is there and not empty because hasMarks asks for both.
      dim.marks!.pop();
    }),
});

const hasTypedText = (shape: Shape) => isDimension(shape) && hasText(shape);

def('dimResetText', {
  label: 'Show Measured Value',
  icon: 'refresh',
  tip: 'Remove typed text so the dimension shows what it measures.',
  enabled: () => someSelected(hasTypedText),
  run: () =>
    editSelected('Show Measured Value', hasTypedText, shape => {
      delete shape.text;
    }),
});

def('planDisplayOptions', {
  label: 'Display Options...',
  icon: 'ruler',
  tip: 'Set the units and precision for dimensions and areas, and how walls are drawn.',
  run: () => store.openDialog('planDisplay'),
});

const MOST_LETTERS = 80;
const isNoLine = ({ kind }: Shape) => kind !== 'line' && kind !== 'guide';

/**
 * Matches the key exactly, capitals included. The dialog reads the present category through it as
 * well.
 */
export const categoryField = ({ data }: Shape): DataField | undefined => data?.find(({ key }) => key === 'Category');

def('assignCategory', {
  label: 'Assign Category...',
  icon: 'tag',
  tip: 'Give the selected spaces and shapes a category in their Shape Data.',
  enabled: () => someSelected(isNoLine),
  run: (category?: unknown) => {
    if (category === undefined) return store.openDialog('assignCategory');
    // Trimmed before it is cut, so leading blanks don't use up the limit.
    const value = String(category).trim().slice(0, MOST_LETTERS);
    // A blank category changes nothing, so this command can't clear one.
    if (!value) return;
    editSelected('Assign Category', isNoLine, shape => {
      const field = categoryField(shape);
      // An existing field keeps its label and type and isn't added a second time.
      if (field) field.value = value;
      else shape.data = [...(shape.data ?? []), { key: 'Category', label: 'Category', type: 'string', value }];
    });
  },
});
