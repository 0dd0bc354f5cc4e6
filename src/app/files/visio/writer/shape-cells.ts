import { renameSheets } from '../../../core/formula/rename-sheets.ts';
import { shapeByName } from '../../../core/model/sheet.ts';
import type { Doc, Page, Shape, TabStop } from '../../../core/types/index.ts';
import { STANDARD_SHEETS } from './standard-sheets.ts';

/** Numbers of a page's shapes in a Visio file: from 1, each shape before its members. */
export function visioShapeIds(page: Page): Map<string, number> {
  const numbers = new Map<string, number>();
  const enter = (ids: readonly string[]) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (!shape || numbers.has(id)) continue;
      numbers.set(id, numbers.size + 1);
      enter(shape.children ?? []);
    }
  };
  enter(page.root);
  return numbers;
}

/** A formula whose references to shapes of the page name them by their new numbers: several may have the same name. */
export function renumberSheetRefs(formula: string, page: Page, numbers: ReadonlyMap<string, number>): string {
  return renameSheets(formula, sheet => {
    const id = /^the(?:page|doc)$/i.test(sheet) ? undefined : shapeByName(page, sheet)?.id;
    const number = id === undefined ? undefined : numbers.get(id);
    return number === undefined ? undefined : `Sheet.${number}`;
  });
}

/** The style sheets of a shape; `standard` is 1 for shapes and 2 for connectors. */
export function styleAttrs({ styles = [] }: Doc, { styleRefs = {} }: Shape, standard: number) {
  const sheet = (id: string | undefined) => {
    const index = styles.findIndex(style => style.id === id);
    return index < 0 ? standard : STANDARD_SHEETS.length + index;
  };
  return { LineStyle: sheet(styleRefs.line), FillStyle: sheet(styleRefs.fill), TextStyle: sheet(styleRefs.text) };
}

const ALIGNMENTS = ['left', 'center', 'right', 'decimal'];

/** The cells of a row of tab stops; none without stops. */
export function tabCells(tabs: readonly TabStop[] = []): { n: string; v: number; u?: string }[] {
  return tabs.flatMap(({ pos, align = 'left' }, i) => [
    { n: `Position${i + 1}`, v: pos / 72, u: 'IN' },
    { n: `Alignment${i + 1}`, v: Math.max(0, ALIGNMENTS.indexOf(align)) },
  ]);
}
