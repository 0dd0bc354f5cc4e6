import type {
  CellSource,
  RawShape,
  StyleLinks,
  VisioCell,
  VisioRow,
  VisioSection,
  VisioStyleSheet,
} from './raw-shape.ts';

export type StyleKind = 'line' | 'fill' | 'text';

/** What a master gives to a shape, or a shape itself; style sheets ask without a shape's other fields. */
export type StyledSheet = Pick<RawShape, 'cells' | 'sections'> & StyleLinks;

const kinds = (kind: StyleKind, names: string): [string, StyleKind][] => names.split(' ').map(name => [name, kind]);

/** The cells that style sheets give, by kind; every other cell comes from the master alone. */
const STYLE_KINDS: ReadonlyMap<string, StyleKind> = new Map([
  ...kinds(
    'line',
    'LineWeight LineColor LinePattern Rounding EndArrowSize BeginArrow EndArrow LineCap BeginArrowSize LineColorTrans ' +
      'CompoundType LineGradientEnabled LineGradientDir LineGradientAngle',
  ),
  ...kinds(
    'fill',
    'FillForegnd FillBkgnd FillPattern ShdwForegnd ShdwBkgnd ShdwPattern FillForegndTrans FillBkgndTrans ' +
      'ShdwForegndTrans ShdwBkgndTrans ShapeShdwType ShapeShdwOffsetX ShapeShdwOffsetY ShapeShdwObliqueAngle ' +
      'ShapeShdwScaleFactor ShapeShdwBlur ShapeShdwShow FillGradientEnabled FillGradientDir FillGradientAngle ' +
      'FillGradientShape RotateGradientWithShape UseGroupGradient GlowColor GlowColorTrans GlowSize SoftEdgesSize ' +
      'ReflectionTrans ReflectionSize ReflectionDist ReflectionBlur BevelTopType BevelTopWidth BevelTopHeight ' +
      'RotationXAngle RotationYAngle RotationZAngle Perspective KeepTextFlat SketchEnabled SketchAmount SketchFillChange',
  ),
  ...kinds(
    'text',
    'LeftMargin RightMargin TopMargin BottomMargin VerticalAlign TextBkgnd DefaultTabStop TextDirection TextBkgndTrans',
  ),
]);

const STYLE_SECTIONS: ReadonlyMap<string, StyleKind> = new Map([
  ...kinds('text', 'Character Paragraph Tabs'),
  ...kinds('line', 'LineGradient'),
  ...kinds('fill', 'FillGradient'),
]);

/** The rows of a section in their order, with what comes from masters or style sheets alone: rows, or cells of others. */
export interface MergedRows {
  rows: VisioRow[];
  fromMaster: ReadonlySet<VisioRow | VisioCell>;
}

export interface MergedGeometry {
  section: VisioSection;
  rows: VisioRow[];
  fromMaster: ReadonlySet<VisioRow | VisioCell>;
}

const NO_ROWS: MergedRows = { rows: [], fromMaster: new Set() };

/** Finds the values of cells: those of the shape, else of its master, else of its style sheets. */
export class VisioStyleResolver {
  private readonly chains = new Map<string, readonly VisioStyleSheet[]>();

  constructor(private readonly styles: ReadonlyMap<string, VisioStyleSheet>) {}

  /** The style sheets from one onwards, each the one from which the last inherits this kind. */
  styleChain(start: string | undefined, kind: StyleKind): readonly VisioStyleSheet[] {
    if (start === undefined) return [];
    const key = `${kind} ${start}`;
    let chain = this.chains.get(key);
    if (!chain) {
      const found = new Set<VisioStyleSheet>();
      for (let id: string | undefined = start; id !== undefined; ) {
        const sheet = this.styles.get(id);
        if (!sheet || found.has(sheet)) break;
        found.add(sheet);
        id = sheet[`${kind}Style`];
      }
      chain = [...found];
      this.chains.set(key, chain);
    }
    return chain;
  }

  private sheetsOf(shape: StyledSheet, chain: readonly StyledSheet[], kind: StyleKind): readonly VisioStyleSheet[] {
    const key = `${kind}Style` as const;
    return this.styleChain(shape[key] ?? chain.find(source => source[key] !== undefined)?.[key], kind);
  }

  cell(shape: StyledSheet, chain: readonly StyledSheet[], name: string): VisioCell | undefined {
    const own = shape.cells.get(name);
    if (own?.v) return own;
    for (const source of chain) {
      const found = source.cells.get(name);
      if (found?.v) return found;
    }
    const kind = STYLE_KINDS.get(name);
    if (kind) {
      for (const sheet of this.sheetsOf(shape, chain, kind)) {
        const found = sheet.cells.get(name);
        if (found?.v) return found;
      }
    }
    return own;
  }

  /** The value as a number; the standard when there is none. */
  num(shape: StyledSheet, chain: readonly StyledSheet[], name: string, standard = 0): number {
    const cell = this.cell(shape, chain, name);
    const value = cell ? Number(cell.v) : Number.NaN;
    return Number.isFinite(value) ? value : standard;
  }

  str(shape: StyledSheet, chain: readonly StyledSheet[], name: string, standard = ''): string {
    return this.cell(shape, chain, name)?.v ?? standard;
  }

  section(shape: StyledSheet, chain: readonly StyledSheet[], name: string): MergedRows {
    const kind = STYLE_SECTIONS.get(name);
    const sheets = kind ? this.sheetsOf(shape, chain, kind) : [];
    return mergeRows([shape, ...chain, ...sheets], name);
  }

  /** The geometry sections in the order of their index, without those that the shape deletes. */
  geometry(shape: StyledSheet, chain: readonly StyledSheet[]): MergedGeometry[] {
    const keys = new Set([shape, ...chain].flatMap(({ sections }) => [...sections.keys()].filter(isGeometry)));
    const index = (key: string) => Number(key.slice('Geometry|'.length)) || 0;
    return [...keys]
      .sort((a, b) => index(a) - index(b))
      .flatMap(key => {
        const own = shape.sections.get(key);
        if (own?.del) return [];
        const below = chain.find(source => source.sections.has(key))?.sections.get(key);
        const cells = new Map([...(below?.cells ?? []), ...(own?.cells ?? [])]);
        const { rows, fromMaster } = mergeRows([shape, ...chain], key);
        return [{ section: { ...(own ?? below)!, cells }, rows, fromMaster }];
      });
  }
}

const isGeometry = (key: string) => key.startsWith('Geometry|');

/** The rows of a section; the first of the sources is the shape, and those before others win. */
function mergeRows(sources: readonly CellSource[], key: string): MergedRows {
  const found = sources.map(({ sections }) => sections.get(key));
  if (!found.some(Boolean)) return NO_ROWS;
  const rows = new Map<string, VisioRow>();
  const fromMaster = new Set<VisioRow | VisioCell>();
  for (const [i, section] of [...found.entries()].reverse()) {
    if (!section) continue;
    if (section.del) rows.clear();
    for (const [name, row] of section.rows) {
      const old = rows.get(name);
      if (row.del) {
        rows.delete(name);
        continue;
      }
      const next = old ? mergeRow(old, row) : row;
      rows.set(name, next);
      if (i > 0 && (!old || fromMaster.has(old))) fromMaster.add(next);
      else if (old) for (const [cell, value] of old.cells) if (next.cells.get(cell) === value) fromMaster.add(value);
    }
  }
  const place = (name: string) => Number(name) || 0;
  return { rows: [...rows].sort(([a], [b]) => place(a) - place(b)).map(([, row]) => row), fromMaster };
}

/** A row with the cells of another one where it has none, and with its formulas where only the value is another. */
export function mergeRow(far: VisioRow, near: VisioRow): VisioRow {
  const cells = new Map(far.cells);
  for (const [name, cell] of near.cells) {
    const below = far.cells.get(name);
    if (below?.f && /^inh$/i.test(cell.f ?? '')) cells.set(name, { ...cell, v: cell.v || below.v, f: below.f });
    else if (cell.v || !below) cells.set(name, cell);
  }
  return { ...far, ...near, t: near.t || far.t, cells };
}
