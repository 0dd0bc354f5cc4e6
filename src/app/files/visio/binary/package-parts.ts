/*
 * Turns a drawing model into the encoded parts of a Visio package, keyed by path. Cells are joined
 * into sections, sections into sheets and sheets into shapes, which nest by recursion, and the
 * results are wrapped as master, page and document parts. The shape ids of the masters are
 * gathered before that, because writing a shape needs them to check its reference. File names,
 * relationship ids and the entries of the lists are built separately from the same positions, so
 * they have to change together.
 */
import { toBase64 } from '../../../lib/base64.ts';
import {
  CORE_PROPERTIES_NS,
  CORE_PROPERTIES_REL,
  DC_ELEMENTS_NS,
  DC_TERMS_NS,
  EXTENDED_PROPERTIES_NS,
  officeRelType,
  PACKAGE_RELS_NS,
  RELS_NS,
  VISIO_NS,
  visioRelType,
} from '../../../lib/namespaces.ts';
import { xmlEscape } from '../../../lib/xml.ts';
import type { ZipFiles } from '../../../lib/zip.ts';
import type { VsdCell, VsdMaster, VsdModel, VsdPage, VsdSection, VsdShape, VsdSheet } from './model.ts';

/**
 * The encoding named here has to agree with the UTF-8 bytes that `put` makes.
 */
const DECLARATION = "<?xml version='1.0' encoding='utf-8' ?>\n";
const ROOT = `xmlns='${VISIO_NS}' xmlns:r='${RELS_NS}'`;

/** Ids of all shapes of each master. */
type MasterShapes = ReadonlyMap<number, ReadonlySet<number>>;

/** Attributes in their order; those without a value are left out. */
function attributes(values: Record<string, string | number | undefined>): string {
  // Only undefined drops an attribute: 0 and the empty string are written. Callers that want empty
  // texts gone pass `|| undefined`.
  let text = '';
  for (const [name, value] of Object.entries(values)) {
    if (value !== undefined) text += ` ${name}='${typeof value === 'string' ? xmlEscape(value) : value}'`;
  }
  return text;
}

/**
 * An empty unit or formula is dropped, but the value is written even when it is empty.
 */
function vsdCellXml({ n, v, u, f }: VsdCell): string {
  return `<Cell${attributes({ N: n, V: v, U: u || undefined, F: f || undefined })}/>`;
}

/**
 * The cells of the section itself go before its rows. A row is known by name or by index, not
 * both: with n 'Cost' and ix 3 it gets only N, and IX is written just for rows without a name.
 */
function vsdSectionXml({ n, ix, cells, rows }: VsdSection): string {
  const rowsXml = rows.map(row => {
    const names = {
      T: row.t || undefined,
      N: row.n,
      IX: row.n === undefined ? row.ix : undefined,
      Del: row.del && '1',
    };
    return `<Row${attributes(names)}>${row.cells.map(vsdCellXml).join('')}</Row>`;
  });
  return `<Section${attributes({ N: n, IX: ix })}>${cells.map(vsdCellXml).join('')}${rowsXml.join('')}</Section>`;
}

function vsdSheetXml({ cells, sections }: VsdSheet): string {
  return cells.map(vsdCellXml).join('') + sections.map(vsdSectionXml).join('');
}

/** A shape with its sub-shapes; `inherited` is the master of the group that it stands in. */
function vsdShapeXml(shape: VsdShape, inherited: number | undefined, masterShapes: MasterShapes): string {
  // A sub-shape without a master of its own belongs to the one its group uses, and hands that on
  // to its children.
  const master = shape.master ?? inherited;
  // A reference to a master shape is kept only if that master really holds the id, at whatever
  // depth. With master 4 holding shapes 5 and 6, a reference to 9 is left out, so that it doesn't
  // point at nothing.
  const partOfMaster =
    shape.masterShape !== undefined && master !== undefined && masterShapes.get(master)?.has(shape.masterShape);
  // Master is written only where it changes: inside a group of master 4, a child with master 4
  // leaves it out and one with master 7 names it.
  const names = attributes({
    ID: shape.id,
    Type: shape.type,
    Name: shape.name || undefined,
    NameU: shape.nameU || undefined,
    Master: shape.master === inherited ? undefined : shape.master,
    MasterShape: partOfMaster ? shape.masterShape : undefined,
    LineStyle: shape.lineStyle,
    FillStyle: shape.fillStyle,
    TextStyle: shape.textStyle,
  });
  const parts = [`<Shape${names}>`, vsdSheetXml(shape)];
  // The text is markup already, so escaping it here would show its tags as text.
  if (shape.text) parts.push('<Text>', shape.text, '</Text>');
  if (shape.foreign) {
    const { type, compression, data } = shape.foreign;
    const kind = attributes({ ForeignType: type, CompressionType: compression });
    parts.push(`<ForeignData${kind}>`, toBase64(data), '</ForeignData>');
  }
  // Children get the master worked out above, not `inherited`, or a group that names its own
  // master would lose it for them.
  if (shape.children.length) parts.push(shapesXml(shape.children, master, masterShapes));
  parts.push('</Shape>');
  return parts.join('');
}

function shapesXml(shapes: readonly VsdShape[], inherited: number | undefined, masterShapes: MasterShapes): string {
  return `<Shapes>${shapes.map(shape => vsdShapeXml(shape, inherited, masterShapes)).join('')}</Shapes>`;
}

/** What connectors are glued to; empty when nothing is. */
function vsdConnectsXml(shapes: readonly VsdShape[]): string {
  const found: string[] = [];
  // An end that isn't glued has no target and adds nothing. Part 9 goes with BeginX and part 12
  // with EndX.
  const connect = (from: number, cell: string, part: number, to: number | undefined) => {
    if (to === undefined) return;
    const ends = { FromSheet: from, FromCell: cell, FromPart: part, ToSheet: to, ToCell: 'PinX', ToPart: 3 };
    found.push(`<Connect${attributes(ends)}/>`);
  };
  // Connectors inside groups count too: the whole tree is walked into one flat list, which stands
  // after the shapes of the page or master.
  const visit = (list: readonly VsdShape[]) => {
    for (const shape of list) {
      connect(shape.id, 'BeginX', 9, shape.begin);
      connect(shape.id, 'EndX', 12, shape.end);
      visit(shape.children);
    }
  };
  visit(shapes);
  return found.length ? `<Connects>${found.join('')}</Connects>` : '';
}

/** A relationships part of entries of id, type and target. */
function vsdRelsXml(entries: readonly (readonly [id: string, type: string, target: string])[]): string {
  // The capitals in Id, Type and Target matter, as these variable names become the attribute
  // names.
  const all = entries.map(([Id, Type, Target]) => `<Relationship${attributes({ Id, Type, Target })}/>`);
  return `${DECLARATION}<Relationships xmlns='${PACKAGE_RELS_NS}'>${all.join('')}</Relationships>`;
}

/** Elements of the given names that have a text. */
const texts = (values: Record<string, string | undefined>) =>
  Object.entries(values)
    .map(([name, value]) => (value ? `<${name}>${xmlEscape(value)}</${name}>` : ''))
    .join('');

function documentXml({ colors, fonts, styles }: VsdModel): string {
  // The place in the array is the colour number, so leaving out or sorting entries would change
  // the colours that numbers refer to.
  const colorsXml = colors.map((color, IX) => `<ColorEntry${attributes({ IX, RGB: color.toUpperCase() })}/>`);
  const fontsXml = [...fonts].map(([ID, name]) => `<FaceName${attributes({ ID, NameU: name, Name: name })}/>`);
  const stylesXml = styles.map(style => {
    const { id: ID, nameU: NameU, name: Name, lineStyle, fillStyle, textStyle } = style;
    const names = attributes({ ID, NameU, Name, LineStyle: lineStyle, FillStyle: fillStyle, TextStyle: textStyle });
    return `<StyleSheet${names}>${vsdSheetXml(style)}</StyleSheet>`;
  });
  return [
    `${DECLARATION}<VisioDocument ${ROOT}>`,
    `<Colors>${colorsXml.join('')}</Colors>`,
    `<FaceNames>${fontsXml.join('')}</FaceNames>`,
    `<StyleSheets>${stylesXml.join('')}</StyleSheets>`,
    '</VisioDocument>',
  ].join('');
}

/** The model as the parts of a Visio package, by path. */
export function vsdxPartsFromModel(model: VsdModel): ZipFiles {
  const parts: ZipFiles = {};
  const put = (path: string, text: string) => {
    parts[path] = new TextEncoder().encode(text);
  };
  // Masters need the full map too, since their own shapes are written by the same code as those of
  // pages.
  const masterShapes: MasterShapes = new Map(model.masters.map(({ id, shapes }) => [id, idsOf(shapes)]));
  const { title, subject, author, keywords, comments, category, created, company, manager } = model.props;

  put(
    '_rels/.rels',
    vsdRelsXml([
      ['rId1', visioRelType('document'), 'visio/document.xml'],
      ['rId2', CORE_PROPERTIES_REL, 'docProps/core.xml'],
      ['rId3', officeRelType('extended-properties'), 'docProps/app.xml'],
    ]),
  );
  put('visio/document.xml', documentXml(model));

  /** One part for each page or master, one that lists them, and its relationships. */
  const putSheets = <T extends VsdMaster | VsdPage>(
    kind: 'Master' | 'Page',
    items: readonly T[],
    more: (item: T) => Record<string, string | number | undefined>,
  ) => {
    const name = kind.toLowerCase();
    const folder = `visio/${name}s`;
    // Parts are numbered by position, not by id: a page with id 12 that comes first is page1.xml
    // and rId1. The list and the relationships below count the same way.
    for (const [i, { shapes }] of items.entries()) {
      // Top-level shapes stand in no group, so they inherit no master.
      const contents = shapesXml(shapes, undefined, masterShapes) + vsdConnectsXml(shapes);
      put(`${folder}/${name}${i + 1}.xml`, `${DECLARATION}<${kind}Contents ${ROOT}>${contents}</${kind}Contents>`);
    }
    const list = items.map((item, i) => {
      const names = attributes({ ID: item.id, NameU: item.nameU, Name: item.name, ...more(item) });
      return `<${kind}${names}><PageSheet>${vsdSheetXml(item.sheet)}</PageSheet><Rel r:id='rId${i + 1}'/></${kind}>`;
    });
    put(`${folder}/${name}s.xml`, `${DECLARATION}<${kind}s ${ROOT}>${list.join('')}</${kind}s>`);
    // Targets are relative to the folder of the list part, hence the bare file names.
    const rels = items.map((_item, i) => [`rId${i + 1}`, visioRelType(name), `${name}${i + 1}.xml`] as const);
    put(`${folder}/_rels/${name}s.xml.rels`, vsdRelsXml(rels));
  };
  // Without masters none of their parts are written, and the relationships of the document below
  // then leave them out as well. The page list is written even when it is empty.
  if (model.masters.length) putSheets('Master', model.masters, () => ({ Prompt: '', Hidden: '0' }));
  putSheets('Page', model.pages, ({ background, backPage }) => ({
    Background: background ? '1' : undefined,
    BackPage: backPage,
  }));
  const pages = ['rId2', visioRelType('pages'), 'pages/pages.xml'] as const;
  const masters = ['rId1', visioRelType('masters'), 'masters/masters.xml'] as const;
  put('visio/_rels/document.xml.rels', vsdRelsXml(model.masters.length ? [masters, pages] : [pages]));

  const prefixes = `xmlns:cp='${CORE_PROPERTIES_NS}' xmlns:dc='${DC_ELEMENTS_NS}' xmlns:dcterms='${DC_TERMS_NS}'`;
  // Empty properties vanish, but both property parts are still written, because the relationships
  // of the package name them.
  const core = texts({
    'dc:title': title,
    'dc:subject': subject,
    'dc:creator': author,
    'cp:keywords': keywords,
    'dc:description': comments,
    'cp:category': category,
    'dcterms:created': created,
  });
  put('docProps/core.xml', `${DECLARATION}<cp:coreProperties ${prefixes}>${core}</cp:coreProperties>`);
  const app = texts({ Company: company, Manager: manager });
  put('docProps/app.xml', `${DECLARATION}<Properties xmlns='${EXTENDED_PROPERTIES_NS}'>${app}</Properties>`);
  return parts;
}

/**
 * The recursive calls fill the one set passed along, so ids of nested shapes end up beside those
 * at the top.
 */
function idsOf(shapes: readonly VsdShape[], ids = new Set<number>()): Set<number> {
  for (const { id, children } of shapes) {
    ids.add(id);
    idsOf(children, ids);
  }
  return ids;
}
