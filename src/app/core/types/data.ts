export type DataType = 'string' | 'list' | 'number' | 'bool' | 'varlist' | 'date' | 'duration' | 'currency';

/** One field of shape data. */
export interface DataField {
  key: string;
  label: string;
  type: DataType;
  value: string;
  /** For a list: the choices separated by ";". For others how the value is shown, such as "$#,##0.00". */
  format?: string;
  prompt?: string;
  hidden?: boolean;
  sort?: string;
  ask?: boolean;
  /** On the page of a master that is being edited: the key by which shapes have this field, or "" for one that is new. */
  was?: string;
}

/** A named set of fields that can be given to shapes. */
export interface DataSet {
  id: string;
  name: string;
  fields: DataField[];
}

export interface DataRow {
  id: string;
  /** Texts by column. */
  cells: Record<string, string>;
  /** How the workbook shows numbers, by column, where a column has several formats; blank for the number as it is. */
  formats?: Record<string, string>;
}

/** An imported table. */
export interface Recordset {
  id: string;
  name: string;
  /** Path of the file it was read from; empty for pasted data. */
  source: string;
  /** Name of the table in that file; it is found by the recordset's name when missing. */
  sheet?: string;
  columns: string[];
  /** The column that identifies rows. */
  key: string;
  /** ISO 8601 time of the last import or refresh. */
  refreshed: string;
  rows: DataRow[];
  /** Rows that were missing at the last refresh though shapes name them. */
  gone?: DataRow[];
  cols?: Record<string, { label?: string; hidden?: boolean; type?: DataType; format?: string }>;
  /** `every` in minutes. */
  refresh?: { every?: number; onOpen?: boolean; keepEdits?: boolean };
}

/** A row was linked because its cell in a column equals a field of the shape, or its text. */
export interface LinkMatch {
  column: string;
  field: string;
}

/** The row of a recordset that a shape shows. */
export interface DataLink {
  rs: string;
  row: string;
  /** Nothing for rows that somebody chose. */
  match?: LinkMatch;
}

export interface DataGraphicPos {
  h?: 'farLeft' | 'left' | 'center' | 'right' | 'farRight';
  v?: 'above' | 'top' | 'middle' | 'bottom' | 'below';
}

export interface DataGraphicRule {
  op: string;
  a?: string;
  b?: string;
  color?: string;
  text?: string;
  icon?: number;
  /** The program made it for a single value, and nobody has changed it. */
  auto?: boolean;
}

export interface DataGraphicItem {
  id: string;
  kind: 'text' | 'bar' | 'icon' | 'color';
  field: string;
  label?: boolean;
  pos?: DataGraphicPos;
  /** Inches that a text may take across its place; a longer one gets smaller letters, then more lines. */
  room?: number;
  /** Short of room, a text goes on in the next line before its letters get much smaller. */
  wraps?: boolean;
  style?: string;
  min?: number;
  max?: number;
  fields?: string[];
  rules?: DataGraphicRule[];
}

export interface DataGraphic {
  id: string;
  name: string;
  items: DataGraphicItem[];
  defaultPos?: DataGraphicPos;
  hideText?: boolean;
}

export interface ReportDef {
  id: string;
  name: string;
  desc?: string;
  scope: 'all' | 'page' | 'sel';
  criteria: { field: string; op: string; value: string }[];
  props: string[];
  title: string;
  groupBy?: string;
  totals: { field: string; fn: 'count' | 'sum' | 'avg' | 'min' | 'max' }[];
  sort: { by: string; desc?: boolean }[];
  decimals?: number;
  showUnits?: boolean;
}
