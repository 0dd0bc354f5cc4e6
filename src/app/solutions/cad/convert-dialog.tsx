/*
 * Asks which layers of a CAD drawing to turn into shapes and hands the choice to `convertCad`. The
 * outer component finds the drawing and its model, or explains that the data is missing; the inner
 * one holds the choices as local state, so Cancel has nothing to take back.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { cadDrawing, cadOf } from '../../exchange/dxf/cad-picture.ts';
import { type LayerChoices, layerView } from '../../exchange/dxf/layer-view.ts';
import type { DxfModel } from '../../exchange/dxf/model.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox } from '../../ui/form-controls.tsx';
import '../dialogs.css';
import { convertCad } from './convert-cad.ts';
import { layerCounts } from './layer-counts.ts';

const TITLE = 'Convert CAD Object';

function ConvertCad({ id }: { id?: string }) {
  const shape = id === undefined ? store.primary : store.docPage.shapes[id];
  const settings = shape && cadOf(shape);
  const model = shape && settings && cadDrawing(store.doc, shape);
  // Missing for a shape that is gone, one that is no CAD drawing, and one whose file data can't be
  // found.
  if (!model) {
    return (
      <Dialog title={TITLE} noOk cancelLabel="Close">
        <p>Orvandel can't find this CAD drawing's file data, so it can't be converted.</p>
      </Dialog>
    );
  }
  return <Choices id={shape.id} model={model} layers={settings.layers} />;
}

function Choices({ id, model, layers }: { id: string; model: DxfModel; layers?: LayerChoices }) {
  // Counted once when the dialog opens, not at each tick of a checkbox.
  const [rows] = useState(() => layerCounts(model));
  // Starts with the layers that show now, going by the choices made in the properties as well as
  // by the file.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(() => {
    const view = layerView(model, layers);
    return new Set(rows.flatMap(({ layer: { name } }) => (view.get(name)!.on ? name : [])));
  });
  const [groups, setGroups] = useState(true);
  const [del, setDel] = useState(true);
  // Passed on even when every layer is ticked, so a frozen layer that the user ticks is converted
  // too. With no tick the list is empty, and `convertCad` then makes nothing.
  const only = rows.map(({ layer }) => layer.name).filter(name => chosen.has(name));
  // Counts single items, while a block can become one group: a line, a text and a door of two
  // lines count as 4 but make 3 shapes. Hence the "about" in the text below.
  const count = rows.reduce((sum, row) => sum + (chosen.has(row.layer.name) ? row.count : 0), 0);
  const toggle = (name: string, on: boolean) => {
    // A new set, since changing the old one in place would not cause a redraw.
    const next = new Set(chosen);
    if (on) next.add(name);
    else next.delete(name);
    setChosen(next);
  };
  const ok = () => {
    // The dialog closes at once; a question may follow.
    void convertCad(id, { only, del, groups });
  };
  return (
    <Dialog title={TITLE} width={460} okLabel="Convert" onOk={ok} testid="cad-convert">
      <p>Choose the CAD layers to turn into shapes. Each becomes an Orvandel layer.</p>
      <div class="solution-table">
        {rows.map(({ layer: { name }, count: items }) => (
          <div key={name}>
            <Checkbox label={`${name} (${items})`} checked={chosen.has(name)} onChange={on => toggle(name, on)} />
          </div>
        ))}
      </div>
      <div>
        <Checkbox label="Make each block a group" checked={groups} onChange={setGroups} />
      </div>
      <div>
        <Checkbox label="Delete the CAD drawing after converting" checked={del} onChange={setDel} />
      </div>
      <p class="pane-hint">
        This makes about {count} shape{count === 1 ? '' : 's'}.
      </p>
    </Dialog>
  );
}

registerDialog('cadConvert', ConvertCad);
