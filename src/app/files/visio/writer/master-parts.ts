/*
 * Adds to a package one part per master, the relationships of those that have any, and the list
 * that names them all. Masters and written pages are matched by index, so both arrays need the
 * same order and length. A master's contents are those of a page that is already written, with the
 * root element renamed. The entry in the list takes its size, layers and private row from the same
 * page's job.
 */
import type { Master } from '../../../core/types/index.ts';
import { visioRelType } from '../../../lib/namespaces.ts';
import { NAMESPACES, VISIO_DECLARATION } from './namespaces.ts';
import type { PageJob } from './page-job.ts';
import { layerRows, privateRow } from './page-sheet.ts';
import { relationshipsPart } from './relationships.ts';
import { attributes, Sheet } from './sheet.ts';
import type { WrittenPage } from './written-drawing.ts';

/** Adds the parts of masters to those of a package. */
export function addMasterParts(
  parts: Record<string, string | Uint8Array<ArrayBuffer>>,
  masters: readonly Master[],
  written: readonly WrittenPage[],
): void {
  const time = Date.now();
  for (const [k, { job, contents }] of written.entries()) {
    parts[`visio/masters/master${k + 1}.xml`] = contents.replace(/<(\/?)PageContents\b/g, '<$1MasterContents');
    const { relationships } = job;
    if (relationships.length) parts[`visio/masters/_rels/master${k + 1}.xml.rels`] = relationshipsPart(relationships);
  }
  // The numbers must stay in step: for k = 0 the entry has ID 2 and refers to rId1, which the
  // relationships below lead to master1.xml.
  const list = masters.map((master, k) => masterXml(master, written[k]!.job, k, time));
  parts['visio/masters/masters.xml'] = `${VISIO_DECLARATION}<Masters ${NAMESPACES}>${list.join('')}</Masters>`;
  parts['visio/masters/_rels/masters.xml.rels'] = relationshipsPart(
    masters.map((_, k) => ({ id: `rId${k + 1}`, type: visioRelType('master'), target: `master${k + 1}.xml` })),
  );
}

/** An id that no other master has. */
const guid = (number: number, time: number): string => {
  const hex = (value: number, digits: number) => value.toString(16).toUpperCase().padStart(digits, '0');
  // One time serves the whole list, so ids differ by their number alone: 0 begins with 4C000000,
  // 500 with 4C0001F4. The 500 added for BaseID keeps both kinds apart for up to 500 masters.
  return `{${hex(0x4c000000 + number, 8)}-0000-4000-8000-${hex(time % 1e12, 12)}}`;
};

function masterXml({ name, prompt = '', keywords }: Master, job: PageJob, k: number, time: number): string {
  const values = attributes({
    ...{ ID: k + 2, NameU: name, IsCustomNameU: 1, Name: name, IsCustomName: 1, Prompt: prompt },
    ...{ IconSize: 1, AlignName: 2, MatchByName: 0, IconUpdate: 1 },
    ...{ UniqueID: guid(k, time), BaseID: guid(k + 500, time), PatternFlags: 0, Hidden: 0, MasterType: 2 },
  });
  const sheet = new Sheet();
  sheet
    .set('PageWidth', job.page.w)
    .set('PageHeight', job.page.h)
    .set('PageScale', 1, 'IN')
    .set('DrawingScale', 1, 'IN');
  // Words parted by any white space become a list with commas: "pump  valve" gives "pump, valve".
  if (keywords) sheet.set('ShapeKeywords', keywords.trim().split(/\s+/).join(', '));
  layerRows(job, sheet);
  privateRow(job, sheet);
  const links = attributes({ LineStyle: 0, FillStyle: 0, TextStyle: 0 });
  return `<Master${values}><PageSheet${links}>${sheet.xml}</PageSheet><Rel r:id='rId${k + 1}'/></Master>`;
}
