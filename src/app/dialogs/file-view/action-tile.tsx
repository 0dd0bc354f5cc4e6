import { enabled, run } from '../../ui/commands.ts';
import { Icon } from '../../ui/icon.tsx';

interface Props {
  icon: string;
  title: string;
  text?: string;
  /** The command that a click runs, unless `onClick` is given. */
  command?: string;
  arg?: unknown;
  onClick?: () => unknown;
  disabled?: boolean;
}

/** A wide button that says what it does. */
export function ActionTile({ icon, title, text, command, arg, onClick, disabled }: Props) {
  return (
    <button
      type="button"
      class="action-tile"
      disabled={disabled ?? (command !== undefined && !enabled(command))}
      onClick={onClick ?? (() => run(command!, arg))}
    >
      <Icon name={icon} size={24} />
      <span>
        <b>{title}</b>
        {text && <br />}
        {text && <span class="tile-text">{text}</span>}
      </span>
    </button>
  );
}
