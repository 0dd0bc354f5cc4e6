import type { CharStyle, FieldContext, TextPara, TextRun } from '../types/index.ts';
import { applyCaps } from './caps.ts';
import { fieldText } from './field.ts';
import { DEFAULT_SIZE, measurer } from './measure.ts';

/** What all pieces of a run have in common. */
export interface RunLook {
  s: CharStyle;
  /** The font size in effect. */
  size: number;
  /** Baseline shift, positive downwards. */
  shift: number;
  field: boolean;
  measure: (text: string) => number;
}

/** A tab, a stretch of other white space or a word; all of a run have the same look record. */
export interface Piece {
  text: string;
  blank: boolean;
  look: RunLook;
}

const ERROR_CODE = /^#(?:[A-Z/]+|DIV\/0)[!?]?$/;

function shownText({ t = '', f }: TextRun, fields: FieldContext | undefined): string {
  if (!f || !fields) return t;
  const text = fieldText(f, fields);
  return f.type === 'formula' && t && ERROR_CODE.test(text) ? t : text;
}

export function lookOf(s: CharStyle, field = false): RunLook {
  const full = s.size ?? DEFAULT_SIZE;
  const raised = s.pos === 'super' || s.pos === 'sub';
  const size = raised ? 0.66 * full : full;
  const shift = raised ? full * (s.pos === 'super' ? -0.35 : 0.15) : 0;
  return { s, size, shift, field, measure: measurer(s, size) };
}

/** The pieces of a paragraph in order. */
export function piecesOf(para: TextPara, char: CharStyle, fields: FieldContext | undefined): Piece[] {
  const pieces: Piece[] = [];
  for (const run of para.runs) {
    const s = run.s ? { ...char, ...run.s } : char;
    const text = applyCaps(shownText(run, fields), s.caps);
    const parts = text.match(/\t|[^\S\t]+|\S+/g);
    if (!parts) continue;
    const look = lookOf(s, !!run.f);
    for (const part of parts) pieces.push({ text: part, blank: /^\s/.test(part), look });
  }
  return pieces;
}
