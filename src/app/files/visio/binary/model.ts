import type { SummaryInfo } from './property-set.ts';

/** A binary drawing in the words of the Visio package format. */
export interface VsdModel {
  version: number;
  /** "#" and six hexadecimal digits, by colour number. */
  colors: string[];
  fonts: Map<number, string>;
  styles: VsdStyle[];
  masters: VsdMaster[];
  pages: VsdPage[];
  props: SummaryInfo;
  /** Texts for the user, each once. */
  warnings: string[];
}

export interface VsdCell {
  n: string;
  v: string;
  /** Unit name. */
  u?: string;
  /** Formula. */
  f?: string;
}

export interface VsdRow {
  /** Row type, such as "MoveTo". */
  t?: string;
  n?: string;
  ix?: number;
  /** The row of the master isn't there. */
  del?: true;
  cells: VsdCell[];
}

export interface VsdSection {
  n: string;
  ix?: number;
  /** It says which rows there are: its own, and the master's with these indexes. */
  keeps?: readonly number[];
  cells: VsdCell[];
  rows: VsdRow[];
}

/** What is known of a text field: its unit code, and its value when it is a number. */
export interface FieldInfo {
  unit: number;
  value?: number;
}

export interface RawText {
  /** With U+FFFC where a field stands. */
  text: string;
  /** Lengths of the runs of each character format. */
  chars: number[];
  /** Lengths of the runs of each paragraph format. */
  paras: number[];
  /** What each field shows. */
  fields: string[];
  info: FieldInfo[];
}

export interface VsdPicture {
  type: 'Bitmap' | 'MetaFile' | 'EnhMetaFile';
  compression: 'BMP' | 'PNG' | 'JPEG' | 'GIF' | 'TIFF' | 'WMF' | 'EMF';
  data: Uint8Array;
}

export interface VsdSheet {
  cells: VsdCell[];
  sections: VsdSection[];
  /** Ids of shapes in drawing order; may be empty. */
  order: number[];
  /** Content of a Visio Text element, as markup. */
  text?: string;
  raw?: RawText;
  /** Ids of the shapes that the ends of a connector are glued to. */
  begin?: number;
  end?: number;
  foreign?: VsdPicture;
}

export interface VsdShape extends VsdSheet {
  id: number;
  type: 'Shape' | 'Group' | 'Guide' | 'Foreign';
  /** Id of the group; 0 for none. */
  parent: number;
  master?: number;
  masterShape?: number;
  lineStyle?: number;
  fillStyle?: number;
  textStyle?: number;
  name?: string;
  nameU?: string;
  children: VsdShape[];
}

export interface VsdStyle extends VsdSheet {
  id: number;
  name: string;
  nameU: string;
  lineStyle?: number;
  fillStyle?: number;
  textStyle?: number;
}

export interface VsdMaster {
  id: number;
  name: string;
  nameU: string;
  sheet: VsdSheet;
  shapes: VsdShape[];
}

export interface VsdPage {
  id: number;
  name: string;
  nameU: string;
  background: boolean;
  backPage?: number;
  sheet: VsdSheet;
  shapes: VsdShape[];
}

/** What the sheets of a page take from it. */
export interface SheetContext {
  /** Shadow offset in inches. */
  shadowX: number;
  shadowY: number;
  /** Unit code. */
  drawingUnit: number;
}
