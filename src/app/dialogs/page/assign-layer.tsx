/*
 * Lets the user put the selected shapes on layers of the page and add layers on the way. Until OK,
 * everything stays in component state: a working list of layers and a map of choices by layer id.
 * OK runs one store command that first adds the new layers to the page and then hands the choices
 * to `assignLayers`.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { nextLayer } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Layer } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow } from '../../ui/form-controls.tsx';
import { shownSel } from '../../ui/selection.ts';
import { SelectFirst } from '../select-first.tsx';
import { stillThere } from '../still-there.ts';
import { assignLayers } from './layer-edits.ts';
import './layers.css';

/** Puts the selected shapes on layers; where they differ, each keeps what the user leaves alone. */
function AssignLayer() {
  // Kept from the first render, so the dialog goes on working with these shapes even if the
  // selection changes.
  const [shapes] = useState(store.selShapes);
  const [layers, setLayers] = useState<readonly Layer[]>(store.docPage.layers);
  const [choices, setChoices] = useState<ReadonlyMap<string, boolean>>(new Map());
  /** The layer that was added last. */
  const [fresh, setFresh] = useState<string>();
  const naming = useRef<HTMLDivElement>(null);
  // The name field exists only once `fresh` is set, so its text is selected after that render;
  // typing then replaces the suggested name.
  useLayoutEffect(() => naming.current?.querySelector('input')?.select(), [fresh]);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (shapes.length === 0) return <SelectFirst title="Layer" width={380} />;

  // A choice made in the dialog wins over what the shapes have. Without one, 0 of 3 shapes on the
  // layer gives false, 3 of 3 gives true, and 2 of 3 gives null, the mixed state.
  const isOn = (id: string): boolean | null => {
    const chosen = choices.get(id);
    if (chosen !== undefined) return chosen;
    const count = shapes.filter(shape => shape.layers?.includes(id)).length;
    return count === 0 || count === shapes.length ? count > 0 : null;
  };
  // Names every listed layer, so no shape keeps its own mix for any of them.
  const setAll = (on: boolean) => setChoices(new Map(layers.map(({ id }) => [id, on])));
  const add = () => {
    // Works from the local list, so that a second new layer takes the first one into account.
    const layer = nextLayer(layers);
    setLayers([...layers, layer]);
    setChoices(new Map([...choices, [layer.id, true]]));
    setFresh(layer.id);
  };
  const rename = (name: string) => setLayers(layers.map(layer => (layer.id === fresh ? { ...layer, name } : layer)));
  const ok = () => {
    const { layers: now } = store.docPage;
    // Only layers whose ids the page doesn't have yet are added. A name left blank is replaced by
    // the one that `nextLayer` suggests.
    const added = layers
      .filter(({ id }) => now.every(layer => layer.id !== id))
      .map(layer => ({ ...layer, name: layer.name.trim() || nextLayer(now).name }));
    const assign = (_: unknown, page: typeof store.docPage) => {
      if (added.length) page.layers.push(...added);
      // `assignLayers` looks up each id without a check, so the ids are narrowed down here first.
      const ids = stillThere(shapes).map(({ id }) => id);
      assignLayers(page, ids, choices);
    };
    store.exec('Assign to Layer', assign, { select: shownSel });
  };
  return (
    <Dialog title="Layer" width={380} onOk={ok}>
      <p>Put the selected shapes on these layers:</p>
      <div class="layer-choices">
        {layers.map(({ id, name }) => (
          <Checkbox
            key={id}
            label={name}
            checked={isOn(id)}
            onChange={on => setChoices(new Map([...choices, [id, on]]))}
          />
        ))}
        {layers.length === 0 && <p class="muted">This page has no layers yet.</p>}
      </div>
      <div class="layer-buttons">
        <button type="button" class="button" onClick={() => setAll(true)}>
          All
        </button>
        <button type="button" class="button" onClick={() => setAll(false)}>
          None
        </button>
        <button type="button" class="button" onClick={add}>
          New...
        </button>
      </div>
      {fresh && (
        <div ref={naming}>
          <FormRow label="Name of the new layer">
            <TextField value={layers.find(({ id }) => id === fresh)!.name} onChange={rename} />
          </FormRow>
        </div>
      )}
    </Dialog>
  );
}

registerDialog('assignLayer', AssignLayer);
