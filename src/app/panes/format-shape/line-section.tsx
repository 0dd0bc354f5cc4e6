/*
 * Draws the controls for a shape's outline and turns what is chosen in them into edits. The
 * section keeps no state: it shows the line that it is given, with defaults for what that leaves
 * out, and sends each edit through changeLine. An edit is either a few fixed values or a function
 * of a line's present ones. The function form is for results that depend on the line itself, as
 * with gradients, where each line must keep its own stops and angle.
 */
import type { LineStyle } from '../../core/types/index.ts';
import { once } from '../../lib/once.ts';
import { ARROW_SIZE_NAMES, LINE_END_IDS, LINE_END_NAMES } from '../../render/line-ends.tsx';
import { DASHES } from '../../shell/ribbon/menus/fill-and-line.ts';
import { FormRow, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { LineSample } from '../../ui/line-sample.tsx';
import { PaperLength } from '../../ui/paper-length.tsx';
import { AddStop } from './fill-section.tsx';
import { ColorRow, FormatColor, FormatSection, FormatSlider, PercentRow, SliderRow } from './format-controls.tsx';
import { changeLine, type Pace } from './format-edits.ts';
import { type Stops, sortedStops, withoutStop, withStop } from './gradient-presets.ts';

/**
 * The literal types matter here: chooseType takes its parameter type from the first entries, so an
 * id added to this list is accepted there at once and needs a branch of its own.
 */
const TYPES = [
  ['none', 'No line'],
  ['solid', 'Solid line'],
  ['gradient', 'Gradient line'],
] as const;

type LineGradient = NonNullable<LineStyle['gradient']>;

/**
 * Given to lines that become gradients without having had one. Many lines can share this object,
 * so edits have to copy it, as changeGradient and withStop do, and not write into it.
 */
const FIRST_GRADIENT: LineGradient = {
  angle: 0,
  stops: [
    { pos: 0, color: '@var' },
    { pos: 1, color: '@accent2' },
  ],
};

/**
 * Works from each line's own pattern and gradient, so a change of type keeps as much of a line as
 * it can.
 */
function chooseType(type: (typeof TYPES)[number][0]): void {
  changeLine(({ pattern, gradient }) => {
    // Only the pattern is named, not the gradient, so a later choice of the gradient type can take
    // up the stops that the line had.
    if (type === 'none') return { pattern: 0 };
    // A line that is already visible keeps its dashes: pattern 4 stays 4, while 0 becomes 1, since
    // 0 would still mean no line. For a solid line the gradient must be cleared, because its
    // presence alone makes the type a gradient.
    return { pattern: pattern || 1, gradient: type === 'gradient' ? (gradient ?? FIRST_GRADIENT) : undefined };
  });
}

const COMPOUNDS: readonly Option<NonNullable<LineStyle['compound']>>[] = [
  ['single', 'Single'],
  ['double', 'Double'],
  ['thickThin', 'Thick Thin'],
  ['thinThick', 'Thin Thick'],
  ['triple', 'Triple'],
];

const CAPS: readonly Option<NonNullable<LineStyle['cap']>>[] = [
  ['round', 'Round'],
  ['square', 'Square'],
  ['flat', 'Flat'],
];

/**
 * Each entry is the value, the caption and a drawn sample. The expression raises the first letter
 * of each word, so "dash dot" becomes "Dash Dot"; capitals that are there already stay.
 */
const dashes = once(() =>
  DASHES.map(
    ([caption, pattern]): Option<number> => [
      pattern,
      caption.replace(/\b[a-z]/g, letter => letter.toUpperCase()),
      LineSample({ pattern }),
    ],
  ),
);

/** Patterns of files that aren't offered stand in the list while a line has them. */
const dashTypes = (pattern: number): readonly Option<number>[] =>
  dashes().some(([known]) => known === pattern) ? dashes() : [...dashes(), [pattern, `Pattern ${pattern}`]];

/**
 * Each end needs a list of its own, because the sample shows the arrow at the end that is being
 * chosen. Every id in LINE_END_IDS must have a name in LINE_END_NAMES, or its caption would be
 * undefined.
 */
const endTypes = (arrow: 'beginArrow' | 'endArrow') =>
  once(() => LINE_END_IDS.map((id): Option<number> => [id, LINE_END_NAMES[id]!, LineSample({ [arrow]: id })]));
const begins = endTypes('beginArrow');
const ends = endTypes('endArrow');
/**
 * The value is the position in ARROW_SIZE_NAMES, so a new order of the names would change what the
 * sizes already set on lines are called.
 */
const END_SIZES: readonly Option<number>[] = ARROW_SIZE_NAMES.map((name, size) => [size, name]);

interface ChoiceRowProps<T> {
  label: string;
  value: T;
  options: readonly Option<T>[];
  onChange: (value: T) => void;
}

/**
 * The label goes to the row and everything else on to the select. T follows from the value and
 * options, so onChange receives one of the listed ids and not just a string.
 */
export const ChoiceRow = <T extends string | number>({ label, ...select }: ChoiceRowProps<T>) => (
  <FormRow label={label}>
    <Select {...select} width="100%" />
  </FormRow>
);

/**
 * The Color row clears the gradient along with setting the color, so other selected lines that are
 * gradients turn solid too. All rows but the type are left out while there is no line.
 */
export function LineSection({ line }: { line: LineStyle }) {
  const { pattern = 0, gradient, color, transparency = 0, weight = 0.75, compound = 'single', cap = 'round' } = line;
  const { beginArrow = 0, endArrow = 0, beginArrowSize = 2, endArrowSize = 2, rounding = 0 } = line;
  // The pattern is tested first: a line with pattern 0 counts as none even if it still holds a
  // gradient.
  const type = pattern ? (gradient ? 'gradient' : 'solid') : 'none';
  // Shared by the slider and the length field. It holds the value between 0 and 1 whatever either
  // passes on: 1.4 becomes 1 and -0.2 becomes 0.
  const round = (to: number, pace?: Pace) => changeLine({ rounding: Math.min(Math.max(to, 0), 1) }, pace);
  return (
    <FormatSection title="Line">
      <RadioGroup value={type} options={TYPES} onChange={chooseType} />
      {type !== 'none' && (
        <>
          {gradient ? (
            <GradientRows gradient={gradient} />
          ) : (
            <ColorRow
              label="Color"
              value={color}
              onChange={(to, pace) => changeLine({ color: to ?? '#000000', gradient: undefined }, pace)}
            />
          )}
          <PercentRow
            label="Transparency"
            value={transparency}
            onChange={(to, pace) => changeLine({ transparency: to }, pace)}
          />
          <SliderRow
            label="Width"
            value={weight}
            min={0.25}
            max={24}
            step={0.25}
            suffix="pt"
            onChange={(to, pace) => changeLine({ weight: to }, pace)}
          />
          <ChoiceRow
            label="Compound type"
            value={compound}
            options={COMPOUNDS}
            onChange={to => changeLine({ compound: to })}
          />
          <ChoiceRow
            label="Dash type"
            value={pattern}
            options={dashTypes(pattern)}
            onChange={to => changeLine({ pattern: to })}
          />
          <ChoiceRow label="Cap type" value={cap} options={CAPS} onChange={to => changeLine({ cap: to })} />
          <ChoiceRow
            label="Begin arrow"
            value={beginArrow}
            options={begins()}
            onChange={to => changeLine({ beginArrow: to })}
          />
          <ChoiceRow
            label="Begin size"
            value={beginArrowSize}
            options={END_SIZES}
            onChange={to => changeLine({ beginArrowSize: to })}
          />
          <ChoiceRow
            label="End arrow"
            value={endArrow}
            options={ends()}
            onChange={to => changeLine({ endArrow: to })}
          />
          <ChoiceRow
            label="End size"
            value={endArrowSize}
            options={END_SIZES}
            onChange={to => changeLine({ endArrowSize: to })}
          />
          <SliderRow
            label="Rounding"
            value={rounding}
            max={1}
            step={0.01}
            onChange={round}
            field={<PaperLength value={rounding} onChange={round} width={64} />}
          />
        </>
      )}
    </FormatSection>
  );
}

/** Changes the lines that are gradients, each over its own. */
const changeGradient = (change: (gradient: LineGradient) => Partial<LineGradient>, pace?: Pace) =>
  changeLine(({ gradient }) => gradient && { gradient: { ...gradient, ...change(gradient) } }, pace);

/**
 * The change runs on the stops of each line, not on those shown. An index of 2 from a line with
 * three stops therefore leaves a line with two as it is.
 */
const changeStops = (change: (stops: Stops) => LineGradient['stops'], pace?: Pace) =>
  changeGradient(({ stops }) => ({ stops: change(stops) }), pace);

/**
 * Positions run from 0 to 1 and are shown as percentages: 0.333 shows as 33, and 45 is stored as
 * 0.45. Moving a stop doesn't sort the list, so the row being dragged keeps its index. Adding one
 * does sort: 0 and 1 become 0, 0.5 and 1, with the new stop in the second row.
 */
function GradientRows({ gradient: { angle = 0, stops } }: { gradient: LineGradient }) {
  return (
    <>
      <SliderRow
        label="Angle"
        value={angle}
        max={359}
        suffix="°"
        onChange={(to, pace) => changeGradient(() => ({ angle: to }), pace)}
      />
      {stops.map(({ pos, color }, i) => (
        <div key={i} class="stop-row">
          <FormatColor
            label={`Color of stop ${i + 1}`}
            value={color}
            onChange={(to, pace) => changeStops(all => withStop(all, i, { color: to ?? '#000000' }), pace)}
          />
          <div class="format-slider">
            <FormatSlider
              value={Math.round(pos * 100)}
              onChange={(to, pace) => changeStops(all => withStop(all, i, { pos: to / 100 }), pace)}
            />
          </div>
          {stops.length > 2 && (
            <IconButton icon="x" tip="Remove stop" onClick={() => changeStops(all => withoutStop(all, i))} />
          )}
        </div>
      ))}
      <AddStop onClick={() => changeStops(all => sortedStops([...all, { pos: 0.5, color: '@accent3' }]))} />
    </>
  );
}
