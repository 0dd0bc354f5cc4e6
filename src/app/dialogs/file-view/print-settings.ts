import { PAPER, sheetSize } from '../../core/model/paper.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { visibleRect } from '../../core/view/viewport.ts';
import type { PrintOptions } from '../../exchange/print/print-html.ts';
import type { SheetFit, Size } from '../../exchange/print/sheets.ts';

/** The choices of the Print page; they are not kept. */
export interface PrintSettings extends Required<SheetFit> {
  pages: 'all' | 'current' | 'selection' | 'view' | 'range';
  /** Typed page numbers, such as "1-3, 5". */
  range: string;
  copies: number;
  landscape: boolean;
  /** A key of `PAPER`. */
  paper: string;
  gray: boolean;
  noBackground: boolean;
}

/** The least and the most that the numbers of the Print page may be. */
export const LIMITS = {
  copies: [1, 99],
  percent: [1, 1000],
  across: [1, 20],
  down: [1, 20],
} as const satisfies Partial<Record<keyof PrintSettings, readonly [number, number]>>;

export function firstSettings({ print }: Page): PrintSettings {
  return {
    pages: 'all',
    range: '',
    copies: 1,
    landscape: print.landscape === true,
    paper: Object.hasOwn(PAPER, print.paper) ? print.paper : 'Letter',
    fit: print.fit === 'fit' ? 'fit' : 'actual',
    percent: 100,
    across: 1,
    down: 1,
    overlap: 0,
    gray: false,
    noBackground: false,
  };
}

export const paperSize = ({ paper, landscape }: Pick<PrintSettings, 'paper' | 'landscape'>): Size =>
  sheetSize(...PAPER[paper]!, landscape);

/** The pages that typed numbers name, in the order typed; all of them when it names none. */
export function pagesInRange<T>(pages: readonly T[], range: string): readonly T[] {
  const chosen = range.split(',').flatMap(part => {
    const [, from, to = from] = /^\s*(\d+)\s*(?:-\s*(\d+)\s*)?$/.exec(part) ?? [];
    const [a, b] = [Number(from), Number(to)];
    return from ? pages.slice(Math.max(0, Math.min(a, b) - 1), Math.max(a, b)) : [];
  });
  return chosen.length > 0 ? chosen : pages;
}

export function pagesToPrint({ pages, range }: PrintSettings): readonly Page[] {
  const all = store.doc.pages.filter(isForeground);
  if (pages === 'all') return all;
  return pages === 'range' ? pagesInRange(all, range) : [store.docPage];
}

export function printOptions(settings: PrintSettings): PrintOptions {
  const { pages, fit, percent, across, down, overlap, gray, noBackground } = settings;
  return {
    fit,
    percent,
    across,
    down,
    overlap,
    gray,
    noBackground,
    paper: paperSize(settings),
    ...(pages === 'selection' && { ids: store.sel }),
    ...(pages === 'view' && { view: visibleRect() }),
    ...(store.doc.headerFooter && { header: store.doc.headerFooter }),
    fileName: store.fileName,
  };
}
