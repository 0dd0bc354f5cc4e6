import type { CharStyle, ParaStyle } from './style.ts';

/** A text that is worked out when shown. */
export interface Field {
  type: string;
  fmt?: string;
  arg?: string;
}

export interface TextRun {
  t: string;
  s?: CharStyle;
  f?: Field;
}

/** A paragraph without runs is an empty line. */
export interface TextPara {
  runs: TextRun[];
  s?: ParaStyle;
}

export interface RichText {
  paras: TextPara[];
}

/** What the fields in one shape's text show. */
export interface FieldContext {
  now: Date;
  pageName: string;
  pageNumber: number;
  pageCount: number;
  fileName: string;
  title: string;
  author: string;
  company: string;
  shapeName: string;
  shapeId: string;
  master: string;
  width: string;
  height: string;
  angle: string;
  prop: (key: string) => string;
  user: (name: string) => string;
  formula?: (text: string, format?: string) => string;
  area?: string;
}
