/*
 * Renders a group's name and, if the group names a launcher command, a small button that runs it.
 * The button is disabled while that command isn't enabled.
 */
import { useStoreValue } from '../../core/store/use-store.ts';
import { enabled, run } from '../../ui/commands.ts';
import { Icon } from '../../ui/icon.tsx';
import type { RibbonGroup } from './ribbon-tab.ts';

/** The name of a group below its controls, and the small button that opens its dialog. */
export function GroupCaption({ group }: { group: RibbonGroup }) {
  // The tip falls back to the caption: a group "Paragraph" without its own gets "Paragraph
  // options", which also serves as the button's accessible name.
  const { id, label, launcher, launcherTip = `${label} options` } = group;
  return (
    <div class="rb-caption">
      <span>{label}</span>
      {launcher && <Launcher id={id} command={launcher} tip={launcherTip} />}
    </div>
  );
}

function Launcher({ id, command, tip }: { id: string; command: string; tip: string }) {
  const disabled = useStoreValue(() => !enabled(command));
  return (
    <button
      type="button"
      class="rb-launcher"
      aria-label={tip}
      disabled={disabled}
      data-tip={tip}
      data-testid={`launch-${id}`}
      onClick={() => run(command)}
    >
      <Icon name="openDialog" size={10} />
    </button>
  );
}
