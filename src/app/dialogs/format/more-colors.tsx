/*
 * Offers a colour from a palette or from typed RGB, HSL and hex values, and hands the result to
 * whoever opened the dialog. Both tabs report to one shared text, from which the usable colour is
 * derived by readHex on each render. Readable choices are passed to onTry while the dialog is
 * open, and onPick gets the final one from OK or a double click.
 */
import { useContext, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { closeDialog, ThisDialog } from '../../ui/dialog-stack.ts';
import { unreadable } from '../../ui/field-problem.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { FormRow, TabStrip } from '../../ui/form-controls.tsx';
import { type Channels, fromHsl, fromRgb, PALETTE, PALETTE_ROW, readHex, toHsl, toRgb } from './hsl.ts';
import './more-colors.css';

const TABS = [
  ['standard', 'Standard'],
  ['custom', 'Custom'],
] as const;

interface MoreColorsProps {
  /** Gets "#rrggbb". */
  onPick: (color: string) => void;
  /** Shows a colour while it is being chosen; null when none is chosen after all. */
  onTry?: (color: string | null) => void;
  /**
   * The colour to start from; without it no "Current" chip is drawn.
   */
  current?: string;
}

function MoreColors({ onPick, onTry, current }: MoreColorsProps) {
  const dialog = useContext(ThisDialog);
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('standard');
  // Holds the text exactly as typed, which may be no colour at all for a while. It is kept apart
  // from the value so that the hex field does not rewrite half-typed input.
  const [text, setText] = useState(current ?? '#4472c4');
  // Measured once at opening, and just when colours are tried out on something, so the place given
  // to the dialog does not change with later renders.
  const [beside] = useState(() => (onTry ? store.selectionBounds() : undefined));
  const value = readHex(text);
  // Unreadable text is stored but not tried out: typing "#44" on the way to a full colour leaves
  // the last tried one in place.
  const choose = (next: string) => {
    setText(next);
    const color = readHex(next);
    if (color) onTry?.(color);
  };
  // Returns false without calling onPick while the text is no colour.
  const ok = () => {
    if (!value) return false;
    onPick(value);
  };
  // Serves the double click in the palette, which has a complete colour at hand and so needs
  // neither the text nor OK. It closes this very dialog through its context.
  const pick = (color: string) => {
    onPick(color);
    closeDialog(dialog);
  };
  return (
    <Dialog title="Colors" width={440} onOk={ok} onCancel={() => onTry?.(null)} beside={beside}>
      <TabStrip tabs={TABS} value={tab} onChange={setTab} />
      <div class="more-colors">
        {tab === 'standard' && <Palette value={value} onChoose={choose} onPick={pick} />}
        {tab === 'custom' && <Custom text={text} value={value} onChange={choose} />}
      </div>
      <div class="new-and-current">
        <Chip label="New" color={value} />
        {current && <Chip label="Current" color={current} />}
      </div>
    </Dialog>
  );
}

const Chip = ({ label, color }: { label: string; color: string | undefined }) => (
  <div>
    {label}
    <span title={color} style={{ '--swatch': color ?? 'transparent' }} />
  </div>
);

interface PaletteProps {
  value: string | undefined;
  onChoose: (color: string) => void;
  onPick: (color: string) => void;
}

/** The arrow keys go from one colour to the next. */
function Palette({ value, onChoose, onPick }: PaletteProps) {
  // Becomes -1 when the text is unreadable or the colour is not in the palette. The first swatch
  // then takes the tab stop, so the group can still be reached by keyboard.
  const chosen = PALETTE.indexOf(value ?? '');
  const onKeyDown = (event: KeyboardEvent) => {
    // Left and right move by 1, up and down by a row of 14: down from swatch 20 leads to 34, up
    // leads to 6. Other keys give undefined and keep their usual effect.
    const step = { ArrowRight: 1, ArrowLeft: -1, ArrowDown: PALETTE_ROW, ArrowUp: -PALETTE_ROW }[event.key];
    if (!step) return;
    event.preventDefault();
    // The buttons stand in the order of PALETTE, so an index among them is also an index into the
    // colours.
    const swatches = [...(event.currentTarget as Element).querySelectorAll('button')];
    const to = swatches.indexOf(event.target as HTMLButtonElement) + step;
    // Steps over either end are ignored: up from swatch 6 would be -8. Right from 13, the end of
    // the first row, goes on to 14 in the second.
    if (!swatches[to]) return;
    swatches[to].focus();
    onChoose(PALETTE[to]!);
  };
  return (
    <div class="palette" role="group" aria-label="Colors" onKeyDown={onKeyDown}>
      {PALETTE.map((color, i) => (
        <button
          type="button"
          key={i}
          class="swatch"
          title={color}
          aria-label={color}
          aria-pressed={i === chosen}
          tabIndex={i === Math.max(chosen, 0) ? 0 : -1}
          style={{ '--swatch': color }}
          onClick={() => onChoose(color)}
          onDblClick={() => onPick(color)}
        />
      ))}
    </div>
  );
}

interface CustomProps {
  text: string;
  value: string | undefined;
  onChange: (text: string) => void;
}

/**
 * Gives a new triple with one channel replaced. The cast is needed because map loses the fixed
 * length of three.
 */
const withChannel = (channels: Channels, at: number, value: number) =>
  channels.map((old, i) => (i === at ? value : old)) as unknown as Channels;

function Custom({ text, value, onChange }: CustomProps) {
  // A grey has no hue of its own: what was entered stays while it gives the colour.
  const [entered, setEntered] = useState<Channels | null>(null);
  // Black stands in for unreadable text, so the channels have numbers to show; changing one of
  // them then starts from black.
  const shown = value ?? '#000000';
  const rgb = toRgb(shown);
  // For #808080 toHsl gives 0, 0, 128. Entering a hue of 100 makes 100, 0, 128, which is still
  // #808080, so the 100 is kept on show instead of falling back to 0. Once the colour comes out
  // different by another field, the entered triple no longer matches and toHsl takes over.
  const hsl = entered && fromHsl(entered) === shown ? entered : toHsl(shown);
  // The triple has to be remembered as well as reported, because the parent receives just the hex
  // colour, which cannot carry the hue of a grey.
  const setHsl = (at: number, part: number) => {
    const next = withChannel(hsl, at, part);
    setEntered(next);
    onChange(fromHsl(next));
  };
  const field = (label: string, part: number, set: (to: number) => void) => (
    <>
      <span>{label}</span>
      <NumberField label={label} value={part} min={0} max={255} onChange={set} />
    </>
  );
  return (
    <>
      <div class="color-channels">
        <input type="color" aria-label="Color" value={shown} onInput={event => onChange(event.currentTarget.value)} />
        <h3>RGB</h3>
        <h3>HSL</h3>
        {(['Red', 'Green', 'Blue'] as const).map((name, at) => (
          <>
            {field(name, rgb[at]!, to => onChange(fromRgb(withChannel(rgb, at, to))))}
            {field(['Hue', 'Sat', 'Lum'][at]!, hsl[at]!, to => setHsl(at, to))}
          </>
        ))}
      </div>
      <FormRow label="Hex">
        <TextField
          value={text}
          width={100}
          onChange={onChange}
          problem={value === undefined ? unreadable(text, 'color') : undefined}
        />
      </FormRow>
    </>
  );
}

registerDialog('moreColors', MoreColors, { keepsTyping: true });
