/*
 * Registers the commands that apply, configure and position data graphics and insert their legend.
 * They take the shapes from the selection helpers and either open a dialog or change the document
 * within store.exec, under the name of the step. Arguments arrive untyped, so they are checked
 * before anything is changed.
 */
import { store } from '../../core/store/store.ts';
import type { DataGraphicItem, DataGraphicPos } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { def, run } from '../../ui/commands.ts';
import { clearOfOthers } from '../../ui/view-area.ts';
import { addLegend, legendRows } from './legend.tsx';
import { legendSizes, toFreeCorner } from './legend-place.ts';
import { quickDataGraphic } from './quick-graphic.ts';
import { DG_DEFAULT_POS, ITEM_KINDS } from './styles.ts';
import { changeFor, dgTargets, selectedForData } from './targets.ts';

def('manageDataGraphics', {
  label: 'Manage Data Graphics...',
  icon: 'dataGraphics',
  tip: 'Edit, duplicate, rename or delete the data graphics, and select the shapes that use one.',
  run: () => store.openDialog('manageDataGraphics'),
});

def('applyDataGraphic', {
  label: 'Data Graphics',
  icon: 'dataGraphics',
  needs: 'choice',
  run: (id?: unknown) => {
    // An empty id means removal. Any other has to be an own key of the graphics, so "constructor"
    // doesn't pass.
    if (id && (typeof id !== 'string' || !Object.hasOwn(store.doc.dataGraphics, id))) return;
    // Leaves out shapes that already have the wanted state; a missing dg counts as an empty id.
    const targets = dgTargets().filter(({ dg }) => (dg ?? '') !== (id ?? ''));
    store.exec(id ? 'Apply Data Graphic' : 'Remove Data Graphic', (_, page) => {
      for (const shape of targets) {
        if (id) page.shapes[shape.id]!.dg = id as string;
        else delete page.shapes[shape.id]!.dg;
      }
    });
  },
});

def('quickDataGraphic', {
  label: 'Data Graphic',
  run: (arg?: unknown) => {
    // Without arguments there is no field to show, so the dialog takes over.
    if (!isRecord(arg)) return run('configureDataGraphic');
    const { kind, field } = arg;
    if (typeof kind !== 'string' || !Object.hasOwn(ITEM_KINDS, kind) || typeof field !== 'string') return;
    quickDataGraphic(kind as DataGraphicItem['kind'], field);
  },
});

def('configureDataGraphic', {
  label: 'Configure Data Graphic...',
  run: () => {
    const { dataGraphics } = store.doc;
    const id = selectedForData()[0]?.dg;
    // A shape can name a graphic that is gone. Then the first one is opened, or none if the
    // document has none.
    store.openDialog('dataGraphic', { id: id && dataGraphics[id] ? id : Object.keys(dataGraphics)[0], give: true });
  },
});

def('dgPosition', {
  label: 'Position',
  needs: 'choice',
  enabled: () =>
    Object.keys(store.doc.dataGraphics).length > 0 &&
    (store.sel.length === 0 || selectedForData().some(({ dg }) => dg)),
  run: (pos?: DataGraphicPos) => {
    if (!isRecord(pos)) return;
    const hasSelection = store.sel.length > 0;
    const shapes = hasSelection ? selectedForData() : Object.values(store.docPage.shapes);
    const { dataGraphics } = store.doc;
    // Shapes that share a graphic give its id once, so it is changed once; ids without a graphic
    // drop out.
    const ids = [...new Set(shapes.flatMap(({ dg }) => (dg && dataGraphics[dg] ? dg : [])))];
    store.exec('Data Graphic Position', (doc, page) => {
      for (const id of ids) {
        // Works on a copy, since the graphic read here still belongs to the store's document.
        const graphic = deepCopy(dataGraphics[id]!);
        // The later parts win: a pos with one property changes that one and keeps the rest.
        graphic.defaultPos = { ...DG_DEFAULT_POS.text, ...graphic.defaultPos, ...pos };
        // An item's own pos goes, which leaves the new default as the one position.
        for (const item of graphic.items) delete item.pos;
        // With a selection the change is made for those shapes; otherwise the graphic is replaced
        // for the whole document.
        if (hasSelection) changeFor(doc, page, graphic, shapes);
        else doc.dataGraphics[id] = graphic;
      }
    });
  },
});

def('insertLegend', {
  label: 'Insert Legend',
  icon: 'listChecks',
  tip: 'Add a legend that explains the data graphics.',
  enabled: () => Object.keys(store.doc.dataGraphics).length > 0,
  run: () => {
    const { dataGraphics } = store.doc;
    const graphic = dataGraphics[selectedForData()[0]?.dg ?? ''] ?? Object.values(dataGraphics)[0];
    if (!graphic) return;
    // Checked before store.exec, so a graphic without legend rows leaves the document untouched.
    if (legendRows(store.doc, store.docPage, graphic).length === 0)
      return store.showToast('This data graphic shows texts only, which need no legend.');
    store.exec('Insert Legend', (doc, page) => {
      const id = addLegend(doc, page, graphic);
      // The size depends on the rows of the legend, so it has to be on the page first. If no
      // corner is free, clearOfOthers takes over.
      return toFreeCorner(page, id, legendSizes(page.shapes[id]!.sol?.rows?.length ?? 0))
        ? [id]
        : clearOfOthers(page, [id]);
    });
  },
});
