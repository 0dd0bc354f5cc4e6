/*
 * Shows a pane with a checkbox for each visible field caption of the page, ticked when the current
 * data graphic has an item about that field. Ticking or clearing goes through setShown, which
 * works out the new item list and the shapes to link first and then writes both in one document
 * command. The pane keeps no state of its own: graphic, fields and selection are read from the
 * store at each drawing.
 */
import { foundOnPage, idsOfKind } from '../../core/model/found-on-page.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { DataField, DataGraphic, DataGraphicItem } from '../../core/types/index.ts';
import { TaskPane } from '../../panes/docking/task-pane.tsx';
import { run } from '../../ui/commands.ts';
import { Checkbox } from '../../ui/form-controls.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { captionOf, findField } from '../fields.ts';
import { renewLegends } from '../graphics/legend.tsx';
import { newItem, withItem } from '../graphics/quick-graphic.ts';
import { newGraphic, ofOneKind, selectedForData, withoutGraphic } from '../graphics/targets.ts';

/** The fields that shapes of the page show, one for each caption. */
const pageFields = foundOnPage(
  shapes => {
    // The first visible field with a caption stands for all later ones. The map keeps insertion
    // order, so the checkboxes follow the order in which captions are met.
    const fields = new Map<string, DataField>();
    for (const { data } of Object.values(shapes)) {
      for (const field of data ?? [])
        if (!field.hidden && !fields.has(captionOf(field))) fields.set(captionOf(field), field);
    }
    return [...fields.values()];
  },
  (was, now) => was?.data === now?.data,
);

const shapesWithGraphic = idsOfKind(({ dg }) => dg !== undefined);

/** The data graphic that the pane is about. */
function shownGraphic(): DataGraphic | undefined {
  const { dataGraphics } = store.doc;
  // The first selected shape decides. Without a graphic there, the first one found on the page is
  // shown, so the pane can have ticks while nothing is selected.
  const own = dataGraphics[selectedForData()[0]?.dg ?? ''];
  if (own) return own;
  const page = store.committedPage;
  const shown = shapesWithGraphic(page).map(id => dataGraphics[page.shapes[id]!.dg!]);
  return shown.find(graphic => graphic);
}

/**
 * Compares by identity, so the field must be the very object that pageFields gives for the
 * committed page, not a copy of it.
 */
const isAbout = (item: DataGraphicItem, field: DataField) =>
  findField(pageFields(store.committedPage), item.field) === field;

function setShown(field: DataField, on: boolean): void {
  const shown = shownGraphic() ?? { ...newGraphic(), name: 'Data Graphic' };
  const chosen = selectedForData();
  const { graphic, shapes } = chosen.length > 0 ? ofOneKind(shown, chosen) : { graphic: shown, shapes: [] };
  const without = withoutGraphic().filter(({ data }) => data?.length);
  // The set drops a shape that is in both lists, and the filter drops ids that the page lacks,
  // which the lookups below rely on.
  const ids = [...new Set([...without, ...shapes])].map(({ id }) => id).filter(id => store.docPage.shapes[id]);
  const targets = ids.filter(id => store.docPage.shapes[id]!.dg !== graphic.id);
  const items = on
    ? withItem(graphic, newItem('text', captionOf(field)), ids)
    : graphic.items.filter(item => !isAbout(item, field));
  store.execDoc('Data Graphic Fields', doc => {
    // A graphic that the document already has gets only new items; one made just now is added
    // whole.
    if (Object.hasOwn(store.doc.dataGraphics, graphic.id)) doc.dataGraphics[graphic.id]!.items = items;
    else doc.dataGraphics[graphic.id] = { ...graphic, items };
    const page = doc.pages.find(({ id }) => id === store.pageId)!;
    for (const id of targets) page.shapes[id]!.dg = graphic.id;
    renewLegends(doc);
  });
}

function GraphicFieldsPane() {
  // The results are dropped: these calls are here to redraw the pane, as shownGraphic reads the
  // store directly.
  useStoreValue(store => store.committedPage);
  useStoreValue(store => store.doc.dataGraphics);
  useStoreValue(store => store.sel);
  const fields = pageFields(store.committedPage);
  const graphic = shownGraphic();
  return (
    <TaskPane id="dgFields" title="Data Graphic Fields">
      {fields.length === 0 && <p class="pane-hint">The shapes on this page have no shape data.</p>}
      {fields.map(field => (
        <div key={captionOf(field)}>
          <Checkbox
            label={captionOf(field)}
            checked={graphic?.items.some(item => isAbout(item, field)) ?? false}
            onChange={on => setShown(field, on)}
          />
        </div>
      ))}
      {graphic && (
        <div class="pane-buttons">
          <button type="button" class="button" onClick={() => run('configureDataGraphic')}>
            Edit Data Graphic...
          </button>
        </div>
      )}
    </TaskPane>
  );
}

registerPane({ id: 'dgFields', title: 'Data Graphic Fields', icon: 'dataGraphics', view: GraphicFieldsPane });
