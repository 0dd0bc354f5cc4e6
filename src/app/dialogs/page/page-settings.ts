import { applyChange } from '../../core/cells/cell.ts';
import { isMetric } from '../../core/model/page-scale.ts';
import { PAPER, printSheetSize, SAME_LENGTH } from '../../core/model/paper.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { setSheet } from '../../core/pages/sheet.ts';
import type { Doc, Page, PageScale, RouteStyle } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/** What Page Setup sets, each with a value. Lengths in inches. */
export interface PageSettings {
  paper: string;
  landscape: boolean;
  fit: 'fit' | 'actual';
  margins: number;
  center: boolean;
  w: number;
  h: number;
  autoSize: boolean;
  scale: PageScale | null;
  /** What lengths are shown in without a scale. */
  units: string;
  name: string;
  bg: boolean;
  /** A page id, or empty. */
  backPage: string;
  fill: string | null;
  routeStyle: RouteStyle;
  routeDir: string;
  jumpOn: string;
  jumpStyle: string;
  title: string;
  desc: string;
}

export type PageChanges = Partial<PageSettings>;

const SMALLEST = 0.5;
const TOLERANCE = 1e-6;

interface Size {
  w: number;
  h: number;
}

const isSameSheet = (a: Size, b: Size): boolean =>
  Math.abs(a.w - b.w) <= SAME_LENGTH && Math.abs(a.h - b.h) <= SAME_LENGTH;

/** The unit of a page when its scale is taken off. */
const plainUnits = ({ scale, units, plainUnits }: Page): string =>
  scale ? (plainUnits ?? (isMetric(scale.unit) ? 'mm' : 'in')) : units;

export function settingsOf(page: Page): PageSettings {
  const { w, h, autoSize, print, scale, name, bg, backPage, fill, layout, alt } = page;
  return {
    paper: print?.paper ?? 'Letter',
    landscape: print ? Boolean(print.landscape) : w > h,
    fit: print?.fit === 'fit' ? 'fit' : 'actual',
    margins: print?.margins ?? 0.25,
    center: Boolean(print?.center),
    w,
    h,
    autoSize: Boolean(autoSize),
    scale: scale ?? null,
    units: plainUnits(page),
    name,
    bg: Boolean(bg),
    backPage: backPage ?? '',
    fill: fill ?? null,
    routeStyle: layout.routeStyle ?? 'rightAngle',
    routeDir: layout.routeDir ?? 'tb',
    jumpOn: layout.jumpOn ?? 'last',
    jumpStyle: layout.jumpStyle ?? 'arc',
    title: alt?.title ?? '',
    desc: alt?.desc ?? '',
  };
}

/** Whether a page, or one of those behind it, has this page behind it. */
function leadsTo(pages: readonly Page[], from: string | undefined, id: string): boolean {
  const met = new Set<string>();
  for (let at = from; at && !met.has(at); at = pages.find(page => page.id === at)?.backPage) {
    if (at === id) return true;
    met.add(at);
  }
  return false;
}

/** The pages that can stand behind a page. */
export const backgroundsFor = ({ pages }: Doc, id: string): Page[] =>
  pages.filter(page => page.bg && !page.masterEdit && !leadsTo(pages, page.id, id));

/** Why a page can't have these settings; nothing when it can. */
export function refusal({ pages }: Doc, page: Page, { name, bg }: PageChanges): string | undefined {
  const wanted = name?.trim().toLowerCase();
  if (wanted && pages.some(other => other.id !== page.id && other.name.toLowerCase() === wanted)) {
    return `There's already a page named "${name!.trim()}".`;
  }
  const isLast = bg && isForeground(page) && pages.filter(isForeground).length < 2;
  return isLast ? 'A drawing needs at least one foreground page.' : undefined;
}

/** Writes what was changed into a page of a draft document; routes are left to the caller. */
export function applySettings(doc: Doc, page: Page, changes: PageChanges): void {
  const now = plain(page);
  const { scale, units, fill, backPage, title, desc } = changes;
  const w = Math.max(SMALLEST, changes.w ?? now.w);
  const h = Math.max(SMALLEST, changes.h ?? now.h);
  const isTurned = w === now.h && h === now.w && w !== h;
  const old = printSheetSize(now);
  const isOnPaper = old !== undefined && isSameSheet(now.autoBase ?? now, old);
  const { paper, landscape = isTurned && isOnPaper ? w > h : undefined, fit, margins, center } = changes;
  const [side, other] = (paper && Object.hasOwn(PAPER, paper) && PAPER[paper]) || [8.5, 11];
  const print = {
    ...(now.print ?? { margins: 0.25 }),
    ...(paper !== undefined && { paper, w: Math.min(side, other), h: Math.max(side, other) }),
    ...(landscape !== undefined && { landscape }),
    ...(fit !== undefined && { fit }),
    ...(margins !== undefined && { margins }),
    ...(center !== undefined && { center }),
  };
  applyChange(page, { print });

  if (changes.autoSize !== undefined) applyChange(page, { autoSize: changes.autoSize });
  const isResized = Math.abs(w - now.w) > TOLERANCE || Math.abs(h - now.h) > TOLERANCE;
  const sheet = printSheetSize({ print });
  if (page.autoSize && isOnPaper && sheet && (isTurned || !isResized)) {
    // A page that grows by sheets of its printer's paper goes on doing so.
    if (!isSameSheet(sheet, old)) setSheet(doc, page, sheet.w, sheet.h);
  } else if (isResized) setSheet(doc, page, w, h);

  if (scale !== undefined) {
    applyChange(page, { scale: scale ?? undefined, plainUnits: scale ? plainUnits(now) : undefined });
  }
  // On a page with a scale lengths are those of the scale.
  const unit =
    (scale === undefined ? now.scale : scale)?.unit ?? units ?? (scale === null ? plainUnits(now) : undefined);
  if (unit !== undefined && (scale !== undefined || units !== undefined)) applyChange(page, { units: unit });

  const name = changes.name?.trim();
  if (name) applyChange(page, { name });
  if (fill !== undefined) applyChange(page, { fill: fill ?? undefined });
  if (title !== undefined || desc !== undefined) {
    const alt = { title: title ?? now.alt?.title, desc: desc ?? now.alt?.desc };
    const filled = Object.fromEntries(Object.entries(alt).filter(([, text]) => text?.trim()));
    applyChange(page, { alt: Object.keys(filled).length ? filled : undefined });
  }
  if (backPage !== undefined) applyChange(page, { backPage: backPage || undefined });
  if (changes.bg !== undefined && changes.bg !== Boolean(now.bg)) setBackground(doc, page, changes.bg);

  for (const key of ['routeStyle', 'routeDir', 'jumpOn', 'jumpStyle'] as const) {
    if (changes[key] !== undefined) applyChange(page.layout, { [key]: changes[key] });
  }
}

/** Makes a page one that stands behind others, or one of the drawing's own, which stands behind none. */
function setBackground(doc: Doc, page: Page, bg: boolean): void {
  page.bg = bg;
  const pages = plain(doc).pages;
  if (!bg) {
    for (const [at, other] of pages.entries()) if (other.backPage === page.id) delete doc.pages[at]!.backPage;
  } else if (leadsTo(pages, page.backPage, page.id)) {
    delete page.backPage;
  }
  const places = pages.map((_, at) => at).sort((a, b) => Number(pages[a]!.bg) - Number(pages[b]!.bg));
  if (places.some((at, i) => at !== i)) doc.pages = places.map(at => doc.pages[at]!);
}
