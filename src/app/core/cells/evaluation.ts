import { withFields } from '../fields.ts';
import { evalFormulaText } from '../formula/evaluate.ts';
import type { CellValue, EvalContext } from '../formula/types.ts';
import { errorValue, isError, textValue } from '../formula/value.ts';
import { plainTextOf } from '../model/rich-text.ts';
import { type CellTarget, shapeByNumber } from '../model/sheet.ts';
import { sideFactors, stretched } from '../model/stretched.ts';
import { effectiveStyle } from '../style/effective.ts';
import { layoutText } from '../text/layout.ts';
import { resolveColor } from '../theme/color.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { cellChange, getCell } from './cell.ts';
import { formulaFact } from './facts.ts';
import { normalizeControlsName } from './names.ts';
import { keyOf } from './rows.ts';

/** The height of a bar whose formula gives nothing, in inches: a shape can't be without a size. */
const HAIR = 0.001;

/**
 * The size that a shape gets from a formula. A bar for a negative value lies on the other side of its base line: there
 * the formula for its middle puts it. One that is pinned elsewhere than in its middle has no such side.
 */
function givenSize(s: Shape, name: string, value: number): number {
  const pin = (/^width$/i.test(name) ? s.locX : s.locY) ?? 0.5;
  return s.kind !== 'line' && Math.abs(pin - 0.5) < 1e-6 ? Math.max(HAIR, Math.abs(value)) : HAIR;
}

/** Carries out the action functions of a formula, such as GOTOPAGE; may give a value. */
export type ActionHandler = (target: CellTarget, action: string, args: CellValue[]) => CellValue | undefined;

/**
 * One run over the cells of a page. Every formula is evaluated once, when it is first asked for. The records are plain
 * ones and never changed: a run that writes puts new ones into `doc` and `page`.
 */
export class Evaluation {
  private readonly memo = new Map<string, CellValue>();
  private readonly busy = new Set<string>();
  /** Ids of the shapes that have new records. */
  readonly written = new Set<string>();
  private names: Map<string, string> | undefined;

  constructor(
    public doc: Doc,
    public page: Page,
    private readonly options: {
      writes?: boolean;
      act?: ActionHandler;
      /** Cells have the values that the records hold, whatever their formulas would give. */
      asStored?: boolean;
    } = {},
  ) {}

  /** The value of a formula for a sheet; never throws. */
  formula(target: CellTarget, text: string): CellValue {
    return evalFormulaText(text, this.context(target));
  }

  cell(sheet: CellTarget, name: string): CellValue {
    const target = this.latest(sheet);
    const formulas = formulasOf(this.doc, this.page, target);
    const full = normalizeControlsName(name);
    const key = keyOf(formulas, full);
    if (key === undefined || this.options.asStored)
      return getCell(this.doc, this.page, target, full) ?? errorValue('#REF!');

    const id = `${target.t === 'shape' ? target.s.id : target.t}|${key}`;
    const known = this.memo.get(id);
    if (known) return known;
    if (this.busy.has(id)) return errorValue('#CIRC!');
    this.busy.add(id);
    const value = this.formula(target, formulas![key]!);
    this.busy.delete(id);
    this.memo.set(id, value);
    if (this.options.writes && !isError(value)) this.write(this.latest(target), key, value);
    return value;
  }

  /** The sheet's record as the run has it now. */
  private latest(target: CellTarget): CellTarget {
    if (target.t !== 'shape') return target;
    const now = this.page.shapes[target.s.id];
    return now && now !== target.s ? { t: 'shape', s: now } : target;
  }

  private write(target: CellTarget, name: string, given: CellValue): void {
    const old = getCell(this.doc, this.page, target, name);
    if (old && sameCellValue(old, given)) return;
    let value = given;
    if (target.t === 'shape' && /^(width|height)$/i.test(name) && given.k === 'n' && given.v <= 0) {
      value = { ...given, v: givenSize(target.s, name, given.v) };
      if (old && sameCellValue(old, value)) return;
    }
    const change = cellChange(this.doc, this.page, target, name, value);
    if (!change) return;
    if (target.t === 'shape') {
      const { children, w, h } = target.s;
      const s = withFields(target.s, change as Partial<Shape>);
      this.putShape(s);
      if (children && (s.w !== w || s.h !== h)) this.stretch(children, s.w / (w || 1), s.h / (h || 1));
    } else if (target.t === 'page') this.page = withFields(this.page, change as Partial<Page>);
    else this.doc = withFields(this.doc, change as Partial<Doc>);
  }

  /** Members take part in a new size of their group; their own formulas may say otherwise. */
  private stretch(members: readonly string[], fx: number, fy: number): void {
    for (const id of members) {
      const member = this.page.shapes[id];
      if (!member) continue;
      this.putShape({ ...member, ...stretched(member, fx, fy) });
      const by = sideFactors(member, fx, fy);
      this.stretch(member.children ?? [], by.w, by.h);
    }
  }

  /** Puts a new record in the place of a shape's old one. */
  putShape(s: Shape): void {
    if (!this.written.size) this.page = { ...this.page, shapes: { ...this.page.shapes } };
    this.written.add(s.id);
    this.page.shapes[s.id] = s;
  }

  private sheet(own: CellTarget, name: string | undefined): CellTarget | undefined {
    if (name === undefined) return own;
    if (/^thepage$/i.test(name)) return { t: 'page' };
    if (/^thedoc$/i.test(name)) return { t: 'doc' };
    const s = shapeByNumber(this.page, name) ?? this.shapeNamed(name);
    return s && { t: 'shape', s };
  }

  private shapeNamed(name: string): Shape | undefined {
    if (!this.names) {
      this.names = new Map();
      for (const id in this.page.shapes) {
        const key = this.page.shapes[id]!.name.toLowerCase();
        if (!this.names.has(key)) this.names.set(key, id);
      }
    }
    return this.page.shapes[this.names.get(name.toLowerCase()) ?? ''];
  }

  private context(target: CellTarget): EvalContext {
    const { act } = this.options;
    const s = target.t === 'shape' ? target.s : undefined;
    return {
      ref: (name, cell) => {
        const sheet = this.sheet(target, name);
        if (sheet?.t === 'shape' && /^thetext$/i.test(cell)) return textValue(plainTextOf(sheet.s));
        return sheet ? this.cell(sheet, cell) : errorValue('#REF!');
      },
      info: (name, argument) => formulaFact(this.doc, this.page, s, name, argument),
      textSize: width => (s ? textSize(this.doc, this.page, s, width) : { w: 0, h: 0 }),
      color: reference => resolveColor(reference, themeOf(this.doc, this.page)),
      ...(act && { act: (action, args) => act(target, action, args) }),
    };
  }
}

export function formulasOf(doc: Doc, page: Page, target: CellTarget): Record<string, string> | undefined {
  return (target.t === 'shape' ? target.s : target.t === 'page' ? page : doc).fx;
}

/** Whether a cell holds the value already, as near as the records keep it. */
export function sameCellValue(a: CellValue, b: CellValue): boolean {
  if (a.k === 'n' && b.k === 'n') {
    const isDate = a.u === 'date' || b.u === 'date';
    return Math.abs(a.v - b.v) <= (isDate ? 1e-6 : 1e-7 * Math.max(1, Math.abs(a.v), Math.abs(b.v)));
  }
  const isText = (value: CellValue) => value.k === 's' || value.k === 'c';
  if (isText(a) && isText(b))
    return String((a as { v: string }).v).toLowerCase() === (b as { v: string }).v.toLowerCase();
  return (a.k === 'n' && b.k === 's' && String(a.v) === b.v) || (a.k === 's' && b.k === 'n' && a.v === String(b.v));
}

/** The size of the shape's text with its margins, in inches. */
function textSize(doc: Doc, page: Page, s: Shape, width?: number): { w: number; h: number } {
  const { char, para, block } = effectiveStyle(doc, s, themeOf(doc, page));
  const across = ((block.marginL ?? 4) + (block.marginR ?? 4)) / 72;
  const down = ((block.marginT ?? 4) + (block.marginB ?? 4)) / 72;
  if (!s.text || !plainTextOf(s)) return { w: across, h: down };
  const wraps = width !== undefined && width > 0;
  const room = wraps ? Math.max(0.01, width - across) : 10_000;
  const layout = layoutText(s.text, char, para, room * 72, 100_000, 'top', { wrap: wraps });
  return { w: layout.w / 72 + across, h: layout.h / 72 + down };
}
