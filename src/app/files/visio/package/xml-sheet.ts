import type { XmlElement } from '../../../lib/plain-xml.ts';
import {
  type CellMap,
  type ReadSheet,
  sectionKey,
  type VisioCell,
  type VisioRow,
  type VisioSection,
} from './raw-shape.ts';

/** Sections of the XML form and what they are called elsewhere; each element is a row of its section, but for Geom. */
const SECTIONS: Record<string, string> = {
  Geom: 'Geometry',
  Char: 'Character',
  Para: 'Paragraph',
  Tabs: 'Tabs',
  Connection: 'Connection',
  Prop: 'Property',
  User: 'User',
  Hyperlink: 'Hyperlink',
  Layer: 'Layer',
  Control: 'Controls',
  Field: 'Field',
  Scratch: 'Scratch',
  Act: 'Actions',
  Actions: 'Actions',
};

/** Elements that only hold cells together. */
const GROUPS = new Set(
  (
    'XForm XForm1D Line Fill TextBlock TextXForm Protection Misc Group Layout PageProps PrintProps Event Image Foreign ' +
    'StyleProp Help LayerMem Glue RulerGrid PageLayout Icon'
  ).split(' '),
);

/** Children of a geometry that belong to it and are no rows. */
const OF_SECTION = new Set(['NoFill', 'NoLine', 'NoShow', 'NoSnap', 'NoQuickDrag']);

function cellOf(element: XmlElement): VisioCell {
  const cell: VisioCell = { v: element.textContent ?? '' };
  const [f, u] = [element.getAttribute('F'), element.getAttribute('Unit')];
  if (f !== null) cell.f = f;
  if (u !== null) cell.u = u;
  return cell;
}

const cellsOf = (element: XmlElement): CellMap =>
  new Map(Array.from(element.children, child => [child.localName, cellOf(child)]));

function rowOf(element: XmlElement, t: string, cells: CellMap = cellsOf(element)): VisioRow {
  const row: VisioRow = { t, del: element.getAttribute('Del') === '1', cells };
  const n = element.getAttribute('NameU') ?? element.getAttribute('Name');
  const ix = element.getAttribute('IX');
  if (n !== null) row.n = n;
  if (ix !== null) row.ix = ix;
  return row;
}

/** Tab stops are elements in the XML form, and numbered cells elsewhere. */
function tabRow(element: XmlElement): VisioRow {
  const cells: CellMap = new Map();
  for (const [i, stop] of Array.from(element.children).entries()) {
    for (const [name, cell] of cellsOf(stop)) cells.set(`${name}${i + 1}`, cell);
  }
  return rowOf(element, '', cells);
}

/** The cells and sections of an element of the XML form, in the words of the package form. */
export const readXmlSheet: ReadSheet = element => {
  const cells: CellMap = new Map();
  const sections = new Map<string, VisioSection>();
  const sectionOf = (key: string, n: string): VisioSection => {
    const known = sections.get(key);
    if (known) return known;
    const made: VisioSection = { n, del: false, cells: new Map(), rows: new Map() };
    sections.set(key, made);
    return made;
  };
  const add = ({ rows }: VisioSection, row: VisioRow) => rows.set(row.ix ?? row.n ?? String(rows.size), row);

  for (const child of element.children) {
    const name = child.localName;
    if (GROUPS.has(name)) for (const [key, cell] of cellsOf(child)) cells.set(key, cell);
    const n = SECTIONS[name];
    if (!n) continue;
    if (name === 'Geom') {
      const ix = child.getAttribute('IX') ?? '0';
      const section = sectionOf(sectionKey(n, ix), n);
      Object.assign(section, { ix, del: child.getAttribute('Del') === '1' });
      for (const part of child.children) {
        if (OF_SECTION.has(part.localName)) section.cells.set(part.localName, cellOf(part));
        else add(section, rowOf(part, part.localName));
      }
    } else {
      add(sectionOf(n, n), name === 'Tabs' ? tabRow(child) : rowOf(child, ''));
    }
  }
  return { cells, sections };
};
