/*
 * Makes a master of the app from one in a Visio file by reading it like a page into an empty
 * scratch document and packing the one top shape that results. While it reads, context.doc is the
 * scratch document; `finally` puts the real one back even when reading throws, or later pages
 * would land in the wrong document.
 */
import { masterFromShape } from '../../../core/masters/from-shape.ts';
import { packMaster } from '../../../core/masters/pack.ts';
import { groupShapes } from '../../../core/pages/group.ts';
import type { Doc, Master } from '../../../core/types/index.ts';
import { guarded } from '../../../lib/guarded.ts';
import { newId } from '../../../lib/ids.ts';
import { PRIVATE_ROWS, readPageRow } from '../private-rows.ts';
import type { VisioImportContext } from './import-context.ts';
import { PageCells } from './page-sheet.ts';
import type { RawMaster } from './raw-page.ts';
import { readVisioPage } from './read-page.ts';
import { keepShownFields } from './shown-fields.ts';

/** The master with all that its shapes hold; one without shapes is a plain box. */
export function masterFromVisio(context: VisioImportContext, raw: RawMaster): Master {
  const { doc } = context;
  const { id, masterScale: scale } = readPageRow(new PageCells(raw.sheet).user(PRIVATE_ROWS.page)) ?? {};
  // Any run of blanks, commas and semicolons becomes one space: "pump; valve,pipe" gives "pump
  // valve pipe".
  const keywords = raw.sheet.cells
    .get('ShapeKeywords')
    ?.v.replace(/[\s,;]+/g, ' ')
    .trim();
  const names = {
    id: (context.keepsMasterIds && id) || `vsdx.${newId('m')}`,
    name: raw.name,
    ...(keywords && { keywords }),
    ...(raw.prompt && { prompt: raw.prompt }),
    ...(scale && { scale }),
  };
  const scratch: Doc = { ...doc, nextId: 1, pages: [], masters: {}, assets: {} };
  context.doc = scratch;
  try {
    const state = readVisioPage(context, raw);
    guarded('Reading fields', () => keepShownFields(scratch, state));
    const { page } = state;
    // A master needs a single top shape, so several loose ones are grouped first.
    const top = page.root.length > 1 ? groupShapes(scratch, page, page.root) : page.root[0];
    if (!top) return { ...names, kind: 'shape', w: 1, h: 0.75, geom: { t: 'preset', p: 'rect' } };
    return packMaster(scratch, { ...names, ...masterFromShape(scratch, page, page.shapes[top]!) });
  } finally {
    context.doc = doc;
  }
}
