/*
 * Lists the layers of the current page and lets the user switch their marks. Rows are drawn from
 * the layers in the store and hold no state of their own: a press on a mark goes through flip,
 * which changes the page by a store command, and the pane follows from the store. Adding a layer
 * takes the same path, while the properties and the assigning of shapes are left to named
 * commands.
 */
import { nextLayer } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Layer, Page } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { selectLayer } from '../../ui/go-to.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { shownSel } from '../../ui/selection.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import './layers-pane.css';

/**
 * The fields of a layer that flip can turn over; each is switched with "!".
 */
type Mark = 'visible' | 'lock' | 'print' | 'active';

function flip(id: string, mark: Mark): void {
  // The layer is looked up by id at the press, and the change then goes by its index. For an id
  // that is not there the index is -1, where the list has no entry, so the check below leaves the
  // page as it is.
  const at = store.docPage.layers.findIndex(layer => layer.id === id);
  const change = (_: unknown, page: Page) => {
    const layer = page.layers[at];
    if (layer) layer[mark] = !layer[mark];
  };
  store.exec('Layer', change, { select: shownSel });
}

function LayerRow({ layer }: { layer: Layer }) {
  const { id, name, visible, lock, print, active } = layer;
  return (
    <li class={visible ? 'layer-row' : 'layer-row is-hidden'}>
      <IconButton
        icon={visible ? 'eye' : 'eyeOff'}
        tip={visible ? 'Hide' : 'Show'}
        pressed={visible}
        onClick={() => flip(id, 'visible')}
      />
      <IconButton icon="lock" tip={lock ? 'Unlock' : 'Lock'} pressed={lock} onClick={() => flip(id, 'lock')} />
      <IconButton
        icon="print"
        tip={print ? "Don't print" : 'Print'}
        pressed={print}
        onClick={() => flip(id, 'print')}
      />
      <button type="button" class="layer-name" title={name} onClick={() => selectLayer(store.docPage, id)}>
        {name}
        {active && ' (active)'}
      </button>
      <IconButton icon="pencil" tip="Make active" pressed={active} onClick={() => flip(id, 'active')} />
    </li>
  );
}

function LayersPane() {
  const layers = useStoreValue(store => store.docPage.layers);
  // Assign... can be pressed only while something is selected.
  const hasSelection = useStoreValue(store => store.sel.length > 0);
  const addOne = () =>
    store.exec('New Layer', (_, page) => {
      // The new layer is worked out from the list the pane was drawn with and goes to the end of
      // the page's own list.
      page.layers.push(nextLayer(layers));
    });
  return (
    <TaskPane
      id="layers"
      title="Layers"
      tools={<IconButton icon="settings" tip="Layer Properties" onClick={() => run('layerProperties')} />}
    >
      {layers.length === 0 && (
        <p class="pane-hint">
          No layers on this page. Use Layer Properties to add one, or Assign to Layer with shapes selected.
        </p>
      )}
      <ul class="pane-list">
        {layers.map(layer => (
          <LayerRow key={layer.id} layer={layer} />
        ))}
      </ul>
      <div class="pane-buttons">
        <button type="button" class="button" onClick={addOne}>
          New Layer
        </button>
        <button type="button" class="button" disabled={!hasSelection} onClick={() => run('assignLayer')}>
          Assign...
        </button>
      </div>
    </TaskPane>
  );
}

registerPane({ id: 'layers', title: 'Layers', icon: 'layers', view: LayersPane });
