/*
 * Provides the font and character tabs of the text dialog, along with the Percent field that other
 * tabs use too. Both tabs show the character style in `look` and send each change to `set` as a
 * partial style, so properties that weren't touched are not passed on. An undefined value means
 * that there is no single value to show, and the controls then appear blank or mixed. The sample
 * under the font tab is drawn from the same style, with defaults where a value is undefined.
 */
import { store } from '../../core/store/store.ts';
import { cssFontFamily } from '../../core/text/font-family.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle } from '../../core/types/index.ts';
import { luminance } from '../../lib/color.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { NumberField } from '../../ui/fields.tsx';
import { FontBox, FontSizeBox } from '../../ui/font-box.tsx';
import { Checkbox, FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import type { TextTabProps } from './text-look.ts';

/**
 * Bold and italic are two properties shown as one choice. The ids matter: FontTab reads both
 * properties back from them, "boldItalic" matching the test for "bold" at its start and for
 * "italic" at its end.
 */
const STYLES = [
  ['regular', 'Regular'],
  ['bold', 'Bold'],
  ['italic', 'Italic'],
  ['boldItalic', 'Bold Italic'],
] as const;

const CASES: readonly Option<NonNullable<CharStyle['caps']>>[] = [
  ['none', 'Normal'],
  ['all', 'All Caps'],
  ['initial', 'Initial Caps'],
  ['small', 'Small Caps'],
  ['lower', 'lowercase'],
];

const POSITIONS: readonly Option<NonNullable<CharStyle['pos']>>[] = [
  ['normal', 'Normal'],
  ['super', 'Superscript'],
  ['sub', 'Subscript'],
];

/**
 * The values are of mixed type, false and true besides "double", and go into the style as they
 * stand.
 */
const UNDERLINES: readonly Option<NonNullable<CharStyle['underline']>>[] = [
  [false, '(none)'],
  [true, 'Single'],
  ['double', 'Double'],
];

export function FontTab({ look: { char }, set }: TextTabProps) {
  const { font, size, caps, pos, underline, color, transparency, strike } = char;
  const setChar = (values: CharStyle) => set('char', values);
  return (
    <>
      <FormRow label="Font">
        <FontBox value={font} onPick={to => setChar({ font: to })} width={200} />
      </FormRow>
      <FormRow label="Style">
        <Select
          value={styleOf(char)}
          options={STYLES}
          onChange={style => setChar({ bold: /^bold/.test(style), italic: /italic$/i.test(style) })}
          width={200}
        />
      </FormRow>
      <FormRow label="Size">
        <FontSizeBox value={size} min={1} max={1638} onPick={to => setChar({ size: to })} />
      </FormRow>
      <FormRow label="Case">
        <Select value={caps} options={CASES} onChange={to => setChar({ caps: to })} width={200} />
      </FormRow>
      <FormRow label="Position">
        <Select value={pos} options={POSITIONS} onChange={to => setChar({ pos: to })} width={200} />
      </FormRow>
      <FormRow label="Underline">
        <Select value={underline} options={UNDERLINES} onChange={to => setChar({ underline: to })} width={200} />
      </FormRow>
      <FormRow label="Color">
        <ColorButton value={color} mixed={color === undefined} onPick={to => setChar({ color: to ?? '@dk1' })} />
      </FormRow>
      <FormRow label="Transparency">
        <Percent value={transparency} max={100} onChange={to => setChar({ transparency: to })} />
      </FormRow>
      <Checkbox label="Strikethrough" checked={strike ?? null} onChange={to => setChar({ strike: to })} />
      <div
        class={luminance(resolveColor(color, store.theme)) > 0.6 ? 'font-sample dark' : 'font-sample'}
        aria-hidden="true"
        style={sampleStyle(char)}
      >
        AaBbYyZz
      </div>
    </>
  );
}

function styleOf({ bold, italic }: CharStyle): (typeof STYLES)[number][0] | undefined {
  // If either property is undefined no entry fits, so the list shows none. Choosing one then sets
  // both properties.
  if (bold === undefined || italic === undefined) return undefined;
  if (bold) return italic ? 'boldItalic' : 'bold';
  return italic ? 'italic' : 'regular';
}

/**
 * In pixels. It keeps large fonts from stretching the dialog: sizes from about 23.3 points up look
 * the same in the sample.
 */
const LARGEST_SAMPLE = 28;

/**
 * Turns the style into CSS for the sample. A size of 10 gives 12px, while 40 would give 48px and
 * is cut to 28px. Sizes below 1 count as 1.
 */
function sampleStyle({ font, size = 12, bold, italic, underline, strike, color }: CharStyle) {
  // CSS takes these words in one property, so a double underline becomes "underline double". With
  // strikethrough on as well, the line through the text is doubled too, since the line style
  // applies to both.
  const lines = [underline && 'underline', strike && 'line-through', underline === 'double' && 'double'];
  return {
    fontFamily: cssFontFamily(font ?? store.theme.font),
    fontSize: `${Math.min(1.2 * Math.max(size, 1), LARGEST_SAMPLE)}px`,
    fontWeight: bold ? 'bold' : 'normal',
    fontStyle: italic ? 'italic' : 'normal',
    textDecoration: lines.filter(Boolean).join(' '),
    color: resolveColor(color, store.theme),
  };
}

interface PercentProps {
  /** A fraction. */
  value: number | undefined;
  /**
   * Gets a fraction again, not a percentage: 25 typed in the field arrives as 0.25.
   */
  onChange: (value: number) => void;
  /**
   * The limits and the step are in percent, unlike `value`: 25 to 400 allows fractions from 0.25
   * to 4.
   */
  min?: number;
  max: number;
  step?: number;
}

/** A fraction in percent. */
export const Percent = ({ value, onChange, min = 0, ...field }: PercentProps) => (
  <NumberField
    {...field}
    min={min}
    value={value === undefined ? undefined : Math.round(value * 100)}
    suffix="%"
    onChange={percent => onChange(percent / 100)}
  />
);

/**
 * An undefined highlight is shown as mixed. Unlike the font colour, which falls back to a theme
 * colour when nothing is picked, the highlight is passed on just as the button gives it.
 */
export function CharacterTab({ look: { char }, set }: TextTabProps) {
  const { spacing, highlight } = char;
  return (
    <>
      <FormRow label="Spacing">
        <NumberField value={spacing} step={0.5} suffix="pt" onChange={to => set('char', { spacing: to })} />
      </FormRow>
      <FormRow label="Highlight">
        <ColorButton
          value={highlight}
          mixed={highlight === undefined}
          none
          onPick={to => set('char', { highlight: to })}
        />
      </FormRow>
    </>
  );
}
