/*
 * Lets the user put together a colour set and applies it to the theme as one custom value. The set
 * starts as a copy of the current theme's colours or of a listed theme, each row replaces one
 * colour in it, and nothing outside the dialog changes before OK turns it into text.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { THEMES } from '../../core/theme/themes.ts';
import type { ThemeColors } from '../../core/types/index.ts';
import { changeTheme } from '../../shell/families/themes.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, Select } from '../../ui/form-controls.tsx';
import './theme-colors.css';

/** A colour set of one's own; files keep the keys in this order. */
interface ColorSet {
  name: string;
  dk2: string;
  lt2: string;
  accents: string[];
  hlink: string;
}

/**
 * Builds the object key by key, because JSON.stringify writes keys in the order in which they were
 * created; later spreads over existing keys keep that order. The accents are copied, so the set
 * does not share its array with the theme. A theme without a link colour gets the default one.
 */
const setOf = (name: string, { dk2, lt2, accents, hlink = '#0563c1' }: ThemeColors): ColorSet => ({
  name,
  dk2,
  lt2,
  accents: [...accents],
  hlink,
});

function CustomThemeColors() {
  const [colors, setColors] = useState(() => setOf('Custom 1', store.theme.colors));
  const [from, setFrom] = useState('');
  const { name, dk2, lt2, accents, hlink } = colors;
  // The change function returns only the part that differs, which is laid over the whole set. A
  // pick without a colour is ignored, and others are resolved against the current theme before
  // they are stored.
  const row = (label: string, value: string, change: (color: string) => Partial<ColorSet>) => (
    <FormRow key={label} label={label}>
      <ColorButton
        value={value}
        onPick={color => color && setColors({ ...colors, ...change(resolveColor(color, store.theme)) })}
      />
    </FormRow>
  );
  const start = (id: string) => {
    // The entry for the current colours matches no theme, so the lookup yields nothing and the
    // store's theme is used.
    const theme = THEMES.find(known => known.id === id);
    setFrom(id);
    // Keeps the name that was typed, but replaces every colour picked so far.
    setColors(setOf(name, theme?.colors ?? store.theme.colors));
  };
  // The set travels inside a string, as custom:{"name":"Custom 1",...}, and the variant goes back
  // to 0 with it.
  const ok = () =>
    changeTheme('Theme Colors', theme => ({ ...theme, colors: `custom:${JSON.stringify(colors)}`, variant: 0 }));
  return (
    <Dialog title="Create New Theme Colors" width={440} onOk={ok}>
      <FormRow label="Name">
        <TextField value={name} width="100%" onChange={to => setColors({ ...colors, name: to })} />
      </FormRow>
      <FormRow label="Start from">
        <Select
          value={from}
          options={[['', '(current)'], ...THEMES.map(theme => [theme.id, theme.name] as const)]}
          onChange={start}
          width="100%"
        />
      </FormRow>
      {row('Text/Background - Dark 2', dk2, color => ({ dk2: color }))}
      {row('Text/Background - Light 2', lt2, color => ({ lt2: color }))}
      {accents.map((accent, i) =>
        row(`Accent ${i + 1}`, accent, color => ({ accents: accents.map((old, at) => (at === i ? color : old)) })),
      )}
      {row('Hyperlink', hlink, color => ({ hlink: color }))}
      <div class="accent-row" aria-hidden="true">
        {accents.map((accent, i) => (
          <span key={i} style={{ '--swatch': accent }} />
        ))}
      </div>
    </Dialog>
  );
}

registerDialog('themeColors', CustomThemeColors);
