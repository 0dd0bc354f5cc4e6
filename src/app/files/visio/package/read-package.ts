/*
 * Turns the unzipped parts of a Visio package into a drawing with its kind, masters and warnings.
 * One import context carries the growing drawing through a fixed order of steps: theme and
 * document cells, then colours, fonts and styles, then masters, then pages. A private row in the
 * document sheet, where there is one, steers the reading through flags on the context; what else
 * it holds is put back on the drawing near the end. A package whose document part can't be read
 * ends in an error, while unreadable masters and pages are left out with a note.
 */
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { isEqual } from '../../../core/equal.ts';
import { newDoc } from '../../../core/model/create.ts';
import { keepMaster } from '../../../core/model/keep-master.ts';
import { soundDoc } from '../../../core/records/sound.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import type { Doc, DocProps, Recordset } from '../../../core/types/index.ts';
import { extOf } from '../../../lib/file-name.ts';
import { guarded } from '../../../lib/guarded.ts';
import type { XmlElement } from '../../../lib/plain-xml.ts';
import type { ZipFiles } from '../../../lib/zip.ts';
import type { ImportResult } from '../import-result.ts';
import { type OwnDoc, PRIVATE_ROWS, readDocRow } from '../private-rows.ts';
import { addMasters, addPages, finishPages, makeMasters, SKIPPED } from './build-drawing.ts';
import { readComments } from './comments.ts';
import { VisioImportContext } from './import-context.ts';
import { type PackageReader, packageReader, type Relationships, relTarget } from './package-reader.ts';
import { PageCells } from './page-sheet.ts';
import type { PageImportState } from './page-state.ts';
import { type RawPage, readRawMaster, readRawPage } from './raw-page.ts';
import { attr, childElement, childElements, readSheet, readStyleLinks, relOf } from './raw-shape.ts';
import { readRecordsets } from './recordsets.ts';
import { readUserCells } from './sheet-user-cells.ts';
import { isBuiltInStyle, styleIdOf, styleSheetFromVisio } from './style-sheets.ts';
import { readThemeColors } from './theme-colors.ts';

export const UNREADABLE = 'This file is not a Visio drawing that Orvandel can read.';

/**
 * An extension that is absent here, such as vsdx, makes kindOf fall back to 'drawing', so a
 * further stencil or template extension needs an entry.
 */
const KINDS: Record<string, ImportResult['kind']> = {
  vssx: 'stencil',
  vssm: 'stencil',
  vss: 'stencil',
  vsx: 'stencil',
  vstx: 'template',
  vstm: 'template',
  vst: 'template',
  vtx: 'template',
};

/** What kind of file a name tells of. */
export const kindOf = (name: string): ImportResult['kind'] => KINDS[extOf(name)] ?? 'drawing';

/**
 * An empty object would pass a truth check, so it becomes undefined and callers can test for user
 * cells directly.
 */
const filled = (cells: Record<string, string>) => (Object.keys(cells).length > 0 ? cells : undefined);

/** Reads the parts of a Visio package; the file's name tells what kind it is. */
export function readVisioPackage(files: ZipFiles, name: string): ImportResult {
  const pkg = packageReader(files);
  // The package's root relationships name the document part. If the zip lacks that target, the
  // usual path is tried; Object.hasOwn keeps inherited names such as 'constructor' from counting
  // as files.
  const named = relTarget(pkg.rels(''), 'document');
  const path = named !== undefined && Object.hasOwn(files, named) ? named : 'visio/document.xml';
  const root = pkg.xml(path);
  if (!root) throw new Error(UNREADABLE);
  const rels = pkg.rels(path);
  const part = (type: string): Element | undefined => {
    const target = relTarget(rels, type);
    return target === undefined ? undefined : pkg.xml(target);
  };

  const context = new VisioImportContext(newDoc(), pkg);
  const { doc } = context;
  const colors = readThemeColors(part('theme'));
  if (colors) context.setThemeColors(colors);
  const sheet = childElement(root, 'DocumentSheet');
  const cells = sheet && readSheet(sheet);
  const row = readDocRow(cells && new PageCells(cells).user(PRIVATE_ROWS.doc));
  // An empty record and undefined differ here: the first stands for a private row without user
  // data, the second for no row at all.
  const user = cells && filled(readUserCells(cells, row && (row.user ?? {})));
  // restoreDoc later assigns the row over the document, so the user cells found in the sheet must
  // already be in it, or the row's record would replace them.
  const own = row && user ? { ...row, user } : row;
  doc.theme = themeOf(context, own);
  if (own?.dataGraphics) doc.dataGraphics = own.dataGraphics;
  // Formulas of the pages read these.
  if (user) doc.user = user;
  // A key that the row lacks is not assigned, which leaves the new document's value alone.
  if (own) for (const key of ['cells', 'fx'] as const) if (own[key]) Object.assign(doc, { [key]: own[key] });
  context.ownStyles = own?.styles ?? [];
  context.isFirstForm = own !== undefined && own.form === undefined;
  // A row without a form counts as form 1, so forms 1 and 2 give 'out' and 3 and later give 'in'.
  // Without a row the value stays undefined, a third state.
  context.pointsLead = own && ((own.form ?? 1) < 3 ? 'out' : 'in');
  readDocumentPart(context, root);

  const raw = readList(context, pkg, rels, 'master').map(({ element, page }) => readRawMaster(element, page));
  addMasters(context, raw);
  context.keepsMasterIds = own !== undefined;
  const masters = makeMasters(context, raw);
  // Has to be complete before addPages gets the context.
  if (own) for (const master of masters) context.ownMasters.set(master.id, master);
  const states = addPages(
    context,
    readList(context, pkg, rels, 'page').map(({ page }) => page),
  );
  // What is drawn next looks like the rest.
  if (!own?.theme && context.usesTheme) doc.theme = context.lookTheme;
  const comments = part('comments');
  if (comments) guarded('Reading comments', () => readComments(comments, states, own?.replies));
  const recordsets = relTarget(rels, 'recordsets');
  // The sets must be in the document before restoreDoc runs, because it matches its records to
  // them by position.
  if (recordsets !== undefined) {
    guarded('Reading data', () => readRecordsets(pkg, recordsets, relTarget(rels, 'connections'), doc, states));
  }
  // Background pages go last, and each group keeps its order: A, bg1, B becomes A, B, bg1.
  doc.pages = [...doc.pages.filter(({ bg }) => !bg), ...doc.pages.filter(({ bg }) => bg)];
  doc.props = { ...doc.props, ...readProps(pkg) };
  finishPages(context, states);
  // Comes before restoreDoc, which marks and sorts the masters that the document holds by then.
  for (const master of masters) keepMaster(doc, master);
  if (own) {
    // The order matters: restoreDoc gives the sets their gone rows, and restoreGoneLinks looks the
    // links up in them.
    restoreDoc(doc, own);
    restoreGoneLinks(doc, states);
  }
  // Waits until the pages are complete, since a picture goes only if no shape on them shows it.
  for (const id of context.redrawn) if (!isShown(doc, id)) delete doc.assets[id];
  // Both flags are added only when they hold, so otherwise the result lacks these keys instead of
  // having false.
  return {
    doc: soundDoc(doc),
    kind: kindOf(name),
    masters,
    warnings: [...context.warnings],
    ...(context.incomplete && { incomplete: true }),
    ...(states.size === 0 && { lacksPages: true }),
  };
}

/**
 * Keeps a gone row apart from a present one with the same id. With r1 and r2 present, a gone r2
 * becomes r2-gone while r7 stays r7. Stored rows and links both have to pass through here, or they
 * no longer match.
 */
const goneId = ({ rows }: Recordset, id: string): string => (rows.some(row => row.id === id) ? `${id}-gone` : id);

/** Links shapes to the rows that their table lacks for now. */
function restoreGoneLinks({ recordsets }: Doc, pages: ReadonlyMap<string, PageImportState>): void {
  for (const { page, fxq } of pages.values()) {
    for (const { id, own } of fxq) {
      // The link's rs is a position among the recordsets. A shape without a link gives NaN and so
      // finds no set, which is what makes the assertions below hold.
      const set = recordsets[Number(own?.dlink?.rs)];
      const row = set && goneId(set, own!.dlink!.row);
      if (page.shapes[id] && set?.gone?.some(other => other.id === row))
        page.shapes[id].dlink = { rs: set.id, row: row! };
    }
  }
}

const isShown = ({ pages }: Doc, picture: string): boolean =>
  pages.some(({ shapes }) => Object.values(shapes).some(({ image }) => image?.asset === picture));

/** The program's own theme, with the file's colours where another program changed them. */
function themeOf({ docTheme, themeColors }: VisioImportContext, own: OwnDoc | undefined): Doc['theme'] {
  if (!own?.theme) return docTheme;
  // Only the accents are compared. While they agree, or the file has no theme colours, the stored
  // theme stays whole; otherwise just its colours are exchanged.
  if (!themeColors || isEqual(resolveTheme(own.theme).colors.accents, themeColors.accents)) return own.theme;
  return { ...own.theme, colors: docTheme.colors! };
}

/** Colours, fonts and style sheets. */
function readDocumentPart(context: VisioImportContext, root: Element): void {
  context.readColors(root);
  for (const [i, face] of childElements(childElement(root, 'FaceNames'), 'FaceName').entries()) {
    const name = attr(face, 'NameU') || attr(face, 'Name') || 'Calibri';
    // Each font is kept under its number and its name, so either finds it. A face without an ID
    // counts by position from 1.
    context.fonts.set(attr(face, 'ID') ?? String(i + 1), name);
    context.fonts.set(name, name);
  }
  const sheets = childElements(childElement(root, 'StyleSheets'), 'StyleSheet').map(element => ({
    id: attr(element, 'ID') ?? '',
    name: attr(element, 'NameU') ?? '',
    ...readStyleLinks(element),
    ...readSheet(element),
  }));
  // All sheets are registered before the first is converted, as a sheet has links to others that
  // may stand later in the file.
  for (const sheet of sheets) context.styles.set(sheet.id, sheet);
  for (const sheet of sheets) {
    if (!isBuiltInStyle(context, sheet))
      guarded(`Reading the style ${sheet.name}`, () => styleSheetFromVisio(context, sheet));
  }
  // Brings the styles into the order of the file's sheets. The assertions rely on each style
  // having an id that styleIdOf gives for one of them.
  const order = new Map(sheets.map((sheet, i) => [styleIdOf(context, sheet), i]));
  context.doc.styles?.sort((a, b) => order.get(a.id)! - order.get(b.id)!);
}

/** The elements that stand for pages or masters, each with what its part holds. */
function readList(
  context: VisioImportContext,
  pkg: PackageReader,
  rels: Relationships,
  kind: 'page' | 'master',
): { element: XmlElement; page: RawPage }[] {
  // The empty array serves both callers: as the whole list, or as an entry that flatMap drops.
  const skip = () => {
    context.skipped(SKIPPED[kind]);
    return [];
  };
  const listPath = relTarget(rels, `${kind}s`);
  // A package may have no such list, so this passes without a note; a list that is named but can't
  // be read is reported.
  if (listPath === undefined) return [];
  const list = pkg.xml(listPath);
  if (!list) return skip();
  const parts = pkg.rels(listPath);
  return childElements(list, kind === 'page' ? 'Page' : 'Master').flatMap(element => {
    const path = parts.get(relOf(childElement(element, 'Rel')) ?? '')?.target;
    const root = path === undefined ? undefined : pkg.contents(path);
    // An entry without a target is still read from its element alone. Only one whose named part
    // gives nothing is skipped.
    if (path !== undefined && !root) return skip();
    return [{ element, page: readRawPage(element, root, path === undefined ? undefined : pkg.rels(path)) }];
  });
}

function readProps(pkg: PackageReader): DocProps {
  const props: DocProps = {};
  const read = (path: string, names: Partial<Record<keyof DocProps, string>>) => {
    const root = pkg.xml(path);
    for (const [key, name] of Object.entries(names)) {
      // Matches the local name in whatever namespace and takes the first hit. A missing part or
      // empty text leaves the key out, so no blank replaces a value when the result is spread.
      const text = root?.getElementsByTagNameNS('*', name)[0]?.textContent;
      if (text) Object.assign(props, { [key]: text });
    }
  };
  read('docProps/core.xml', {
    title: 'title',
    subject: 'subject',
    author: 'creator',
    keywords: 'keywords',
    comments: 'description',
    category: 'category',
    created: 'created',
  });
  read('docProps/app.xml', { company: 'Company', manager: 'Manager' });
  return props;
}

/** What the program itself wrote about the drawing. */
function restoreDoc(
  doc: Doc,
  {
    theme: _,
    replies: __,
    styles: ___,
    form: ____,
    masterIds = [],
    editedMasters = [],
    props,
    recordsets = [],
    ...own
  }: OwnDoc,
): void {
  // Theme, replies, styles and form were used earlier and are taken out above; the other named
  // fields get their own handling below. What remains replaces the document's values as it stands.
  Object.assign(doc, own);
  doc.props = { ...doc.props, ...props };
  for (const id of masterIds) {
    const master = builtinMaster(id);
    if (master) keepMaster(doc, master);
  }
  for (const id of editedMasters) if (Object.hasOwn(doc.masters, id)) doc.masters[id]!.edited = true;
  // An unknown id has index -1, which plus 1 is 0 and so falls through to the place after the
  // last. With masterIds a and b, a gets 1, b gets 2 and others 3, keeping their order among
  // themselves.
  const place = (id: string) => masterIds.indexOf(id) + 1 || masterIds.length + 1;
  doc.masters = Object.fromEntries(Object.entries(doc.masters).sort(([a], [b]) => place(a) - place(b)));
  for (const [i, { key, refreshed, refresh, cols, sheet, gone }] of recordsets.entries()) {
    const set = doc.recordsets[i];
    if (!set) break;
    // The table's columns may differ from those stored, so a key or type is taken over only for a
    // column that the set has.
    if (set.columns.includes(key)) set.key = key;
    if (refreshed) set.refreshed = refreshed;
    if (refresh) set.refresh = refresh;
    if (sheet) set.sheet = sheet;
    // The rows that are there have got new ids.
    if (gone) set.gone = gone.map(row => ({ ...row, id: goneId(set, row.id) }));
    for (const [name, { type }] of Object.entries(cols ?? {})) {
      if (type && set.columns.includes(name)) set.cols = { ...set.cols, [name]: { ...set.cols?.[name], type } };
    }
  }
}
