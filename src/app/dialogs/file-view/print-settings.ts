import { PAPER, sheetSize } from '../../core/model/paper.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import type { PrintOptions } from '../../exchange/print/print-html.ts';
import type { SheetFit, Size } from '../../exchange/print/sheets.ts';
import { pageInSight } from '../../ui/view-area.ts';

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

const RANGE = /^\s*(\d+)?\s*(?:(?<through>[-–—]|to)\s*(\d+)?\s*)?$/i;

/** The pages that typed numbers name, in the order typed: "2, 5-7" or "98-". What names none is left out. */
export function pagesInRange<T>(pages: readonly T[], range: string): T[] {
  return range.split(/[,;]/).flatMap(part => {
    const found = RANGE.exec(part);
    const [, first, through, last] = found ?? [];
    if (!first && !last) return [];
    const from = Number(first ?? 1);
    const to = last ? Number(last) : through ? pages.length : from;
    // "98-" names nothing in a drawing of 3 pages, "7-3" the same as "3-7".
    if (!last && from > to) return [];
    return pages.slice(Math.max(0, Math.min(from, to) - 1), Math.max(from, to));
  });
}

/** What can be printed: the pages, and of a drawing that has only backgrounds the current one. */
function printablePages(): readonly Page[] {
  const pages = store.doc.pages.filter(isForeground);
  return pages.length > 0 ? pages : [store.docPage];
}

/** Why the typed pages can't be printed, if so. */
export function rangeProblem(range: string): string | undefined {
  if (!range.trim()) return 'Enter the pages to print, such as 1-3, 5.';
  return pagesInRange(printablePages(), range).length > 0
    ? undefined
    : `"${range.trim()}" names no page of this drawing.`;
}

/** The pages that are chosen; all of them while the typed ones name none. */
export function pagesToPrint({ pages, range }: PrintSettings): readonly Page[] {
  const all = printablePages();
  if (pages === 'all') return all;
  if (pages !== 'range') return [store.docPage];
  const named = pagesInRange(all, range);
  return named.length > 0 ? named : all;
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
    // Until the user turns the paper, a drawing may have pages of both kinds.
    ownWay: settings.landscape === firstSettings(store.docPage).landscape,
    ...(pages === 'selection' && { ids: store.sel }),
    ...(pages === 'view' && { view: pageInSight() }),
    ...(store.doc.headerFooter && { header: store.doc.headerFooter }),
    fileName: store.fileName,
  };
}
