/*
 * Shows the fields of one shape that are not hidden and takes new values for them. The shape is
 * the one passed by id or else the primary one, fixed on opening. Typed values stay as text in the
 * dialog's state until OK, when typedData converts those that changed.
 */
import { useState } from 'preact/hooks';
import { typedData } from '../../core/cells/typed-data.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { DataField, Doc, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow } from '../../ui/form-controls.tsx';
import { captionOf } from '../fields.ts';
import { DataFieldInput } from './data-field-input.tsx';

/** What the titles of windows about one shape call it. */
export const shapeTitle = (doc: Doc, shape: Shape): string => shape.name || masterOf(doc, shape)?.name || 'Shape';

/**
 * Has to be one shared array: keep compares by identity, and a fresh [] at each render would make
 * an untouched dialog look edited.
 */
const NONE: DataField[] = [];

/** Asks for the values of one shape's fields. */
function ShapeData({ id }: { id?: string }) {
  const [target] = useState(() => (id ? store.docPage.shapes[id] : store.primary));
  const given = target?.data ?? NONE;
  const [fields, setFields] = useState(given);
  if (!target) {
    return (
      <Dialog title="Shape Data" noOk>
        <p>Select a shape first.</p>
      </Dialog>
    );
  }
  const keep = () => {
    // An edit makes a new array, so the same one means nothing was typed. The shape may also have
    // left the page meanwhile.
    if (fields === given || !store.docPage.shapes[target.id]) return;
    store.exec('Shape Data', (_, page) => {
      // Fields not edited are still the same objects and are stored untouched, without a
      // conversion.
      page.shapes[target.id]!.data = fields.map((field, at) =>
        field === given[at] ? field : { ...field, value: typedData(field, field.value) },
      );
    });
  };
  // Entries are stored first, so that the definitions start from them. Selecting the shape matters
  // when it was passed by id, as defining works on the selection.
  const define = () => {
    keep();
    store.select([target.id]);
    run('defineShapeData');
  };
  const setValue = (at: number, value: string) =>
    setFields(fields.map((field, index) => (index === at ? { ...field, value } : field)));
  const prompt = fields.find(field => field.prompt)?.prompt;
  // Also true for an empty list, so a shape with no fields and one with only hidden fields show
  // the same hint.
  const isEmpty = fields.every(({ hidden }) => hidden);
  return (
    <Dialog
      title={`Shape Data - ${shapeTitle(store.doc, target)}`}
      width={460}
      onOk={keep}
      extra={
        <button type="button" class="button" onClick={define}>
          Define...
        </button>
      }
    >
      {isEmpty && <p>This shape has no shape data. Click Define... to add fields.</p>}
      {fields.map(
        (field, at) =>
          !field.hidden && (
            <FormRow key={field.key} label={captionOf(field)}>
              <DataFieldInput field={field} onChange={value => setValue(at, value)} />
            </FormRow>
          ),
      )}
      {prompt && <p class="pane-hint">{prompt}</p>}
    </Dialog>
  );
}

registerDialog('shapeData', ShapeData);
