/*
 * Draws the colour part of a menu: swatches of theme, standard and recent colours, then entries
 * for no colour, a colour dialog, the browser's eyedropper and the caller's own actions. Swatches,
 * the no-colour entry, the dialog and the eyedropper all end in one `pick`, which notes the
 * colour, closes the menu and then calls `onPick`. Values stay `ColorRef`s on this way; they are
 * resolved against the store's theme just for display. Callers get the grid through `colorMenu`,
 * which wraps it in a menu item and leaves `more` at its default, on.
 */
import { store } from '../core/store/store.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef, MenuItem } from '../core/types/index.ts';
import './color-grid.css';
import { openDialogOver } from './dialog-stack.ts';
import { Icon } from './icon.tsx';
import { closeMenu } from './menu-state.ts';
import { noteColor, recentColors, STANDARD_COLORS, spokenColor, THEME_COLOR_COLUMNS, tintsOf } from './theme-colors.ts';

export interface ColorGridExtra {
  icon: string;
  label: string;
  action: () => void;
}

/** Gets a colour, or null for no colour. */
export type PickColor = (color: ColorRef | null) => void;

export interface ColorGridProps {
  onPick: PickColor;
  /** Offers no colour. */
  none?: boolean;
  noneLabel?: string;
  /** Offers any colour. */
  more?: boolean;
  /** The present colour, "#rrggbb". */
  current?: string;
  /** Shows any colour while it is being chosen, or null for the one from before. */
  onTry?: PickColor;
  /**
   * The entries are keyed by `label`, so no two of them may share one.
   */
  extra?: readonly ColorGridExtra[];
}

interface EyeDropperWindow {
  EyeDropper?: new () => { open(): Promise<{ sRGBHex: string }> };
}

/** The colours of a menu: the theme's with their tints, the standard ones, and those picked before. */
function ColorGrid(props: ColorGridProps) {
  const { onPick, none, noneLabel = 'No Color', more = true, extra = [], current, onTry } = props;
  const { theme } = store;
  // The menu is closed before `onPick` runs, so a menu that `onPick` opens stays open.
  const pick = (color: ColorRef | null) => {
    noteColor(color);
    closeMenu();
    onPick(color);
  };
  // The value is also the key, so a row must not hold a colour twice. A "#" colour shows its code
  // as the tooltip, while the spoken name is still given to screen readers.
  const swatch = (value: ColorRef) => (
    <button
      type="button"
      role="menuitem"
      key={value}
      class="swatch"
      title={value.startsWith('#') ? value : spokenColor(value, theme)}
      aria-label={spokenColor(value, theme)}
      tabIndex={-1}
      style={{ '--swatch': resolveColor(value, theme) }}
      onClick={() => pick(value)}
    />
  );
  // Undefined in browsers without the API. The entry isn't drawn then, which is what makes the `!`
  // in `dropper` hold.
  const { EyeDropper } = window as EyeDropperWindow;
  // The menu goes first so that it doesn't cover the colours to be picked. `open` rejects when the
  // user cancels; that becomes null here, and nothing is picked or noted.
  const dropper = async () => {
    closeMenu();
    const picked = await new EyeDropper!().open().catch(() => null);
    if (picked) pick(picked.sRGBHex);
  };
  return (
    <div class="color-grid">
      <div class="menu-header">Theme Colors</div>
      <div class="swatch-columns" role="group" aria-label="Theme Colors">
        {THEME_COLOR_COLUMNS.map(([slot]) => (
          <div key={slot} class="swatch-column">
            {tintsOf(slot).map(swatch)}
          </div>
        ))}
      </div>
      <div class="menu-header">Standard Colors</div>
      <div class="swatch-row" role="group" aria-label="Standard Colors">
        {STANDARD_COLORS.map(swatch)}
      </div>
      {recentColors.length > 0 && (
        <>
          <div class="menu-header">Recent Colors</div>
          <div class="swatch-row" role="group" aria-label="Recent Colors">
            {recentColors.map(swatch)}
          </div>
        </>
      )}
      {(none || more || extra.length > 0) && <hr class="menu-sep" />}
      {none && <Entry icon="x" label={noneLabel} action={() => pick(null)} />}
      {more && (
        <Entry
          icon="palette"
          label="More Colors..."
          testid="more-colors"
          action={() => {
            closeMenu();
            // Hands on `pick` and not `onPick`, so that a colour from the dialog is noted like one
            // from a swatch.
            openDialogOver('moreColors', { onPick: pick, current, onTry });
          }}
        />
      )}
      {more && EyeDropper && <Entry icon="pipette" label="Eyedropper" action={dropper} />}
      {extra.map(({ icon, label, action }) => (
        <Entry
          key={label}
          icon={icon}
          label={label}
          action={() => {
            closeMenu();
            action();
          }}
        />
      ))}
    </div>
  );
}

function Entry({ icon, label, testid, action }: ColorGridExtra & { testid?: string }) {
  return (
    <button type="button" role="menuitem" class="menu-button" tabIndex={-1} data-testid={testid} onClick={action}>
      <Icon name={icon} />
      {label}
    </button>
  );
}

/** Menu entries that draw a colour grid; the caller's own entries may follow. */
export const colorMenu = (onPick: PickColor, options: Omit<ColorGridProps, 'onPick' | 'more'> = {}): MenuItem[] => [
  { render: () => <ColorGrid onPick={onPick} {...options} /> },
];
