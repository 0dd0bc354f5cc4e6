import type { ComponentChildren } from 'preact';
import { useStoreValue } from '../../core/store/use-store.ts';
import { runByName } from '../../shell/ribbon/choices.ts';
import { enabled } from '../../ui/commands.ts';
import { shownKeys } from '../../ui/shown-keys.ts';

/** A key, or several that are pressed together. */
export const KeyChip = ({ k }: { k: string }) => <kbd>{shownKeys(k)}</kbd>;

/** Runs a command; one that needs a choice offers it here. */
export function CommandLink({ cmd, children }: { cmd: string; children: ComponentChildren }) {
  const disabled = useStoreValue(() => !enabled(cmd));
  return (
    <button
      type="button"
      class="link"
      disabled={disabled}
      title={
        disabled ? 'This works once there is something for it in the drawing, such as a selected shape.' : undefined
      }
      onClick={event => runByName(cmd, event.currentTarget.getBoundingClientRect())}
    >
      {children}
    </button>
  );
}
