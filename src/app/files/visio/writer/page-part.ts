/*
 * Writes a page's shapes, guides and connections as one XML part. Each shape goes to the writer
 * for its kind, which is also handed shapesXml, so that it can write further shapes by their ids.
 * The job holds what they share, such as numbers and connections.
 */
import type { Guide } from '../../../core/types/index.ts';
import { guideRow, PRIVATE_ROWS } from '../private-rows.ts';
import { boxShapeXml } from './box-shape.ts';
import { lineShapeXml } from './line-shape.ts';
import { NAMESPACES, VISIO_DECLARATION } from './namespaces.ts';
import type { PageJob } from './page-job.ts';
import { attributes, type Section, Sheet } from './sheet.ts';

/** The part with the shapes of a page. */
export function pagePart(job: PageJob): string {
  const { page } = job;
  const shapes = shapesXml(job, page.root, page.h);
  // Guides take the numbers right after those of the shapes: with 10 shapes and 2 guides, 11 and
  // 12. PageJob starts its count past both, so numbers given out later don't clash.
  const guides = page.guides.map((guide, i) => guideXml(job, guide, job.numbers.size + i + 1));
  // Has to be read after shapesXml has run, as the list of connections starts empty and the shape
  // writers are what gets the job.
  const connects = job.connects.length ? `<Connects>${job.connects.join('')}</Connects>` : '';
  return `${VISIO_DECLARATION}<PageContents ${NAMESPACES}><Shapes>${shapes}${guides.join('')}</Shapes>${connects}</PageContents>`;
}

function shapesXml(job: PageJob, ids: readonly string[], height: number): string {
  let xml = '';
  for (const id of ids) {
    const shape = job.page.shapes[id];
    if (!shape || !job.numbers.has(id) || shape.kind === 'guide') continue;
    xml +=
      shape.kind === 'line' ? lineShapeXml(job, shape, height, shapesXml) : boxShapeXml(job, shape, height, shapesXml);
  }
  return xml;
}

/** The style sheet of guides. */
const GUIDE = 3;

function guideXml(job: PageJob, guide: Guide, ID: number): string {
  const { vertical, pos } = guide;
  const { page } = job;
  // A guide's pos counts from the top, PinY from the bottom: 3 on a page 11 high gives 8. The line
  // is drawn along X, and Angle turns it for vertical guides.
  const sheet = new Sheet()
    .set('PinX', vertical ? pos : 0)
    .set('PinY', vertical ? 0 : page.h - pos)
    .set('Angle', vertical ? Math.PI / 2 : 0)
    .set('Width', 0)
    .set('Height', 0) as Sheet;
  const geometry = sheet.section('Geometry', 0).set('NoFill', 1) as Section;
  geometry.row({ t: 'MoveTo', ix: 1 }).set('X', 0).set('Y', 0);
  geometry.row({ t: 'InfiniteLine', ix: 2 }).set('X', 0).set('Y', 0).set('A', 1).set('B', 0);
  const own = job.rowText(guideRow(page, guide), 'a guide');
  if (own) sheet.section('User').row({ n: PRIVATE_ROWS.shape }).set('Value', own, 'STR').set('Prompt', '');
  const names = attributes({ ID, Type: 'Guide', LineStyle: GUIDE, FillStyle: GUIDE, TextStyle: GUIDE });
  return `<Shape${names}>${sheet.xml}</Shape>`;
}
