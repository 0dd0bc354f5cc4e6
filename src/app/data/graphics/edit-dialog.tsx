/*
 * Lets the user edit a copy of a data graphic and writes it to the document only on Apply. The
 * copy lives in component state, and the list, the buttons and the item editor replace it as a
 * whole through `setGraphic`. On Apply it is compared with the one found at opening, which decides
 * whether the definition is stored, whether shapes are given it, or both. All of that happens in
 * one `store.exec`.
 */
import { useMemo, useState } from 'preact/hooks';
import { isEqual } from '../../core/equal.ts';
import { withFields } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { DataGraphic, DataGraphicItem } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { captionsOf } from '../fields.ts';
import './graphics.css';
import { ItemEditor } from './item-editor.tsx';
import { renewLegends } from './legend.tsx';
import { newItem } from './quick-graphic.ts';
import { ITEM_KINDS } from './styles.ts';
import { changeFor, newGraphic, selectedForData, withoutGraphic } from './targets.ts';

interface EditGraphicProps {
  /** A new one when missing. */
  id?: string;
  /** For the selected shapes alone, which get the data graphic; without a selection also for those that show none. */
  give?: boolean;
}

const ADDED: readonly (readonly [kind: DataGraphicItem['kind'], label: string])[] = [
  ['text', '+ Text'],
  ['bar', '+ Bar'],
  ['icon', '+ Icon'],
  ['color', '+ Color'],
];

/** Edits what a data graphic shows. */
function EditDataGraphic({ id = '', give = false }: EditGraphicProps) {
  // Kept without a setter, so it stays as it was at opening, whatever the store does meanwhile. It
  // is undefined for a new data graphic.
  const [old] = useState<DataGraphic | undefined>(store.doc.dataGraphics[id]);
  const [graphic, setGraphic] = useState<DataGraphic>(() => old ?? newGraphic());
  const [at, setAt] = useState(0);
  // Collected once from the shapes of all pages, not again at each keystroke.
  const fields = useMemo(() => captionsOf(store.doc.pages.flatMap(({ shapes }) => Object.values(shapes))), []);
  const { name, items, hideText = false } = graphic;
  // Undefined when the list is empty; the editor and the delete button depend on that.
  const item = items[at];

  const setItems = (next: DataGraphicItem[]) => setGraphic({ ...graphic, items: next });
  const add = (kind: DataGraphicItem['kind']) => {
    setItems([...items, newItem(kind, fields[0] ?? '')]);
    // `items` is still the list from before the addition, so its length is the index of the new
    // item: after two items, 2.
    setAt(items.length);
  };
  const remove = () => {
    setItems(items.filter((_, i) => i !== at));
    // Selects the item before the deleted one. Deleting the first keeps index 0, which is then the
    // next item, or none.
    setAt(Math.max(0, at - 1));
  };
  const apply = () => {
    // A new data graphic counts as changed even if nothing was edited, since there is no old one
    // to equal.
    const isChanged = !isEqual(old, graphic);
    // Changing an existing one without `give` assigns it to no further shapes; those that have it
    // refer to it by id.
    const targets = give || !old ? withoutGraphic().filter(({ dg }) => dg !== graphic.id) : [];
    if (!isChanged && targets.length === 0) return;
    store.exec('Data Graphic', (doc, page) => {
      const isForSome = give && isChanged && store.sel.length > 0;
      // For a selection, `changeFor` decides which data graphic is stored, so the lines below go
      // by `shown.id` and not by the id of the edited copy.
      const shown = isForSome ? changeFor(doc, page, graphic, selectedForData()) : graphic;
      if (isChanged) doc.dataGraphics[shown.id] = shown;
      for (const shape of targets) page.shapes[shape.id]!.dg = shown.id;
      // Comes after the new definition is in `doc`, because legends are renewed from the document
      // alone. Merely assigning an unchanged one doesn't renew them.
      if (isChanged) renewLegends(doc);
    });
  };

  return (
    <Dialog title="Edit Data Graphic" width={640} okLabel="Apply" onOk={apply} testid="edit-graphic">
      <FormRow label="Name">
        <TextField
          value={name}
          onChange={name => setGraphic({ ...graphic, name })}
          width="100%"
          testid="graphic-name"
        />
      </FormRow>
      <Checkbox
        label="Hide shape text when the data graphic is applied"
        checked={hideText}
        onChange={on => setGraphic(withFields(graphic, { hideText: on || undefined }))}
      />
      <div class="graphic-editor">
        <div>
          <ListBox
            options={items.map(({ kind, field }, i) => [i, `${ITEM_KINDS[kind]}: ${field}`] as const)}
            value={at}
            onChange={setAt}
            height={180}
            label="Items"
          />
          <div class="pane-buttons">
            {ADDED.map(([kind, label]) => (
              <button type="button" key={kind} class="button" onClick={() => add(kind)}>
                {label}
              </button>
            ))}
            <button type="button" class="button" disabled={!item} onClick={remove}>
              Delete Item
            </button>
          </div>
        </div>
        <div>
          {!item && <p class="pane-hint">Add an item to show data on your shapes.</p>}
          {item && (
            <ItemEditor
              key={item.id}
              item={item}
              fields={fields}
              onChange={change => setItems(items.map((other, i) => (i === at ? withFields(other, change) : other)))}
            />
          )}
        </div>
      </div>
    </Dialog>
  );
}

// Runs when the module is loaded; without that import the name `dataGraphic` would not be
// registered here.
registerDialog('dataGraphic', EditDataGraphic);
