import { clamp } from '../geometry/rect.ts';
import type { Page } from '../types/index.ts';

/** Paper sizes in inches, width by height of the upright sheet; a ledger lies. */
export const PAPER: Record<string, readonly [number, number]> = {
  Letter: [8.5, 11],
  Legal: [8.5, 14],
  Tabloid: [11, 17],
  Ledger: [17, 11],
  Executive: [7.25, 10.5],
  Statement: [5.5, 8.5],
  'ANSI C': [17, 22],
  'ANSI D': [22, 34],
  'ANSI E': [34, 44],
  'Arch A': [9, 12],
  'Arch B': [12, 18],
  'Arch C': [18, 24],
  'Arch D': [24, 36],
  'Arch E': [36, 48],
  A5: [5.827, 8.268],
  A4: [8.268, 11.693],
  A3: [11.693, 16.535],
  A2: [16.535, 23.386],
  A1: [23.386, 33.11],
  A0: [33.11, 46.811],
  B5: [6.929, 9.843],
  B4: [9.843, 13.898],
};

/**
 * The side of a page as it is meant, in inches: paper sizes are kept to a thousandth of an inch, by which A4 would be
 * 210.007 mm wide.
 */
export function meantSide(inches: number): number {
  const meant = Math.round(inches * 25.4) / 25.4;
  return Math.abs(inches - meant) <= 0.0005 ? meant : inches;
}

/** A sheet as it lies, whichever of its sides comes first. */
export function sheetSize(side: number, other: number, landscape: boolean): { w: number; h: number } {
  const [short, long] = [Math.min(side, other), Math.max(side, other)];
  return landscape ? { w: long, h: short } : { w: short, h: long };
}

/**
 * Lengths on paper that differ by no more, in inches, are the same: nobody can tell them apart, and programs round the sides
 * of papers differently.
 */
export const SAME_LENGTH = 0.01;

/** The name of the paper that is as large as a page, whichever way that lies. */
export function paperOfSize(w: number, h: number): string | undefined {
  const isSize = (a: number, b: number) => Math.abs(a - w) < SAME_LENGTH && Math.abs(b - h) < SAME_LENGTH;
  const all = Object.entries(PAPER);
  // A tabloid that lies is a ledger.
  return (all.find(([, [a, b]]) => isSize(a, b)) ?? all.find(([, [a, b]]) => isSize(b, a)))?.[0];
}

/** The printed sheet of a page as it lies; nothing without print settings. */
export const printSheetSize = ({ print }: Pick<Page, 'print'>): { w: number; h: number } | undefined =>
  print && sheetSize(print.w, print.h, print.landscape);

/** What margins leave of a side of the paper, which is an inch at least. */
export const printedLength = (side: number, margins = 0): number => side - 2 * clamp(margins, 0, (side - 1) / 2);

/**
 * What each sheet shows of a page that is printed on several. A side of the page that the paper covers needs no margins,
 * and one that is fitted to the paper has no breaks; nothing without print settings.
 */
export function pageBreakSteps(page: Pick<Page, 'w' | 'h' | 'print'>): { w: number; h: number } | undefined {
  const sheet = printSheetSize(page);
  const step = (length: number, side: number) =>
    length <= side + SAME_LENGTH || page.print.fit === 'fit'
      ? Math.max(length, side)
      : printedLength(side, page.print.margins);
  return sheet && { w: step(page.w, sheet.w), h: step(page.h, sheet.h) };
}

/** Whether something is as large as the page, such as the border of a sheet. */
export const isPageSized = (page: Pick<Page, 'w' | 'h'>, { w, h }: { w: number; h: number }): boolean =>
  Math.abs(w - page.w) < 0.02 && Math.abs(h - page.h) < 0.02;
