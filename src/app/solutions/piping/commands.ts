/*
 * Offers the commands for piping components: renumbering, a component list saved as a workbook,
 * and tag formats. The list is built from the page as rows of text, with a pipeline's pieces
 * gathered into one row. New tag formats are checked before they reach the document, and existing
 * tags are rewritten on request, read with the old format and written with the new one.
 */
import { shownPage } from '../../core/model/shown-page.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape, TagFormat } from '../../core/types/index.ts';
import { base } from '../../lib/file-name.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { def } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { hasComponents } from './numbering.ts';
import { allOf, piecesOf } from './pipelines.ts';
import { renumberPid } from './renumber.ts';
import {
  componentsOf,
  DEFAULT_FORMATS,
  fieldValue,
  formatOf,
  KIND_LABELS,
  KINDS,
  MOST_DIGITS,
  makeTag,
  type PipingKind,
  pidKind,
  prefixOf,
  setTag,
  tagOf,
  tagParts,
} from './tags.ts';

def('pidRenumber', {
  label: 'Renumber',
  icon: 'hash',
  tip: 'Number the equipment, valves and pipelines on this page again, top to bottom and left to right. Instrument loop numbers stay as they are.',
  enabled: hasComponents,
  run: () => {
    // Set inside the edit and read after it, to choose the message.
    let count = 0;
    store.exec('Renumber Components', (doc, page) => {
      count = renumberPid(doc, page);
    });
    store.showToast(
      count > 0
        ? `Renumbered ${count} component${count === 1 ? '' : 's'}.`
        : 'The components were already numbered in order.',
    );
  },
});

const DETAILS = ['Description', 'Size', 'Material', 'Service', 'Range'];
/**
 * Also the order of the categories in the table.
 */
const LISTED: readonly PipingKind[] = ['equipment', 'instrument', 'valve', 'line'];

/** The name of a component without the number that tells namesakes on a page apart. */
const nameOf = ({ name }: Shape): string => name.replace(/\.\d+$/, '');

/** Some components, of each pipeline only its first piece: valves part it. What differs among the pieces is all named. */
function eachOnce(shapes: readonly Shape[]): { shape: Shape; details: string[] }[] {
  // The pieces of a pipeline share its tag. A line for which no pieces are found is listed by
  // itself.
  return shapes.flatMap(shape => {
    const pieces = pidKind(shape) === 'line' ? piecesOf(shapes, tagOf(shape)) : [];
    // Compared by identity, so `shapes` must hold the same records that `piecesOf` gives back.
    if (pieces.length > 0 && pieces[0] !== shape) return [];
    const all = pieces.length > 0 ? pieces : [shape];
    return [{ shape, details: DETAILS.map(key => allOf(all.map(piece => fieldValue(piece, key)))) }];
  });
}

/** The components of a page as a table with a header. */
export function componentRows(page: Page): string[][] {
  // Sorted by tag within each category; `numeric` puts P-2 before P-10.
  const rows = LISTED.flatMap(kind =>
    eachOnce(componentsOf(page).filter(shape => pidKind(shape) === kind))
      .map(({ shape, details }) => [tagOf(shape), nameOf(shape), KIND_LABELS[kind], ...details])
      .sort(([a = ''], [b = '']) => a.localeCompare(b, 'en', { numeric: true })),
  );
  return [['Tag', 'Component', 'Category', ...DETAILS], ...rows];
}

def('pidComponentList', {
  label: 'Component List',
  icon: 'spreadsheet',
  tip: 'Save the components of this page with their tags as an Excel workbook.',
  enabled: hasComponents,
  run: async () => {
    const bytes = await writeXlsx(componentRows(shownPage(store.docPage)), 'Components');
    const filter = { name: 'Excel Workbook', extensions: ['xlsx'] };
    const path = await saveFile(`${baseName() || 'Drawing'} - Components.xlsx`, bytes, filter);
    // Without a path, nothing is reported as saved.
    if (path) store.showToast(`Saved ${base(path)}.`);
  },
});

export type TagFormats = Partial<Record<PipingKind, TagFormat>>;

/**
 * Rounds to a whole number from 0 to `most`: 12.6 gives 13, -3 gives 0, and with a `most` of
 * 99999, 120000 gives 99999. What is missing or no number gives `usual`.
 */
const whole = (value: unknown, usual: number, most: number): number => {
  const number = Number(value ?? usual);
  return Number.isFinite(number) ? Math.max(0, Math.min(most, Math.round(number))) : usual;
};

/** The formats as they can be written and read again; nothing when a number would run into what stands beside it. */
export function soundFormats(given: Record<string, Partial<TagFormat> | undefined>): TagFormats | undefined {
  const formats: TagFormats = {};
  for (const kind of KINDS) {
    const format = given[kind];
    // Kinds left out here are missing from the result, so the caller keeps their present formats.
    if (!format || typeof format !== 'object') continue;
    const usual = DEFAULT_FORMATS[kind];
    const sep = String(format.sep ?? '-').slice(0, 3);
    const suffix = String(format.suffix ?? '').slice(0, 6);
    // With the separator '1', number 23 would be written as 123 and couldn't be told from it. A
    // suffix may hold digits further on: 'A1' passes, '1A' doesn't. One such kind rejects all the
    // formats.
    if (/\d/.test(sep) || /^\d/.test(suffix)) return undefined;
    formats[kind] = {
      sep,
      suffix,
      digits: whole(format.digits, usual.digits, MOST_DIGITS),
      start: whole(format.start, usual.start, 99999),
    };
  }
  return formats;
}

/** Writes the tags of a draft document in new formats; `now` is the document with the old ones. */
function rewriteTags(doc: Doc, now: Doc): void {
  // Reads from `now` and writes to `doc`, matching pages by their place and shapes by id. The
  // draft already has the new formats, with which the old tags might not be recognised.
  for (const [at, page] of now.pages.entries()) {
    for (const shape of componentsOf(page)) {
      const kind = pidKind(shape)!;
      const parts = tagParts(shape, formatOf(now, kind));
      // A tag that doesn't fit the old format is left as it is.
      if (!parts) continue;
      // What stood before and after the tag proper, `area` and `spare`, is carried over unchanged.
      const tag = parts.area + makeTag(prefixOf(shape), parts.number, formatOf(doc, kind)) + parts.spare;
      if (tag !== tagOf(shape)) setTag(doc.pages[at]!.shapes[shape.id]!, tag);
    }
  }
}

def('pidTagFormats', {
  label: 'Tag Formats',
  icon: 'tag',
  tip: 'How equipment, valve, instrument and pipeline tags are written: separator, digits, first number and suffix.',
  run: (how?: { formats?: Record<string, Partial<TagFormat>>; apply?: unknown }) => {
    if (how === undefined) return store.openDialog('pidTagFormats');
    // `Object` turns a missing value into an empty object, so the lookups by kind don't throw.
    const formats = soundFormats(Object(how?.formats));
    if (!formats) return;
    // Must be taken before the edit, as `rewriteTags` needs the old formats to read the tags.
    const now = store.doc;
    store.execDoc('Tag Formats', doc => {
      // Merged by kind: a given kind replaces its whole entry, the others stay.
      doc.pidFormats = { ...now.pidFormats, ...formats };
      if (how.apply === true) rewriteTags(doc, now);
    });
  },
});

shapeMenuHooks.add(shape =>
  pidKind(shape)
    ? [
        { cmd: 'pidRenumber', label: 'Renumber Components' },
        { cmd: 'pidComponentList', label: 'Component List...' },
      ]
    : undefined,
);
