/*
 * Edits a list of field definitions, either of the selected shapes or of one data set when its id
 * is passed. Edits stay in the dialog's state until OK, and each item remembers the key its field
 * had at the start. For shapes, defineFields uses those old keys to carry values and formulas over
 * to new names; for a set, just the fields are stored and the list of sets opens again. The form
 * shows the field at one place in the list, so adding, deleting and moving set the list and the
 * place together.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { isEqual } from '../../core/equal.ts';
import { store } from '../../core/store/store.ts';
import type { DataField, DataType } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, Select } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { captionOf, fieldKey } from '../fields.ts';
import { DataFieldInput } from './data-field-input.tsx';
import { changedField, type DefinedField, defined, defineFields, newField } from './field-list.ts';
import { SHAPE_DATA_TYPES, typeLabel } from './field-types.ts';
import './shape-data.css';

/** Defines the fields of the selected shapes, or of a named set. */
function DefineShapeData({ set: setId }: { set?: string }) {
  // Held from the opening on, so OK reaches the shapes that were selected then. Their order
  // matters: defineFields gives the first one the values typed here, while the others keep their
  // own.
  const [ids] = useState(store.sel);
  const set = setId ? store.doc.dataSets?.find(({ id }) => id === setId) : undefined;
  // The starting fields let OK tell a deleted field from one that only another shape has. If Cost
  // is deleted here, a shape with Cost and Own loses Cost and keeps Own.
  const [before] = useState<readonly DataField[]>(() => (set ? set.fields : (store.primary?.data ?? [])));
  const [list, setList] = useState<DefinedField[]>(() => defined(before));
  const [at, setAt] = useState(0);
  const form = useRef<HTMLDivElement>(null);
  // A count and not a flag, so that each press of New runs the effect below again. At 0, on
  // opening, no text is selected.
  const [added, setAdded] = useState(0);
  useLayoutEffect(() => {
    // What is typed next is how the new field is called.
    if (added > 0) form.current?.querySelector('input')?.select();
  }, [added]);
  // This return has to stay below the hooks, which must run in the same order at each render.
  if (!set && ids.length === 0) {
    return (
      <Dialog title="Define Shape Data" noOk>
        <p>Select a shape first.</p>
      </Dialog>
    );
  }

  // Undefined when the list is empty; the form then shows a hint, and Delete, Up and Down are
  // disabled.
  const current = list[at];
  // Replaces the field but leaves the item's old key alone, so a field renamed several times can
  // still be traced to its start.
  const change = (changes: Partial<DataField>) =>
    setList(list.map((item, i) => (i === at ? { ...item, field: changedField(item.field, changes) } : item)));
  const add = () => {
    setList([...list, newField(list)]);
    // The list of this render does not have the new item yet, so its length is the new item's
    // place: with three fields, place 3.
    setAt(list.length);
    setAdded(added + 1);
  };
  const remove = () => {
    setList(list.filter((_, i) => i !== at));
    // The field before the deleted one becomes current, or the new first one when place 0 was
    // deleted.
    setAt(Math.max(0, at - 1));
  };
  // The place plus the step must lie within the list; Up and Down are disabled at its ends for
  // that.
  const move = (by: -1 | 1) => {
    const next = [...list];
    [next[at], next[at + by]] = [next[at + by]!, next[at]!];
    setList(next);
    setAt(at + by);
  };
  const keep = () => {
    const fields = list.map(({ field }) => field);
    if (set) {
      // Works by identity, so set has to be the very object in the store's list and not a copy.
      const place = store.doc.dataSets!.indexOf(set);
      // Without a difference nothing is executed, but the list of sets opens either way.
      if (!isEqual(fields, set.fields)) {
        store.execDoc('Define Shape Data Set', doc => {
          doc.dataSets![place]!.fields = fields;
        });
      }
      store.openDialog('shapeDataSets');
      return;
    }
    // Needs no such check here, because defineFields skips shapes whose fields are equal already.
    store.exec('Define Shape Data', (doc, page) => defineFields(doc, page, ids, list, before));
  };

  return (
    <Dialog
      title={set ? `Define Shape Data Set: ${set.name}` : 'Define Shape Data'}
      width={560}
      onOk={keep}
      testid="define-data"
    >
      <div class="define-data">
        <div ref={form} class="pane-form">
          {current ? (
            <FieldEditor key={at} field={current.field} onChange={change} />
          ) : (
            <p>No shape data yet. Click New to add a field.</p>
          )}
        </div>
        <div>
          <ListBox
            options={list.map(({ field }, i) => [i, `${captionOf(field)} · ${typeLabel(field.type)}`] as const)}
            value={at}
            onChange={setAt}
            height={220}
            label="Fields"
          />
          <div class="pane-buttons">
            <button type="button" class="button" onClick={add}>
              New
            </button>
            <button type="button" class="button" disabled={!current} onClick={remove}>
              Delete
            </button>
            <button type="button" class="button" disabled={!current || at === 0} onClick={() => move(-1)}>
              Up
            </button>
            <button type="button" class="button" disabled={!current || at === list.length - 1} onClick={() => move(1)}>
              Down
            </button>
          </div>
        </div>
      </div>
    </Dialog>
  );
}

/**
 * Keeps no state of its own and reports each edit as a partial field. The defaults serve the
 * inputs only; changedField takes optional properties away again when they are emptied or switched
 * off. A typed name goes through fieldKey before it becomes the key.
 */
function FieldEditor({ field, onChange }: { field: DataField; onChange: (change: Partial<DataField>) => void }) {
  const { key, label, type, format = '', prompt = '', sort = '', ask = false, hidden = false } = field;
  const hasChoices = type === 'list' || type === 'varlist';
  // One text input whose callback turns the typed text into the property it changes.
  const text = (value: string, change: (text: string) => Partial<DataField>, testid: string) => (
    <TextField value={value} onChange={typed => onChange(change(typed))} width="100%" testid={testid} />
  );
  return (
    <>
      <FormRow label="Label">{text(label, label => ({ label }), 'field-label')}</FormRow>
      <FormRow label="Name">{text(key, typed => ({ key: fieldKey(typed) }), 'field-name')}</FormRow>
      <FormRow label="Type">
        <Select<DataType> value={type} options={SHAPE_DATA_TYPES} onChange={type => onChange({ type })} width="100%" />
      </FormRow>
      <FormRow label={hasChoices ? 'Format (items separated by ;)' : 'Format'}>
        {text(format, format => ({ format }), 'field-format')}
      </FormRow>
      <FormRow label="Value">
        <DataFieldInput field={field} onChange={value => onChange({ value })} />
      </FormRow>
      <FormRow label="Prompt">{text(prompt, prompt => ({ prompt }), 'field-prompt')}</FormRow>
      <FormRow label="Sort key">{text(sort, sort => ({ sort }), 'field-sort')}</FormRow>
      <div>
        <Checkbox label="Ask on drop" checked={ask} onChange={ask => onChange({ ask })} />
      </div>
      <Checkbox label="Hidden" checked={hidden} onChange={hidden => onChange({ hidden })} />
    </>
  );
}

registerDialog('defineShapeData', DefineShapeData);
