import { useId } from 'preact/hooks';
import { store } from '../core/store/store.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef } from '../core/types/index.ts';
import './color-grid.css';
import { colorMenu, type PickColor } from './color-grid.tsx';
import { useFieldName } from './field-name.ts';
import { Icon } from './icon.tsx';
import { openMenu } from './menu-state.ts';
import { spokenColor } from './theme-colors.ts';

export interface ColorButtonProps {
  value: ColorRef | null | undefined;
  onPick: PickColor;
  /** Shows a colour that is being chosen, or null for the one from before. */
  onTry?: PickColor;
  /** There are several colours: none is shown. */
  mixed?: boolean;
  /** Offers no colour. */
  none?: boolean;
  title?: string;
  disabled?: boolean;
  testid?: string;
}

/** Shows a colour and lets the user pick another. */
export function ColorButton(props: ColorButtonProps) {
  const { value, onPick, onTry, mixed, none, title, disabled, testid } = props;
  const current = value && !mixed ? resolveColor(value, store.theme) : undefined;
  const shown = mixed ? 'Several' : value ? spokenColor(value, store.theme) : 'None';
  const id = useId();
  const { 'aria-labelledby': caption } = useFieldName(title);
  return (
    <button
      type="button"
      class="color-button"
      title={title}
      disabled={disabled}
      aria-haspopup="menu"
      data-testid={testid}
      onClick={event =>
        openMenu(colorMenu(onPick, { none, current, onTry }), event.currentTarget.getBoundingClientRect())
      }
      // Its name, and the colour that it shows.
      {...(title ? { 'aria-label': `${title}: ${shown}` } : { 'aria-labelledby': caption && `${caption} ${id}` })}
    >
      {current ? (
        <span id={id} class="color-chip" role="img" aria-label={shown} style={{ '--swatch': current }} />
      ) : (
        <span id={id}>{shown}</span>
      )}
      <Icon name="chevronDown" size={10} />
    </button>
  );
}
