import { scaleStalls, thickenWalls, usualThickness } from '../../core/masters/real-lengths.ts';
import { METRIC_FOOT } from '../../core/masters/size-on-page.ts';
import { newDoc } from '../../core/model/create.ts';
import { isMetric, pageScaleFactor, scalePageLengths } from '../../core/model/page-scale.ts';
import { PAPER } from '../../core/model/paper.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { fillContainers } from '../../core/recalc/placing.ts';
import { propagateEdits } from '../../core/recalc/recalc.ts';
import { masterOf } from '../../core/style/master.ts';
import { ownWords } from '../../core/style/spoken-name.ts';
import type { Doc, Page, PageScale } from '../../core/types/index.ts';
import { plain, update } from '../../core/update.ts';
import { PER_INCH } from '../../lib/length-units.ts';
import { usualPaper } from '../../lib/region.ts';
import { TEMPLATES } from './catalogue.ts';
import { StarterBuilder } from './starter-builder.ts';
import { type StarterBuild, startersOf, type Template } from './template.ts';

/**
 * A new document from a template, the blank drawing by default. `starter` true lays out the template's first starter
 * drawing, a number the one at that place of `startersOf`; where there is none the page stays empty. Throws what a
 * starter throws.
 */
export function makeFromTemplate(
  template: Template = TEMPLATES[0]!,
  units: Doc['units'] = 'us',
  starter: boolean | number = false,
): Doc {
  const build = starter === false ? undefined : startersOf(template)[starter === true ? 0 : starter]?.build;
  const doc = emptyDrawing(template, units);
  return build ? withStarter(doc, build, template.scale) : doc;
}

/** The scales for which there are rulers where people work in metres. */
const METRIC_RATIOS = [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000];

/** What a centimetre on paper stands for, for people who work in metres: 1:50 in place of 1:48. */
function metricScale(scale: PageScale): PageScale {
  if (isMetric(scale.unit)) return { ...scale };
  // A drawing made for the other scale still finds room.
  const least = 0.95 / pageScaleFactor({ scale });
  const centimetres = METRIC_RATIOS.find(ratio => ratio > least) ?? METRIC_RATIOS.at(-1)!;
  const [drawing, unit] = scale.unit === 'in' ? [centimetres, 'cm'] : [centimetres / 100, 'm'];
  return { page: 1 / PER_INCH.cm, drawing, unit };
}

/**
 * Gives a page another drawing scale; what is on it keeps its real size, about the middle of the page. Rooms of whole feet
 * become such of whole decimetres.
 */
function rescale(page: Page, scale: PageScale): void {
  const isOtherWorld = isMetric(scale.unit) && !isMetric(page.scale?.unit);
  const by = (pageScaleFactor({ scale }) / pageScaleFactor(page)) * (isOtherWorld ? METRIC_FOOT : 1);
  const { w, h } = page;
  const thickness = usualThickness(page);
  scalePageLengths(page, by, true);
  Object.assign(page, { w, h, scale });
  for (const id of plain(page).root) {
    thickenWalls(page.shapes[id]!, page, thickness);
    scaleStalls(page.shapes[id]!, by);
  }
  moveShapes(page, plain(page).root, ((1 - by) * w) / 2, ((1 - by) * h) / 2, { withMembers: false });
}

function emptyDrawing(template: Template, units: Doc['units']): Doc {
  const { id, theme = 'orvandel', landscape = true, scale } = template;
  const paper = template.paper && Object.hasOwn(PAPER, template.paper) ? template.paper : usualPaper(units);
  const [w, h] = PAPER[paper]!;
  const [pageW, pageH] = landscape ? [h, w] : [w, h];
  const doc = newDoc({ units, landscape, theme, template: id, pageW, pageH });
  const page = doc.pages[0]!;
  page.print = { paper, w, h, landscape, fit: 'actual', margins: 0.25 };
  if (scale) page.scale = units === 'metric' ? metricScale(scale) : { ...scale };
  page.units = template.units ?? page.scale?.unit ?? page.units;
  doc.stencils = [...template.stencils];
  doc.solutions = [...(template.solutions ?? [])];
  return doc;
}

/** Those who can't see a symbol without words are told what it is. */
function nameSymbols(doc: Doc, page: Page): void {
  for (const id of page.root) {
    const shape = page.shapes[id]!;
    const title = shape.kind !== 'line' && !shape.cont && !ownWords(doc, page, shape) && masterOf(doc, shape)?.name;
    if (title) shape.alt = { title };
  }
}

/** Built as an edit, so that nothing is kept of shapes that are still being made. */
function withStarter(empty: Doc, build: StarterBuild, drawnAt: PageScale | undefined): Doc {
  let doc = update(empty, draft => {
    const builder = new StarterBuilder(draft);
    const { scale } = builder.page;
    if (scale && drawnAt) builder.page.scale = { ...drawnAt };
    build(builder);
    if (scale) rescale(builder.page, scale);
    builder.center();
    fillContainers(builder.page);
  });
  for (const [i, page] of doc.pages.entries()) {
    try {
      doc = update(doc, draft => {
        const changes = { changed: new Set(Object.keys(page.shapes)), deleted: new Set<string>() };
        propagateEdits(draft, undefined, draft.pages[i]!, changes, { base: page });
      });
    } catch (error) {
      console.warn(`Page ${page.name} of a new drawing stays as it was laid out:`, error);
    }
  }
  return update(doc, draft => {
    for (const page of draft.pages) nameSymbols(draft, page);
  });
}
