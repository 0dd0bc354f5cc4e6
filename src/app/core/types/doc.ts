import type { DataGraphic, DataSet, Recordset, ReportDef } from './data.ts';
import type { Rect } from './geometry.ts';
import type { Master } from './master.ts';
import type { Page } from './page.ts';
import type { StyleSheet } from './style.ts';
import type { ThemeRef } from './theme.ts';

export interface DocProps {
  /** ISO times. */
  created?: string;
  modified?: string;
  title?: string;
  subject?: string;
  author?: string;
  manager?: string;
  company?: string;
  language?: string;
  category?: string;
  keywords?: string;
  comments?: string;
  hyperlinkBase?: string;
  /** Personal information was removed and stays out. */
  noPersonal?: boolean;
}

/** A stored picture. */
export interface Asset {
  mime: string;
  /** A data address, or empty. */
  data: string;
  name?: string;
  /** Data address of the file that the picture was made from. */
  source?: string;
}

export interface MacroStep {
  cmd: string;
  arg?: unknown;
}

export interface Macro {
  name: string;
  desc?: string;
  steps: MacroStep[];
}

/** An area of a page offered as a slide; the rectangle in page inches. */
export interface Snippet {
  id: string;
  title: string;
  page: string;
  rect: Rect;
  /** It showed all that was drawn on its page, and does so when there is more. */
  whole?: boolean;
}

/** Texts with margins in inches and a size in points. */
export interface HeaderFooter {
  hl?: string;
  hc?: string;
  hr?: string;
  fl?: string;
  fc?: string;
  fr?: string;
  hMargin?: number;
  fMargin?: number;
  font?: string;
  size?: number;
  color?: string;
}

export interface DocProtection {
  styles?: boolean;
  shapes?: boolean;
  preview?: boolean;
  backgrounds?: boolean;
  masters?: boolean;
}

export interface ValidationSettings {
  ruleSets?: string[];
  ignored?: string[];
  disabled?: string[];
}

/** How tags of one kind are written. */
export interface TagFormat {
  sep: string;
  digits: number;
  start: number;
  suffix: string;
}

/** A drawing. Plain data throughout: it serialises to JSON as it is. */
export interface Doc {
  v: number;
  id: string;
  props: DocProps;
  theme: ThemeRef;
  /** Foreground pages in tab order, then background pages. */
  pages: Page[];
  /** The document's own copies of the masters that its shapes refer to. */
  masters: Record<string, Master>;
  assets: Record<string, Asset>;
  recordsets: Recordset[];
  dataGraphics: Record<string, DataGraphic>;
  /** The counter behind shape ids; it only grows. */
  nextId: number;
  units: 'us' | 'metric';
  template?: string;
  stencils: string[];
  /** What those of the user's own are called. */
  stencilNames?: Record<string, string>;
  solutions: string[];
  styles?: StyleSheet[];
  fx?: Record<string, string>;
  user?: Record<string, string>;
  cells?: Record<string, string>;
  dataSets?: DataSet[];
  reports?: ReportDef[];
  snippets?: Snippet[];
  macros?: Macro[];
  validation?: ValidationSettings;
  protect?: DocProtection;
  headerFooter?: HeaderFooter;
  pidFormats?: Record<string, TagFormat>;
}
