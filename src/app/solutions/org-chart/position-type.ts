/*
 * Turns a position into another type by changing its master, its type in `sol` and its "Type"
 * field together, so that card and data agree.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { keepEnds } from '../../core/cells/new-outline.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { withValue } from './fields.ts';
import { masterOfType, type POSITION_TYPES } from './positions.ts';

/** Makes a position of a draft page one of another type, with its card. */
export function setPositionType(doc: Doc, page: Page, id: string, type: (typeof POSITION_TYPES)[number]): void {
  const master = builtinMaster(masterOfType(type))!;
  // Taken before the first change: `keepEnds` gets this earlier state beside the changed draft, so
  // it can't be read later.
  const before = { doc: plain(doc), page: plain(page) };
  keepMaster(doc, master);
  const shape = page.shapes[id]!;
  const { data, sol } = plain(shape);
  shape.master = master.id;
  shape.sol = { ...sol, org: type };
  if (master.quick) shape.quick = deepCopy(master.quick);
  shape.data = withValue(data, 'Type', type);
  keepEnds(before, doc, page, new Set([id]));
}
