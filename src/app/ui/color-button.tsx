import { store } from '../core/store/store.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef } from '../core/types/index.ts';
import './color-grid.css';
import { colorMenu, type PickColor } from './color-grid.tsx';
import { useFieldName } from './field-name.ts';
import { Icon } from './icon.tsx';
import { openMenu } from './menu-state.ts';

export interface ColorButtonProps {
  value: ColorRef | null | undefined;
  onPick: PickColor;
  /** Offers no colour. */
  none?: boolean;
  title?: string;
  disabled?: boolean;
  testid?: string;
}

/** Shows a colour and lets the user pick another. */
export function ColorButton({ value, onPick, none, title, disabled, testid }: ColorButtonProps) {
  return (
    <button
      type="button"
      class="color-button"
      title={title}
      disabled={disabled}
      aria-haspopup="menu"
      data-testid={testid}
      onClick={event => openMenu(colorMenu(onPick, { none }), event.currentTarget.getBoundingClientRect())}
      {...useFieldName(title)}
    >
      {value ? <span class="color-chip" style={{ '--swatch': resolveColor(value, store.theme) }} /> : 'None'}
      <Icon name="chevronDown" size={10} />
    </button>
  );
}
