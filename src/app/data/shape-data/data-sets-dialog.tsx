/*
 * Lets the user add, rename, delete and define the drawing's named field sets, and give the
 * checked ones to the selected shapes. The dialog keeps ids and a mode in its state and looks the
 * sets up again at each render, so the store stays the one source for them. Changes to a set go
 * through store.execDoc, while Apply hands the selection and the checked ids to applyDataSets. A
 * set added as new is stored first and then opened by its id in the define dialog, which comes
 * back here on OK.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { DataField, DataSet } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { NameEntry } from '../name-entry.tsx';
import { applyDataSets } from './data-sets.ts';
import './shape-data.css';

/**
 * One shared array, so that a drawing without sets gives the same reference at each render.
 */
const NONE: DataSet[] = [];

/**
 * The random number in base 36 begins with "0.", which the slice drops; up to seven characters
 * after it are kept.
 */
const newSetId = () => `ds${Math.random().toString(36).slice(2, 9)}`;

/** Keeps named lists of fields in the drawing, and gives them to shapes. */
function ShapeDataSets() {
  const sets = useStoreValue(({ doc }) => doc.dataSets) ?? NONE;
  const selected = useStoreValue(store => store.sel);
  const [checked, setChecked] = useState<readonly string[]>([]);
  // The first set is current on opening. The initial value counts for the first render only, so
  // later changes of the list do not move the choice.
  const [currentId, setCurrentId] = useState<string | undefined>(sets[0]?.id);
  const [mode, setMode] = useState<'add' | 'rename' | undefined>();
  // Undefined when nothing is current or the set is gone. Define, Rename and Delete are disabled
  // then, which is what the current! in the handlers relies on.
  const current = sets.find(({ id }) => id === currentId);
  // Deleting a set does not uncheck it, so ids without a set are left out here. With a and b
  // checked and b deleted, chosen is [a], and Apply is enabled by that count.
  const chosen = checked.filter(id => sets.some(set => set.id === id));

  const rename = (name: string) => {
    // The place is found by object identity in the rendered list before the change runs; the
    // change then reaches the set by that place.
    const at = sets.indexOf(current!);
    store.execDoc('Rename Shape Data Set', doc => {
      doc.dataSets![at]!.name = name;
    });
  };
  const remove = () => {
    const at = sets.indexOf(current!);
    store.execDoc('Delete Shape Data Set', doc => doc.dataSets!.splice(at, 1));
    // The deleted id is cleared, so the buttons that need a current set stay disabled until
    // another row is clicked.
    setCurrentId(undefined);
  };
  // The order of checking does not matter later, as applyDataSets goes through the sets in the
  // drawing's order.
  const toggle = (id: string) =>
    setChecked(checked.includes(id) ? checked.filter(other => other !== id) : [...checked, id]);
  const add = (set: DataSet, isToBeDefined: boolean) => {
    store.execDoc('New Shape Data Set', doc => {
      // A drawing may have no list at all until its first set is added.
      if (doc.dataSets) doc.dataSets.push(set);
      else doc.dataSets = [set];
    });
    setMode(undefined);
    setCurrentId(set.id);
    // Must come after the set is stored, because the define dialog looks it up by id in store.doc.
    if (isToBeDefined) store.openDialog('defineShapeData', { set: set.id });
  };

  return (
    <Dialog title="Shape Data Sets" width={520} noOk cancelLabel="Close" testid="data-sets">
      <p>Check the sets to give to the selected shapes ({selected.length} selected).</p>
      {sets.length === 0 && <p class="pane-hint">No shape data sets yet. Click Add to make one.</p>}
      {sets.length > 0 && (
        <ul class="check-list">
          {sets.map(({ id, name, fields }) => (
            <li key={id} aria-current={id === currentId}>
              <span class="choice">
                <input type="checkbox" aria-label={name} checked={checked.includes(id)} onChange={() => toggle(id)} />
              </span>
              {mode === 'rename' && id === currentId ? (
                <NameEntry name={name} onEnter={rename} onDone={() => setMode(undefined)} />
              ) : (
                <button type="button" onClick={() => setCurrentId(id)}>
                  {name} · {fields.length} {fields.length === 1 ? 'field' : 'fields'}
                </button>
              )}
            </li>
          ))}
        </ul>
      )}
      {mode === 'add' ? (
        <AddSet sets={sets} onAdd={add} onCancel={() => setMode(undefined)} />
      ) : (
        <div class="pane-buttons">
          <button type="button" class="button" onClick={() => setMode('add')}>
            Add...
          </button>
          <button
            type="button"
            class="button"
            disabled={!current}
            onClick={() => store.openDialog('defineShapeData', { set: currentId })}
          >
            Define...
          </button>
          <button type="button" class="button" disabled={!current} onClick={() => setMode('rename')}>
            Rename
          </button>
          <button type="button" class="button" disabled={!current} onClick={remove}>
            Delete
          </button>
          <button
            type="button"
            class="button primary"
            disabled={chosen.length === 0 || selected.length === 0}
            onClick={() => applyDataSets(selected, chosen)}
          >
            Apply
          </button>
        </div>
      )}
    </Dialog>
  );
}

/**
 * The compiler demands an entry for each of these in the record of fields below, but not in the
 * radio options, which have to be extended by hand.
 */
type Origin = 'new' | 'shape' | 'copy';

interface AddSetProps {
  sets: readonly DataSet[];
  /**
   * The flag is true for a set that starts without fields, which tells the owner to go on to
   * defining them.
   */
  onAdd: (set: DataSet, isToBeDefined: boolean) => void;
  onCancel: () => void;
}

/** Asks what a new set is made from. */
function AddSet({ sets, onAdd, onCancel }: AddSetProps) {
  // With two sets this is "Data Set 3". It also stands in for a name left blank; sets are told
  // apart by id, so names need not differ.
  const proposed = `Data Set ${sets.length + 1}`;
  const own = store.primary?.data ?? [];
  const [name, setName] = useState(proposed);
  const [origin, setOrigin] = useState<Origin>(own.length > 0 ? 'shape' : 'new');
  const [copied, setCopied] = useState(sets[0]?.id);
  // Undefined means that an origin has nothing to offer and disables OK. The empty list of 'new'
  // is truthy, so it passes the same check.
  const fields: Record<Origin, readonly DataField[] | undefined> = {
    new: [],
    shape: own.length > 0 ? own : undefined,
    copy: sets.find(({ id }) => id === copied)?.fields,
  };
  const chosen = fields[origin];
  const ok = () => {
    // Enter in the name field calls this too, so the disabled button alone would not stop it.
    if (!chosen) return;
    // The fields are copied deeply, so that the new set shares no field objects with the shape or
    // set they came from.
    onAdd({ id: newSetId(), name: name.trim() || proposed, fields: deepCopy([...chosen]) }, origin === 'new');
  };
  return (
    <>
      <FormRow label="Name">
        <TextField value={name} onChange={setName} onEnter={ok} width="100%" autofocus testid="set-name" />
      </FormRow>
      <RadioGroup<Origin>
        value={origin}
        options={[
          ['new', 'Create a new set'],
          ['shape', 'Create a new set from the selected shape'],
          ['copy', 'Create a new set copied from another set'],
        ]}
        onChange={setOrigin}
      />
      {origin === 'copy' && (
        <FormRow label="Copy">
          <Select
            value={copied}
            options={sets.map(({ id, name }) => [id, name] as const)}
            onChange={setCopied}
            width="100%"
          />
        </FormRow>
      )}
      <div class="pane-buttons">
        <button type="button" class="button primary" disabled={!chosen} onClick={ok}>
          OK
        </button>
        <button type="button" class="button" onClick={onCancel}>
          Cancel
        </button>
      </div>
    </>
  );
}

registerDialog('shapeDataSets', ShapeDataSets);
