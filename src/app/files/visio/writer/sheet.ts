import { xmlEscape } from '../../../lib/xml.ts';

type Value = string | number | boolean;

interface Cell {
  /** As it stands in the file. */
  v: string;
  u: string | undefined;
  f: string | undefined;
}

/** A number as files hold it: nine decimals at most, and never a negative zero. */
export const numberText = (value: number, decimals = 9): string => {
  const scale = 10 ** decimals;
  const whole = Math.round(value * scale) / scale + 0;
  return Number.isFinite(whole) ? String(whole) : '0';
};

/** The cells of a shape, a row or a style sheet, in the order in which they were set first. */
export class Cells {
  private readonly found = new Map<string, Cell>();

  /** Lengths are inches, angles radians; the unit only says how the value is shown. */
  set(name: string, value: Value, unit?: string, formula?: string): this {
    const v = typeof value === 'number' ? numberText(value) : typeof value === 'string' ? value : value ? '1' : '0';
    this.found.set(name, { v, u: unit, f: formula });
    return this;
  }

  points(name: string, points: number): this {
    return this.set(name, points / 72, 'PT');
  }

  value(name: string): string | undefined {
    return this.found.get(name)?.v;
  }

  /** Gives a cell a formula; false when there is no such cell. */
  tie(name: string, formula: string): boolean {
    const cell = this.found.get(name);
    if (cell) cell.f = formula;
    return cell !== undefined;
  }

  /** Takes away the cells that say just what others say already. */
  dropGiven(given: Cells): void {
    for (const [name, { v, u, f }] of given.found) {
      const own = this.found.get(name);
      if (own && own.v === v && own.u === u && own.f === f) this.found.delete(name);
    }
  }

  /** Takes over what others say and these don't. */
  fillFrom(given: Cells): void {
    for (const [name, cell] of given.found) if (!this.found.has(name)) this.found.set(name, cell);
  }

  get isEmpty(): boolean {
    return this.found.size === 0;
  }

  get xml(): string {
    let text = '';
    for (const [name, { v, u, f }] of this.found) {
      text += `<Cell N='${name}' V='${xmlEscape(v)}'`;
      if (u !== undefined) text += ` U='${u}'`;
      if (f !== undefined) text += ` F='${xmlEscape(f)}'`;
      text += '/>';
    }
    return text;
  }
}

/** How a row is known: by its name, or by its number and perhaps its type. */
interface RowKey {
  n?: string;
  t?: string;
  ix?: number;
}

export class Row extends Cells {
  constructor(readonly key: RowKey) {
    super();
  }

  override get xml(): string {
    const { n, t, ix } = this.key;
    const names = `${n === undefined ? '' : ` N='${xmlEscape(n)}'`}${t ? ` T='${t}'` : ''}${ix === undefined ? '' : ` IX='${ix}'`}`;
    return `<Row${names}>${super.xml}</Row>`;
  }
}

export class Section extends Cells {
  readonly rows: Row[] = [];

  constructor(
    readonly name: string,
    readonly ix?: number,
  ) {
    super();
  }

  row(key: RowKey): Row {
    const row = new Row(key);
    this.rows.push(row);
    return row;
  }

  override get xml(): string {
    const index = this.ix === undefined ? '' : ` IX='${this.ix}'`;
    return `<Section N='${this.name}'${index}>${super.xml}${this.rows.map(row => row.xml).join('')}</Section>`;
  }
}

/** The cells and sections of a shape, a page, a style sheet or the document. */
export class Sheet extends Cells {
  private readonly sections: Section[] = [];

  /** A new section. It is left out of the file as long as it has no rows. */
  section(name: string, ix?: number): Section {
    const section = new Section(name, ix);
    this.sections.push(section);
    return section;
  }

  find(name: string, ix?: number): Section | undefined {
    return this.sections.find(section => section.name === name && section.ix === ix);
  }

  override get xml(): string {
    const shown = this.sections.filter(({ rows }) => rows.length > 0);
    return super.xml + shown.map(section => section.xml).join('');
  }
}

/** Attributes in single quotes; those without a value are left out. */
export const attributes = (values: Record<string, Value | undefined>): string =>
  Object.entries(values)
    .map(([name, value]) => {
      if (value === undefined) return '';
      const text = typeof value === 'number' ? numberText(value) : typeof value === 'boolean' ? Number(value) : value;
      return ` ${name}='${xmlEscape(String(text))}'`;
    })
    .join('');
