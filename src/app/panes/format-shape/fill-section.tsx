/*
 * Draws the fill controls for the selected shapes: the kind of fill, and below it the rows that
 * belong to that kind. What is shown comes from a single fill, but edits reach each selected shape
 * through `changeFill` and `replaceFill`. Edits given as a plain object apply whatever fill a
 * shape has, while those given as a function can return undefined to leave a shape alone. Gradient
 * edits pass from `changeStops` through `changeGradient`, so that both keep the rest of each
 * shape's own gradient.
 */
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { FillGradient, FillStyle } from '../../core/types/index.ts';
import { typedNumber } from '../../lib/typed-number.ts';
import { patternTile } from '../../render/pattern-tiles.ts';
import { EntryField } from '../../ui/entry-field.tsx';
import { numberProblem } from '../../ui/field-problem.ts';
import { Checkbox, FormRow, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { ColorRow, FormatColor, FormatSection, PercentRow, SliderRow } from './format-controls.tsx';
import { changeFill, type Pace, replaceFill } from './format-edits.ts';
import { firstGradient, GRADIENT_PRESETS, type Stops, sortedStops, withoutStop, withStop } from './gradient-presets.ts';

type FillType = NonNullable<FillStyle['type']>;

/**
 * The order here is the order of the radio buttons.
 */
const TYPES: readonly Option<FillType>[] = [
  ['none', 'No fill'],
  ['solid', 'Solid fill'],
  ['gradient', 'Gradient fill'],
  ['pattern', 'Pattern fill'],
];

/** Gives each shape the kind of fill, in its own colours. */
function chooseType(type: FillType): void {
  // `replaceFill` clears the fields that aren't returned here, so whatever should survive the
  // change of kind must be named. Transparency isn't, and therefore starts afresh.
  replaceFill(({ color, gradient, pattern }) => {
    if (type === 'none') return { type };
    // A shape coming from a gradient without a colour of its own takes the colour of the second
    // stop, and the theme reference is the last resort.
    if (type === 'solid') return { type, color: color ?? gradient?.stops[1]?.color ?? '@var' };
    if (type === 'gradient') return { type, gradient: gradient ?? firstGradient(color) };
    // A solid red fill becomes pattern 2 with red in front and white behind. The back colour is
    // set to white even if the old fill had another.
    return { type, pattern: pattern ?? 2, color: color ?? '@var', color2: '#ffffff' };
  });
}

/**
 * Picking a colour makes the selected shapes solid, even those that had no fill. Transparency is
 * more careful and passes over shapes without a fill, since there is nothing to see through.
 */
export function FillSection({ fill }: { fill: FillStyle }) {
  const { type, color, transparency = 0 } = fill;
  return (
    <FormatSection title="Fill">
      <RadioGroup value={type} options={TYPES} onChange={chooseType} />
      {type === 'solid' && (
        <>
          <ColorRow
            label="Color"
            value={color}
            onChange={(to, pace) => changeFill({ type: 'solid', color: to ?? '#ffffff' }, pace)}
          />
          <PercentRow
            label="Transparency"
            value={transparency}
            onChange={(to, pace) => changeFill(look => (look.type === 'none' ? undefined : { transparency: to }), pace)}
          />
        </>
      )}
      {type === 'pattern' && <PatternRows fill={fill} />}
      {type === 'gradient' && <GradientRows gradient={fill.gradient ?? firstGradient()} />}
    </FormatSection>
  );
}

// Patterns

const PATTERNS = Array.from({ length: 23 }, (_, i) => i + 2);

/**
 * Fills a small white rectangle with the repeated tile, so the button shows the pattern at its own
 * scale in dark grey instead of the shape's colours.
 */
function PatternPicture({ pattern }: { pattern: number }) {
  const { size, body } = patternTile(pattern);
  // Ids are shared by the whole page, so the number has to be part of it; otherwise the buttons
  // would all refer to one tile.
  const id = `fill-pattern-${pattern}`;
  return (
    <svg width={22} height={16} aria-hidden="true">
      <pattern id={id} width={size} height={size} patternUnits="userSpaceOnUse">
        {body.map(({ d, w = 1, fill }) => (
          <path key={d} d={d} fill={fill ? '#333' : 'none'} stroke={fill ? undefined : '#333'} stroke-width={w} />
        ))}
      </pattern>
      <rect width={22} height={16} fill="#fff" />
      <rect width={22} height={16} fill={`url(#${id})`} />
    </svg>
  );
}

/** Changes the fills that are patterns. */
const changePattern = (values: FillStyle, pace?: Pace) =>
  changeFill(({ type }) => (type === 'pattern' ? values : undefined), pace);

/**
 * A click in the grid turns the selected shapes into patterns, whatever fill they had. The two
 * colour rows go through `changePattern` and leave shapes with another kind of fill as they are.
 */
function PatternRows({ fill: { pattern = 2, color, color2 = '#ffffff' } }: { fill: FillStyle }) {
  return (
    <>
      <div class="pattern-grid">
        {PATTERNS.map(number => (
          <button
            type="button"
            key={number}
            title={`Pattern ${number}`}
            aria-label={`Pattern ${number}`}
            aria-pressed={number === pattern}
            onClick={() => changeFill({ type: 'pattern', pattern: number })}
          >
            <PatternPicture pattern={number} />
          </button>
        ))}
      </div>
      <ColorRow
        label="Foreground"
        value={color}
        onChange={(to, pace) => changePattern({ color: to ?? '#000000' }, pace)}
      />
      <ColorRow
        label="Background"
        value={color2}
        onChange={(to, pace) => changePattern({ color2: to ?? '#ffffff' }, pace)}
      />
    </>
  );
}

// Gradients

const KINDS: readonly Option<FillGradient['kind']>[] = [
  ['linear', 'Linear'],
  ['radial', 'Radial'],
  ['rect', 'Rectangular'],
  ['path', 'Path'],
];

/**
 * Where a gradient that isn't linear starts. Linear ones show an angle in place of this list.
 */
const DIRECTIONS: readonly Option<NonNullable<FillGradient['focus']>>[] = [
  ['center', 'From the center'],
  ['tl', 'From the top left corner'],
  ['tr', 'From the top right corner'],
  ['bl', 'From the bottom left corner'],
  ['br', 'From the bottom right corner'],
];

/** Changes the fills that are gradients, each over its own. */
const changeGradient = (change: (gradient: FillGradient) => Partial<FillGradient>, pace?: Pace) =>
  changeFill(({ type, gradient = firstGradient() }) => {
    // In a mixed selection, solid and empty fills must not pick up a gradient from an edit meant
    // for others.
    if (type !== 'gradient') return undefined;
    // The change lies over the shape's own gradient. `rotate` is taken out because it is handled
    // apart from the other fields.
    const { rotate, ...next } = { ...gradient, ...change(gradient) };
    // A missing `rotate` means that the gradient turns with the shape, so only false is stored.
    // Ticking the box again removes the field instead of writing true, and the gradient equals one
    // that was never changed.
    return { gradient: rotate === false ? { ...next, rotate } : next };
  }, pace);

/**
 * The function gets the stops of each shape separately, so shapes with different colours keep them
 * when one stop is edited.
 */
const changeStops = (change: (stops: Stops) => FillGradient['stops'], pace?: Pace) =>
  changeGradient(({ stops }) => ({ stops: change(stops) }), pace);

/**
 * Makes the selected shapes gradients, including those that had another fill.
 */
const choosePreset = (name: string) => {
  // A name that isn't in the list, such as that of the "Choose..." entry, leaves `preset`
  // undefined and nothing happens.
  const [, preset] = GRADIENT_PRESETS.find(([known]) => known === name) ?? [];
  // The preset lies over the gradient a shape has, so fields that the preset doesn't mention stay.
  if (preset) changeFill(({ gradient }) => ({ type: 'gradient', gradient: { ...gradient, ...preset } }));
};

/**
 * The preset list has a fixed value and so works as a menu: it doesn't tell which preset was used.
 * Removing a stop is blocked at two, the fewest that a gradient is left with here.
 */
function GradientRows({ gradient }: { gradient: FillGradient }) {
  const { kind, angle = 90, focus = 'center', rotate, stops } = gradient;
  // Theme references mean nothing to CSS and are resolved first. A stop at 0.5 becomes its colour
  // followed by 50%. The bar runs from left to right whatever the kind or angle, as it shows the
  // stops and not the fill itself.
  const shown = stops.map(({ pos, color }) => `${resolveColor(color, store.theme)} ${Math.round(pos * 100)}%`);
  return (
    <>
      <FormRow label="Preset gradients">
        <Select
          value=""
          options={[['', 'Choose...'], ...GRADIENT_PRESETS.map(([name]) => [name, name] as const)]}
          onChange={choosePreset}
          width="100%"
        />
      </FormRow>
      <FormRow label="Type">
        <Select value={kind} options={KINDS} onChange={to => changeGradient(() => ({ kind: to }))} width="100%" />
      </FormRow>
      {kind === 'linear' ? (
        <SliderRow
          label="Angle"
          value={angle}
          max={359}
          suffix="°"
          onChange={(to, pace) => changeGradient(() => ({ angle: to }), pace)}
        />
      ) : (
        <FormRow label="Direction">
          <Select
            value={focus}
            options={DIRECTIONS}
            onChange={to => changeGradient(() => ({ focus: to }))}
            width="100%"
          />
        </FormRow>
      )}
      <Checkbox
        label="Rotate with shape"
        checked={rotate !== false}
        onChange={on => changeGradient(() => ({ rotate: on }))}
      />
      <div class="gradient-bar" style={{ background: `linear-gradient(to right, ${shown.join(', ')})` }} />
      {stops.map(({ pos, color }, i) => (
        <StopRow key={i} number={i} pos={pos} color={color} isLast={stops.length <= 2} />
      ))}
      <AddStop onClick={() => changeStops(all => sortedStops([...all, { pos: 0.5, color: '@var+30' }]))} />
    </>
  );
}

export const AddStop = ({ onClick }: { onClick: () => void }) => (
  <button type="button" class="text-button" onClick={onClick}>
    Add gradient stop
  </button>
);

/**
 * `number` is the stop's place in the list, counted from 0, and is used to find the stop in each
 * selected shape. `isLast` means that no further stop can be removed, not that this one stands at
 * the end.
 */
function StopRow({ number, pos, color, isLast }: { number: number; pos: number; color: string; isLast: boolean }) {
  // Runs for text that `numberProblem` has accepted, which is what the non-null assertion relies
  // on.
  const move = (typed: string) => {
    // Both "35" and "35%" give 0.35.
    const pos = typedNumber(typed.replace('%', ''))! / 100;
    // The stop is changed first and the list sorted after, because `number` refers to the old
    // order. Moving a stop past its neighbour therefore makes this row show the neighbour.
    changeStops(stops => sortedStops(withStop(stops, number, { pos })));
  };
  return (
    <div class="stop-row">
      <FormatColor
        label={`Color of stop ${number + 1}`}
        value={color}
        onChange={(to, pace) => changeStops(stops => withStop(stops, number, { color: to ?? '#ffffff' }), pace)}
      />
      <span>Pos</span>
      <EntryField
        text={String(Math.round(pos * 100))}
        problemOf={typed => numberProblem(typed.replace('%', ''), { min: 0, max: 100 })}
        onEnter={move}
        label={`Position of stop ${number + 1}`}
      />
      <span class="suffix">%</span>
      <IconButton
        icon="x"
        tip="Remove stop"
        disabled={isLast}
        onClick={() => changeStops(stops => withoutStop(stops, number))}
      />
    </div>
  );
}
