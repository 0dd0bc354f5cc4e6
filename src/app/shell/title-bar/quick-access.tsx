/*
 * Draws the toolbar from the command ids in the user's settings, in their order there, and skips
 * ids that no command has. The buttons follow the store, so they turn on and off as commands
 * become able to run. A press hands the button's rectangle along with the command or the menu, to
 * say where on the screen it came from. Undo is drawn as a pair instead: one button for the last
 * step, one for a list of steps.
 */
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { C, enabled, run } from '../../ui/commands.ts';
import { Icon } from '../../ui/icon.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import { shownKeys } from '../../ui/shown-keys.ts';
import { runByName } from '../ribbon/choices.ts';
import { qatMenu } from './quick-access-menu.ts';

const under = (element: HTMLElement) => element.getBoundingClientRect();

/** The buttons that the user chose, at the left of the title bar. */
export function QuickAccess() {
  const chosen = useStoreValue(store => store.settings.qat);
  return (
    <div class="quick-access" role="toolbar" aria-label="Quick Access Toolbar">
      {chosen
        .filter(id => Object.hasOwn(C, id))
        .map(id => (id === 'undo' ? <UndoButton key={id} /> : <QuickButton key={id} id={id} />))}
      <button
        type="button"
        class="title-button slim"
        title="Customize Quick Access Toolbar"
        aria-label="Customize Quick Access Toolbar"
        data-testid="qat-customize"
        onClick={event => openMenu(qatMenu(), under(event.currentTarget))}
      >
        <Icon name="chevronDown" size={10} />
      </button>
    </div>
  );
}

function QuickButton({ id }: { id: string }) {
  // The lookup can't miss, because QuickAccess drops unknown ids before it makes a button. A
  // command without a label goes by its id.
  const { label = id, keys, icon = 'file', checked } = C[id]!;
  const title = keys ? `${label} (${keys})` : label;
  const disabled = useStoreValue(() => !enabled(id));
  // Undefined for a command without `checked`, which leaves `aria-pressed` off, so it isn't
  // announced as a switch.
  const on = useStoreValue(() => checked?.());
  return (
    <button
      type="button"
      class="title-button"
      title={title}
      aria-label={title}
      aria-pressed={on}
      disabled={disabled}
      data-testid={`qat-${id}`}
      onClick={event => runByName(id, under(event.currentTarget))}
    >
      <Icon name={icon} size={16} />
    </button>
  );
}

/** Undoes the last step, or as many as the user picks from the list. */
function UndoButton() {
  const last = useStoreValue(store => store.undoLabel);
  const disabled = useStoreValue(() => !enabled('undo'));
  const canUndo = useStoreValue(store => store.canUndo);
  const title = shownKeys(last ? `Undo ${last} (Ctrl+Z)` : 'Undo (Ctrl+Z)');
  // Called at the press, so the list is that of the moment. Labels come newest first and entry i
  // undoes i + 1 steps: of Four, Three, Two, One, choosing Two (i = 2) undoes three and leaves
  // One.
  const steps = () => store.undoLabels().map((label, i) => ({ label, action: () => store.undo(i + 1) }));
  return (
    <span class="title-split">
      <button
        type="button"
        class="title-button"
        title={title}
        aria-label={title}
        disabled={disabled}
        data-testid="qat-undo"
        onClick={() => run('undo')}
      >
        <Icon name="undo" size={16} />
      </button>
      <button
        type="button"
        class="title-button slim"
        title="Undo several steps"
        aria-label="Undo several steps"
        disabled={!canUndo}
        data-testid="qat-undo-drop"
        onClick={event => openMenu(steps(), under(event.currentTarget.parentElement!))}
      >
        <Icon name="chevronDown" size={10} />
      </button>
    </span>
  );
}
