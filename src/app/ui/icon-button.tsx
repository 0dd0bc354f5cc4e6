import { Icon } from './icon.tsx';

export interface IconButtonProps {
  icon: string;
  /** The tooltip, and the name for screen readers. */
  tip: string;
  onClick: (event: MouseEvent & { currentTarget: HTMLButtonElement }) => void;
  class?: string;
  disabled?: boolean;
  pressed?: boolean;
  testid?: string;
}

/** A small button of one icon, as in the header of a pane. */
export function IconButton({ icon, tip, onClick, class: extra, disabled, pressed, testid }: IconButtonProps) {
  return (
    <button
      type="button"
      class={extra ? `icon-button ${extra}` : 'icon-button'}
      title={tip}
      aria-label={tip}
      aria-pressed={pressed}
      disabled={disabled}
      data-testid={testid}
      onClick={onClick}
    >
      <Icon name={icon} size={14} />
    </button>
  );
}
