import { officeRelType, RELS_NS, VISIO_NS, visioRelType } from '../../../../lib/namespaces.ts';
import { xmlEscape } from '../../../../lib/xml.ts';
import type { ZipFiles } from '../../../../lib/zip.ts';
import { readVisioPackage } from '../read-package.ts';

/** A value, or a value with formula and unit. */
type Cell = string | number | { v: string | number; f?: string; u?: string };
export type Cells = Record<string, Cell>;

const attributes = (values: Record<string, string | number | undefined>) =>
  Object.entries(values)
    .map(([name, value]) => (value === undefined ? '' : ` ${name}='${xmlEscape(String(value))}'`))
    .join('');

export const cells = (values: Cells): string =>
  Object.entries(values)
    .map(([N, cell]) => {
      const { v: V, f: F, u: U } = typeof cell === 'object' ? cell : { v: cell };
      return `<Cell${attributes({ N, V, U, F })}/>`;
    })
    .join('');

/** Rows by name, or with "#" and a number by index; a geometry row has its type before the number. */
export function section(name: string, rows: Record<string, Cells>, own: Cells = {}): string {
  const [n, ix] = name.split('#') as [string, string | undefined];
  const body = Object.entries(rows).map(([key, values]) => {
    const [type, index] = key.split('#') as [string, string | undefined];
    const names = index === undefined ? { N: key } : { T: type || undefined, IX: index };
    return `<Row${attributes(names)}>${cells(values)}</Row>`;
  });
  return `<Section${attributes({ N: n, IX: ix })}>${cells(own)}${body.join('')}</Section>`;
}

/** The outline of a box, or of any other points in fractions of it. */
export function outline(
  points = [
    [0, 0],
    [1, 0],
    [1, 1],
    [0, 1],
    [0, 0],
  ],
  own: Cells = {},
  ix = 0,
): string {
  const rows = points.map(([X, Y], i) => [`${i ? 'RelLineTo' : 'RelMoveTo'}#${i + 1}`, { X: X!, Y: Y! }] as const);
  return section(`Geometry#${ix}`, Object.fromEntries(rows), own);
}

interface ShapeOptions {
  /** Attributes such as Type or Master. */
  attrs?: Record<string, string | number>;
  /** Sections and whatever else stands in the element. */
  more?: string;
  /** Markup of the text. */
  text?: string;
  children?: string[];
}

export function shape(ID: number, values: Cells, { attrs = {}, more = '', text, children }: ShapeOptions = {}): string {
  const inside = children ? `<Shapes>${children.join('')}</Shapes>` : '';
  const written = text === undefined ? '' : `<Text>${text}</Text>`;
  return `<Shape${attributes({ ID, Type: children ? 'Group' : 'Shape', ...attrs })}>${cells(values)}${more}${written}${inside}</Shape>`;
}

/** A rectangle by its middle and size, measured from the bottom. */
export const rectangle = (
  ID: number,
  [PinX, PinY, Width, Height]: number[],
  values: Cells = {},
  options: ShapeOptions = {},
) =>
  shape(
    ID,
    { PinX: PinX!, PinY: PinY!, Width: Width!, Height: Height!, ...values },
    { ...options, more: outline() + (options.more ?? '') },
  );

export const connect = (FromSheet: number, FromCell: string, ToSheet: number, ToCell = 'PinX', ToPart = 3) =>
  `<Connect${attributes({ FromSheet, FromCell, ToSheet, ToCell, ToPart })}/>`;

interface PagePart {
  attrs?: Record<string, string | number>;
  /** Cells and sections of the page sheet. */
  sheet?: string;
  shapes?: string[];
  connects?: string[];
  /** Targets of relationships by id. */
  rels?: Record<string, string>;
}

interface PackageParts {
  pages?: PagePart[];
  masters?: PagePart[];
  /** What stands in the document part. */
  document?: string;
  /** Further parts that the document leads to, by type. */
  parts?: Record<string, string>;
  /** Any other part. */
  files?: ZipFiles;
}

const NAMESPACES = `xmlns='${VISIO_NS}' xmlns:r='${RELS_NS}'`;

const relationships = (entries: [id: string, type: string, target: string][]) =>
  `<Relationships>${entries.map(([Id, Type, Target]) => `<Relationship${attributes({ Id, Type, Target })}/>`).join('')}</Relationships>`;

/** The parts of a package that has just what is said. */
export function visioPackage({ pages = [{}], masters, document = '', parts = {}, files = {} }: PackageParts): ZipFiles {
  const made: ZipFiles = { ...files };
  const put = (path: string, text: string) => {
    made[path] = new TextEncoder().encode(text);
  };
  const putList = (kind: 'Page' | 'Master', items: PagePart[]) => {
    const name = kind.toLowerCase();
    const list = items.map(({ attrs, sheet = '' }, i) => {
      const names = attributes({ ID: i, Name: `${kind}-${i + 1}`, ...attrs });
      return `<${kind}${names}><PageSheet>${sheet}</PageSheet><Rel r:id='rId${i}'/></${kind}>`;
    });
    put(`visio/${name}s/${name}s.xml`, `<${kind}s ${NAMESPACES}>${list.join('')}</${kind}s>`);
    put(
      `visio/${name}s/_rels/${name}s.xml.rels`,
      relationships(items.map((_, i) => [`rId${i}`, visioRelType(name), `${name}${i}.xml`])),
    );
    for (const [i, { shapes = [], connects = [], rels }] of items.entries()) {
      const inside = `<Shapes>${shapes.join('')}</Shapes><Connects>${connects.join('')}</Connects>`;
      put(`visio/${name}s/${name}${i}.xml`, `<${kind}Contents ${NAMESPACES}>${inside}</${kind}Contents>`);
      if (!rels) continue;
      const entries = Object.entries(rels).map(
        ([id, target]) => [id, officeRelType('image'), target] as [string, string, string],
      );
      put(`visio/${name}s/_rels/${name}${i}.xml.rels`, relationships(entries));
    }
  };
  putList('Page', pages);
  if (masters) putList('Master', masters);
  put('_rels/.rels', relationships([['rId1', visioRelType('document'), 'visio/document.xml']]));
  put('visio/document.xml', `<VisioDocument ${NAMESPACES}>${document}</VisioDocument>`);
  for (const [type, text] of Object.entries(parts)) put(`visio/${type}.xml`, text);
  const lists: [string, string, string][] = [['pages', visioRelType('pages'), 'pages/pages.xml']];
  if (masters) lists.push(['masters', visioRelType('masters'), 'masters/masters.xml']);
  for (const type of Object.keys(parts)) lists.push([type, visioRelType(type), `${type}.xml`]);
  put('visio/_rels/document.xml.rels', relationships(lists));
  return made;
}

/** Reads a page with these shapes; gives what came of it, and its first shape. */
export function readShapes(shapes: string[], page: PagePart = {}, parts: PackageParts = {}) {
  const sheet = cells({ PageWidth: 11, PageHeight: 8.5 });
  const result = readVisioPackage(visioPackage({ pages: [{ sheet, shapes, ...page }], ...parts }), 'drawing.vsdx');
  const read = result.doc.pages[0]!;
  const found = Object.values(read.shapes);
  return { ...result, page: read, shapes: found, first: found[0]! };
}
