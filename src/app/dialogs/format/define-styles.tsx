/*
 * Edits the drawing's styles in a draft and writes them back as one undoable step on OK. Add, From
 * Shape, Delete and the editor all replace the draft list, while `before` keeps the list from the
 * opening for comparison. Cancelling therefore needs no clean-up, since the document was never
 * touched.
 */
import { useState } from 'preact/hooks';
import { applyChange } from '../../core/cells/cell.ts';
import { store } from '../../core/store/store.ts';
import { removeStyleSheets, withoutStyleSheet } from '../../core/style/remove-sheet.ts';
import type { StyleSheet } from '../../core/types/index.ts';
import { styleUse } from '../../panes/explorer/counts.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { ListBox } from '../../ui/list-box.tsx';
import { emptySheet, sheetFromShape } from './new-style.ts';
import { StyleEditor } from './style-editor.tsx';
import './define-styles.css';

function DefineStyles() {
  // Taken once, at the first render. OK compares against it to learn which styles were deleted, so
  // it must not follow the draft.
  const [before] = useState(store.doc.styles ?? []);
  const [sheets, setSheets] = useState(before);
  const [chosen, setChosen] = useState(before[0]?.id);
  const sheet = sheets.find(({ id }) => id === chosen);

  const add = (fresh: StyleSheet) => {
    setSheets([...sheets, fresh]);
    setChosen(fresh.id);
  };
  const remove = () => {
    // The rest of the list comes from withoutStyleSheet, which also has to mend styles based on
    // the deleted one. The first style left becomes the chosen one; with none left, `chosen` is
    // undefined and the editor gives way to a hint.
    const left = withoutStyleSheet(sheets, chosen!);
    setSheets(left);
    setChosen(left[0]?.id);
  };
  const ok = () => {
    // A style that was added and deleted again in the same session is not in `before`, so it isn't
    // listed here: no shape can refer to it yet.
    const gone = before.flatMap(({ id }) => (sheets.some(left => left.id === id) ? [] : id));
    // A style can't do without a name.
    const named = sheets.map((sheet, i) => {
      const old = before.find(({ id }) => id === sheet.id)?.name.trim();
      // A blank name falls back to the one at the opening, or to a number by position: a new third
      // style left blank becomes "Style 3".
      return sheet.name.trim() ? sheet : { ...sheet, name: old || `Style ${i + 1}` };
    });
    store.execDoc('Define Styles', doc => {
      // Removal comes first, as it clears the references that shapes have to the deleted styles.
      // The draft then replaces the whole list, with renamed, changed and added styles in it.
      removeStyleSheets(doc, gone);
      applyChange(doc, { styles: named.length > 0 ? named : undefined });
    });
  };
  const { primary } = store;
  return (
    <Dialog title="Define Styles" width={620} onOk={ok}>
      <div class="define-styles">
        <div>
          {sheets.length > 0 ? (
            <ListBox
              label="Styles"
              height={300}
              options={sheets.map(({ id, name }) => [id, styleUse(store.doc, id) ? name : `${name} · not used`])}
              value={chosen}
              onChange={setChosen}
            />
          ) : (
            <p class="muted">No styles yet.</p>
          )}
          <div class="style-buttons">
            <button type="button" class="button" onClick={() => add(emptySheet(`Style ${sheets.length + 1}`))}>
              Add
            </button>
            <button
              type="button"
              class="button"
              disabled={!primary}
              title="A style from the selected shape's formatting"
              onClick={() => add(sheetFromShape(primary!))}
            >
              From Shape
            </button>
            <button type="button" class="button" disabled={!sheet} onClick={remove}>
              Delete
            </button>
          </div>
        </div>
        {sheet ? (
          <StyleEditor
            key={sheet.id}
            sheet={sheet}
            sheets={sheets}
            onChange={next => setSheets(sheets.map(old => (old.id === next.id ? next : old)))}
          />
        ) : (
          <p class="muted">Add a style, or make one from the selected shape.</p>
        )}
      </div>
    </Dialog>
  );
}

registerDialog('defineStyles', DefineStyles);
