/*
 * Shows the data graphics of the drawing in a dialog and lets one at a time be copied, renamed,
 * deleted or put on shapes. The list comes from the store and only the chosen id and the naming
 * mode are local, so a change made through `store.execDoc` comes back as a new render. The
 * handlers rely on `current` being there, which holds because their buttons are off without it.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { removeDataGraphic } from '../../core/style/remove-data-graphic.ts';
import { deepCopy } from '../../core/update.ts';
import { counted } from '../../lib/counted.ts';
import { newId } from '../../lib/ids.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NameEntry } from '../name-entry.tsx';
import '../shape-data/shape-data.css';

/** Lists the data graphics of the drawing. */
function ManageDataGraphics() {
  const graphics = Object.values(useStoreValue(({ doc }) => doc.dataGraphics));
  const { shapes } = useStoreValue(store => store.docPage);
  const hasSelection = useStoreValue(store => store.sel.length > 0);
  // The first graphic counts only for the first render; with an empty list nothing is chosen.
  const [chosen, setChosen] = useState<string | undefined>(graphics[0]?.id);
  const [isNaming, setNaming] = useState(false);
  // Looked up anew in each render, so an id whose graphic is gone gives undefined and turns the
  // buttons off.
  const current = graphics.find(({ id }) => id === chosen);
  // Looks at the shapes of the current page alone: a graphic that only other pages use counts 0
  // shapes here.
  const users = (dg: string) => Object.values(shapes).filter(shape => shape.dg === dg);

  const duplicate = () => {
    const copy = deepCopy(current!);
    copy.id = newId('dg');
    copy.name += ' (2)';
    // The items need ids of their own too, or the copy would share them with the graphic it came
    // from.
    for (const item of copy.items) item.id = newId('dgi');
    store.execDoc('Duplicate Data Graphic', doc => {
      doc.dataGraphics[copy.id] = copy;
    });
    setChosen(copy.id);
  };
  const rename = (name: string) =>
    store.execDoc('Rename Data Graphic', doc => {
      doc.dataGraphics[current!.id]!.name = name;
    });
  const remove = () => {
    const { id } = current!;
    store.execDoc('Delete Data Graphic', doc => removeDataGraphic(doc, id));
    // `graphics` is still the list from before the deletion, so the deleted id has to be passed
    // over. Of A, B and C, deleting A chooses B, and deleting C chooses A; after the last one
    // nothing is chosen.
    setChosen(graphics.find(other => other.id !== id)?.id);
  };

  const button = (label: string, onClick: () => void, isOff = !current) => (
    <button type="button" class="button" disabled={isOff} onClick={onClick}>
      {label}
    </button>
  );
  return (
    <Dialog title="Data Graphics" width={480} noOk cancelLabel="Close" testid="manage-graphics">
      {graphics.length === 0 && <p>No data graphics yet.</p>}
      {graphics.length > 0 && (
        <ul class="check-list">
          {graphics.map(({ id, name, items }) => (
            <li key={id} aria-current={id === chosen}>
              {isNaming && id === chosen ? (
                <NameEntry name={name} onEnter={rename} onDone={() => setNaming(false)} />
              ) : (
                <button type="button" onClick={() => setChosen(id)}>
                  {name} · {counted(items.length, 'item')} · {counted(users(id).length, 'shape')}
                </button>
              )}
            </li>
          ))}
        </ul>
      )}
      <div class="pane-buttons">
        {button('Edit...', () => store.openDialog('dataGraphic', { id: chosen }))}
        {button('Duplicate', duplicate)}
        {button('Rename', () => setNaming(true))}
        {button('Delete', remove)}
      </div>
      <div class="pane-buttons">
        {button(
          'Select Shapes That Use It',
          () => store.select(users(chosen!).map(({ id }) => id)),
          !current || users(current.id).length === 0,
        )}
        {button('Apply to Selected Shapes', () => run('applyDataGraphic', chosen), !current || !hasSelection)}
      </div>
    </Dialog>
  );
}

// Runs when the module is imported, which has to happen before the dialog can be opened by this
// name.
registerDialog('manageDataGraphics', ManageDataGraphics);
