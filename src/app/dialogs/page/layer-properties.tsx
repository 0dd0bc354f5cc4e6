/*
 * Edits the layers of the page as a table, one row for each layer. The rows are a working copy:
 * adding, renaming and removing change only component state, and shapes and guides are untouched
 * until OK. Then `setLayers` compares the rows with the draft page, takes the removed layers off
 * whatever was on them and, as the two checkboxes say, deletes shapes or unused layers. `current`
 * is the id of the row that Remove and Rename act on.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { clamp } from '../../core/geometry/rect.ts';
import { nextLayer } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Layer } from '../../core/types/index.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { Checkbox } from '../../ui/form-controls.tsx';
import { usePastedCells } from '../../ui/pasted-cells.ts';
import { shownSel } from '../../ui/selection.ts';
import { setLayers } from './layer-edits.ts';
import './layers.css';

/**
 * Keys of `Layer` with their column headings. `as const` keeps the keys literal, which lets
 * `layer[flag]` be typed.
 */
const FLAGS = [
  ['visible', 'Visible'],
  ['print', 'Print'],
  ['active', 'Active'],
  ['lock', 'Lock'],
  ['snap', 'Snap'],
  ['glue', 'Glue'],
] as const;

/**
 * Counts shapes by layer id; a shape on two layers counts for both. Guides aren't counted, so a
 * layer that shows 0 can still be in use and outlast the removal of unreferenced layers.
 */
function shapeCounts(): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { layers = [] } of Object.values(store.docPage.shapes)) {
    for (const id of layers) counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  return counts;
}

function LayerProperties() {
  // The layers as they were at opening, kept to give back a name that the user blanks out.
  const [before] = useState(store.docPage.layers);
  // Passed as a function, so the counting is done on the first render only; the numbers don't
  // follow edits in the table.
  const [counts] = useState(shapeCounts);
  const [layers, setRows] = useState<readonly Layer[]>(before);
  const [current, setCurrent] = useState(layers[0]?.id);
  const [shapes, setShapes] = useState(false);
  const [unused, setUnused] = useState(false);
  const table = useRef<HTMLTableElement>(null);

  const change = (id: string, fields: Partial<Layer>) =>
    setRows(layers.map(layer => (layer.id === id ? { ...layer, ...fields } : layer)));
  // Takes the old value off first and puts one back only above zero, so an opaque layer has no
  // `transparency` key. For example, 35 becomes 0.35, 150 is held to 1, and 0 leaves the key out.
  const setTransparency = ({ transparency: _, ...layer }: Layer, percent: number) => {
    const transparency = clamp(percent, 0, 100) / 100;
    const next = transparency > 0 ? { ...layer, transparency } : layer;
    setRows(layers.map(other => (other.id === layer.id ? next : other)));
  };
  const add = () => {
    const layer = nextLayer(layers);
    setRows([...layers, layer]);
    setCurrent(layer.id);
    // Tells the layout effect below that the coming render brings a new row.
    isAdded.current = true;
  };
  const remove = () => {
    const left = layers.filter(({ id }) => id !== current);
    setRows(left);
    // The first row left becomes current. With none left this is undefined, which disables Remove
    // and Rename.
    setCurrent(left[0]?.id);
  };
  // Finds the row by its `aria-current` mark. The name field has to stay the first input of the
  // row for this to select the right one.
  const rename = () => table.current!.querySelector<HTMLInputElement>('[aria-current=true] input')?.select();
  // What is typed after New... is the name.
  const isAdded = useRef(false);
  // Waits for the render, as the new row isn't in the table before. The flag is cleared each time;
  // otherwise every keystroke in a name, which also changes `layers`, would select the text again.
  useLayoutEffect(() => {
    if (isAdded.current) rename();
    isAdded.current = false;
  }, [layers]);
  const paste = usePastedCells(add);
  // A name of blanks falls back to the one the layer had at opening, or for a new layer to the one
  // that `nextLayer` suggests.
  const ok = () => {
    // A layer can't do without a name.
    const named = layers.map(layer => ({
      ...layer,
      name: layer.name.trim() || (before.find(({ id }) => id === layer.id)?.name ?? nextLayer(layers).name),
    }));
    // Unused layers are looked for after the shapes are deleted, so a layer that this empties goes
    // as well.
    store.exec('Layer Properties', (_, page) => setLayers(page, named, { shapes, unused }), { select: shownSel });
  };

  return (
    <Dialog title="Layer Properties" width={640} onOk={ok}>
      <div class="layer-table">
        <table ref={table} onPaste={paste}>
          <thead>
            <tr>
              <th>Name</th>
              <th title="Shapes on the layer">#</th>
              {FLAGS.map(([flag, label]) => (
                <th key={flag}>{label}</th>
              ))}
              <th>Color</th>
              <th>Transparency</th>
            </tr>
          </thead>
          <tbody>
            {layers.map(layer => {
              const { id, name, color, transparency = 0 } = layer;
              // Focus makes a row current as a click does, so Remove and Rename also follow
              // someone who moves through the fields with the keyboard.
              return (
                <tr
                  key={id}
                  aria-current={id === current}
                  onClick={() => setCurrent(id)}
                  onFocusIn={() => setCurrent(id)}
                >
                  <td>
                    <TextField value={name} onChange={name => change(id, { name })} width="100%" label="Name" />
                  </td>
                  <td>{counts.get(id) ?? 0}</td>
                  {FLAGS.map(([flag, label]) => (
                    <td key={flag}>
                      <span class="choice">
                        <input
                          type="checkbox"
                          aria-label={`${label}: ${name}`}
                          checked={layer[flag]}
                          onChange={event => change(id, { [flag]: event.currentTarget.checked })}
                        />
                      </span>
                    </td>
                  ))}
                  <td>
                    <ColorButton value={color} none title={`Color: ${name}`} onPick={color => change(id, { color })} />
                  </td>
                  <td>
                    <NumberField
                      value={Math.round(transparency * 100)}
                      min={0}
                      max={100}
                      step={5}
                      width={60}
                      suffix="%"
                      disabled={!color}
                      label={`Transparency: ${name}`}
                      onChange={percent => setTransparency(layer, percent)}
                    />
                  </td>
                </tr>
              );
            })}
          </tbody>
        </table>
        {layers.length === 0 && <p class="muted">This page has no layers yet.</p>}
      </div>
      <div class="layer-buttons">
        <button type="button" class="button" onClick={add}>
          New...
        </button>
        <button type="button" class="button" disabled={!current} onClick={remove}>
          Remove
        </button>
        <button type="button" class="button" disabled={!current} onClick={rename}>
          Rename
        </button>
      </div>
      <div>
        <Checkbox label="Remove shapes that are only on removed layers" checked={shapes} onChange={setShapes} />
      </div>
      <div>
        <Checkbox label="Remove unreferenced layers" checked={unused} onChange={setUnused} />
      </div>
    </Dialog>
  );
}

registerDialog('layers', LayerProperties);
