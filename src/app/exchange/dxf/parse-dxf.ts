/*
 * Turns DXF text into a model in one run: it splits the groups into sections, takes the units from
 * the header, builds tables and blocks, and only then reads the entities, because those look up
 * their layers, fonts and blocks there. The reader gathers its results in its own fields, which
 * are taken over when it has finished. Text without sections, or without an extent to show, ends
 * in an error and not in an empty model.
 */
import { IDENTITY } from '../../core/geometry/matrix.ts';
import { isMetric } from '../../core/model/page-scale.ts';
import { assembleEntities, blocksIn, objectsIn } from './entities.ts';
import { extentsOf } from './extents.ts';
import { Groups, NOT_DXF } from './groups.ts';
import { leftOutNote } from './left-out.ts';
import type { DxfLayer, DxfModel } from './model.ts';
import { EntityReader } from './read-entities.ts';
import { headerOf, sectionsOf, Tables } from './tables.ts';
import { INSUNITS_UNITS } from './units.ts';

/** Whether the file itself shows a layer. */
export const isShown = ({ on, frozen }: DxfLayer): boolean => on && !frozen;

/** Reads the text of a DXF file. Throws, with a message for the user, when there is nothing to show. */
export function parseDxf(text: string): DxfModel {
  const groups = new Groups(text);
  const sections = sectionsOf(groups);
  if (!sections.size) throw new Error(NOT_DXF);
  const header = headerOf(groups, sections.get('HEADER'));
  const units = header.num('$INSUNITS', 70, 0);
  const named = Object.hasOwn(INSUNITS_UNITS, units) ? INSUNITS_UNITS[units] : undefined;
  // Unit code 0 leaves the choice to `$MEASUREMENT`: 1 is metric, and a missing one reads as -1,
  // so inches.
  const metric = units === 0 ? header.num('$MEASUREMENT', 70, -1) === 1 : isMetric(named);

  const tables = new Tables(objectsIn(groups, sections.get('TABLES')));
  const reader = new EntityReader(tables, blocksIn(objectsIn(groups, sections.get('BLOCKS'))));
  reader.readAll(assembleEntities(objectsIn(groups, sections.get('ENTITIES'))), IDENTITY);
  // Taken only after `readAll`: `cut` is a plain boolean, so an earlier copy would stay false.
  const { prims, inserts, cut } = reader;
  const skipped = Object.fromEntries(reader.skipped);
  // `layers` is a list made at this moment, so it includes layers that the tables lacked and that
  // reading added.
  const { layers, ltypes } = tables;
  const ext = extentsOf({ prims, layers }, isShown);
  if (!ext) {
    const why = leftOutNote({ skipped, cut });
    throw new Error(`This CAD drawing has nothing in model space that Orvandel can show.${why ? ` ${why}` : ''}`);
  }
  return {
    version: header.first('$ACADVER'),
    units,
    unit: named ?? (metric ? 'mm' : 'in'),
    metric,
    layers,
    prims,
    inserts,
    ltypes: Object.fromEntries(ltypes),
    ltScale: header.num('$LTSCALE', 40, 1) || 1,
    ext,
    skipped,
    cut,
  };
}
