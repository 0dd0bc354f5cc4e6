/*
 * Offers a checkbox for each lock and gathers the user's answers in local state, apart from the
 * shapes themselves. The boxes start from the locks that the selected shapes have, and an answer
 * takes precedence over that. OK passes just the answers to the shapeProtection command, so a lock
 * that nobody touched is not part of the change.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { Protection, ProtectionKey } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, type Option } from '../../ui/form-controls.tsx';
import { SelectFirst } from '../select-first.tsx';
import './protect.css';

const LOCKS: readonly Option<ProtectionKey>[] = [
  ['width', 'Width'],
  ['height', 'Height'],
  ['aspect', 'Aspect ratio'],
  ['x', 'X position'],
  ['y', 'Y position'],
  ['rotate', 'Rotation'],
  ['begin', 'Begin point'],
  ['end', 'End point'],
  ['text', 'Text'],
  ['format', 'Format'],
  ['themeColors', 'From theme colors'],
  ['themeEffects', 'From theme effects'],
  ['delete', 'From deletion'],
  ['select', 'From selection'],
  ['group', 'From group formatting'],
  ['crop', 'Crop'],
  ['vertices', 'Handles'],
];

const all = (on: boolean): Protection => Object.fromEntries(LOCKS.map(([lock]) => [lock, on]));

/** Sets locks of the selected shapes; each keeps those that are left as they are. */
function ShapeProtection() {
  // The initial value counts at the first render alone, so the dialog keeps to the shapes that
  // were selected when it opened.
  const [shapes] = useState(store.selShapes);
  const [changes, setChanges] = useState<Protection>({});
  if (shapes.length === 0) return <SelectFirst title="Protection" width={420} />;
  const ok = () => {
    // With no answers no command runs at all.
    if (Object.keys(changes).length > 0) run('shapeProtection', changes);
  };
  return (
    <Dialog
      title="Protection"
      width={420}
      onOk={ok}
      extra={
        <>
          <button type="button" class="button" onClick={() => setChanges(all(true))}>
            All
          </button>
          <button type="button" class="button" onClick={() => setChanges(all(false))}>
            None
          </button>
        </>
      }
    >
      <p>Protect the selected shapes from:</p>
      <div class="locks">
        {LOCKS.map(([lock, label]) => {
          // A mixed selection gives null: with 1 of 3 shapes locked the box is neither on nor off,
          // with 3 of 3 it is on, with 0 it is off. An answer of false still wins, because ??
          // passes over null and undefined alone.
          const locked = shapes.filter(({ prot }) => prot?.[lock]).length;
          return (
            <Checkbox
              key={lock}
              label={label}
              checked={changes[lock] ?? (locked > 0 && locked < shapes.length ? null : locked > 0)}
              onChange={on => setChanges({ ...changes, [lock]: on })}
            />
          );
        })}
      </div>
    </Dialog>
  );
}

registerDialog('protection', ShapeProtection);
