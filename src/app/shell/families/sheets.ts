/*
 * Commands around the ShapeSheet: they show it for the shape, the page or the document, write a
 * formula into one of its cells, run an action that a shape defines and ask for a shape's name.
 * What the pane shows is kept on the store, so a command picks the sheet there before it opens the
 * pane. Where a command works on a shape and gets no id, it takes the first selected one.
 */
import { writeCellFormula } from '../../core/cells/formula.ts';
import type { CellTarget } from '../../core/model/sheet.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';
import { hasPane } from '../../ui/pane-registry.ts';
import { runShapeFormula } from '../macros/actions.ts';

for (const [id, label, sheet, tip] of [
  ['showShapeSheet', 'Shape', 'shape', 'Show the ShapeSheet of the selected shape.'],
  ['showPageSheet', 'Page', 'page', "Show the page's ShapeSheet."],
  ['showDocSheet', 'Document', 'doc', "Show the document's ShapeSheet."],
] as const) {
  def(id, {
    label,
    icon: 'sheet',
    tip,
    run: () => {
      store.sheetOf = sheet;
      store.setPane('shapeSheet', true);
    },
  });
}

def('shapeSheetCmd', {
  label: 'Show ShapeSheet',
  icon: 'sheet',
  enabled: () => hasPane('shapeSheet'),
  run: () => store.setPane('shapeSheet', true),
});

interface CellFormula {
  cell: string;
  formula: string;
  sheet?: 'shape' | 'page' | 'doc';
  /** A shape's id; the first selected one when missing. */
  shape?: string;
}

def('setCellFormula', {
  label: 'Set Cell Formula',
  icon: 'function',
  needs: 'argument',
  run: ({ cell, formula, sheet, shape = store.sel[0] }: Partial<CellFormula> = {}) => {
    if (typeof cell !== 'string' || typeof formula !== 'string') return;
    // Carries the reason out of the recipe, so that the toast can be shown once exec is done. This
    // relies on exec running the recipe before it returns.
    let refusal: string | null = null;
    const write: Recipe = (doc, page) => {
      // Stays undefined with no id and nothing selected, or with an id that isn't on this page;
      // then there is no target and no cell is written.
      const record = shape === undefined ? undefined : page.shapes[shape];
      const target: CellTarget | undefined =
        sheet === 'page' || sheet === 'doc' ? { t: sheet } : record && { t: 'shape', s: record };
      if (target) refusal = writeCellFormula(doc, page, target, cell, formula);
    };
    // The sheet is where protections are made: they don't bind it.
    store.exec('Edit ShapeSheet', write, { ofItself: true });
    if (refusal) store.showToast(refusal, 'error');
  },
});

def('runShapeAction', {
  label: 'Run Action',
  icon: 'play',
  needs: 'argument',
  run: ({ name, shape = store.sel[0] }: { name?: string; shape?: string } = {}) => {
    const record = shape === undefined ? undefined : store.docPage.shapes[shape];
    // Of several actions with the same name the first one counts: if it is disabled, a later one
    // isn't tried.
    const action = record?.actions?.find(action => action.name === name);
    if (record && action && !action.disabled) runShapeFormula(record, action.action);
  },
});

def('shapeName', {
  label: 'Shape Name',
  icon: 'tag',
  enabled: () => store.sel.length === 1,
  run: () => store.openDialog('shapeName'),
});
