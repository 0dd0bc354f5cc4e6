import type { Doc, RichText, Shape, TextRun } from '../../core/types/index.ts';
import { dataWithoutTraces } from '../../lib/pictures/without-traces.ts';

const PERSONAL = ['author', 'manager', 'company'] as const;
const PRINTED = ['hl', 'hc', 'hr', 'fl', 'fc', 'fr'] as const;
const NAMES_SOMEBODY = /\b(?:CREATOR|MANAGER|COMPANY|USERNAME)\s*\(/i;

/** What title blocks and forms call who has drawn the page. */
const DRAWN_BY = /^(?:author|drawn.?by)$/i;

type Drawn = Pick<Shape, 'geom' | 'text' | 'data'>;

/** Takes everything out of a draft that names the user; `base` is the drawing as it was, as plain records. */
export function makeNameless(doc: Doc, base: Doc, userName: string): void {
  const { pages, masters, props, recordsets, assets, headerFooter } = base;
  const names = [userName, ...PERSONAL.map(key => props[key])].filter(name => name?.trim()) as string[];
  /** Fields keep the text that they showed last. */
  const tells = ({ t, f }: TextRun) =>
    Boolean(t && f) &&
    (f!.type === 'author' ||
      f!.type === 'company' ||
      NAMES_SOMEBODY.test(f!.arg ?? '') ||
      names.some(name => t!.includes(name)));
  const clean = (drawn: Drawn, draft: () => Drawn) => {
    const { geom, text, data = [] } = drawn;
    if (geom?.t === 'gen' && geom.g === 'pageBorder' && geom.p && 'by' in geom.p) {
      const { by: _, ...p } = geom.p;
      draft().geom = { ...geom, p };
    }
    for (const [at, { key, label, value }] of data.entries()) {
      const isSigned = DRAWN_BY.test(key) || DRAWN_BY.test(label);
      if (isSigned && names.some(name => value.includes(name))) draft().data![at]!.value = '';
    }
    if (text?.paras.some(({ runs }) => runs.some(tells))) draft().text = withoutTold(text, tells);
  };

  for (const key of PERSONAL) if (key in props) delete doc.props[key];
  // Where the user keeps files says who it is, and leads nobody else anywhere.
  const { hyperlinkBase = '' } = props;
  if (hyperlinkBase && (!/^https?:/i.test(hyperlinkBase) || names.some(name => isSaidIn(name, hyperlinkBase))))
    delete doc.props.hyperlinkBase;
  for (const place of PRINTED) {
    const text = headerFooter?.[place] ?? '';
    const rest = names.reduce((left, name) => left.replace(anyCase(name), ''), text);
    // Nobody wants the comma that stood between two names.
    if (rest !== text) doc.headerFooter![place] = /[\p{L}\d]/u.test(rest) ? rest.trim() : '';
  }
  doc.props.noPersonal = true;
  for (const [at, { source }] of recordsets.entries()) if (source) doc.recordsets[at]!.source = '';
  for (const [id, asset] of Object.entries(assets)) {
    const data = dataWithoutTraces(asset.data);
    const source = asset.source && dataWithoutTraces(asset.source);
    if (data !== asset.data) doc.assets[id]!.data = data;
    if (source !== asset.source) doc.assets[id]!.source = source;
  }
  for (const [id, master] of Object.entries(masters)) {
    clean({ geom: master.geom }, () => doc.masters[id]! as Drawn);
    for (const [at, part] of (master.shapes ?? []).entries()) clean(part, () => doc.masters[id]!.shapes![at]!);
  }
  for (const [at, { comments, dv, shapes }] of pages.entries()) {
    // Where the steps of a process were read from.
    if (dv) delete doc.pages[at]!.dv;
    for (const [id, shape] of Object.entries(shapes)) {
      clean(shape, () => doc.pages[at]!.shapes[id]!);
      // What their rows said may be gone from the steps since.
      if (shape.sol?.dvSaid) delete doc.pages[at]!.shapes[id]!.sol!.dvSaid;
      if (shape.sol?.dvCells) delete doc.pages[at]!.shapes[id]!.sol!.dvCells;
    }
    if (!comments.length) continue;
    for (const comment of doc.pages[at]!.comments) {
      comment.author = 'Author';
      comment.initials = 'A';
      for (const reply of comment.replies) reply.author = 'Author';
    }
  }
}

const anyCase = (name: string): RegExp => new RegExp(name.replace(/[^\p{L}\d\s]/gu, '\\$&'), 'gi');

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\d]+/gu) ?? [];

/** Whether an address has all words of a name, as "…/personal/ann_secret/…". */
function isSaidIn(name: string, address: string): boolean {
  const said = new Set(wordsOf(address.replaceAll('%20', ' ')));
  return wordsOf(name).every(word => said.has(word));
}

const withoutTold = (text: RichText, tells: (run: TextRun) => boolean): RichText => ({
  ...text,
  paras: text.paras.map(para => ({ ...para, runs: para.runs.map(run => (tells(run) ? { ...run, t: '' } : run)) })),
});

/** Folders that are called after their user. */
const HOME = /[\\/](?:Users|home)[\\/][^\\/]+[\\/]/i;

/** How many links of a drawing still lead through a folder that is called after its user. */
export const homeLinks = ({ pages }: Doc): number =>
  pages
    .flatMap(({ shapes }) => Object.values(shapes))
    .reduce((sum, { links = [] }) => sum + links.filter(({ address = '' }) => HOME.test(address)).length, 0);
