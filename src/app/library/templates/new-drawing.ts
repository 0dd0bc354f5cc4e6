import { newDoc } from '../../core/model/create.ts';
import { isMetric, pageScaleFactor } from '../../core/model/page-scale.ts';
import { PAPER } from '../../core/model/paper.ts';
import { fillContainers } from '../../core/recalc/placing.ts';
import { propagateEdits } from '../../core/recalc/recalc.ts';
import type { Doc, PageScale } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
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
  const doc = emptyDrawing(template, units);
  const build = starter === false ? undefined : startersOf(template)[starter === true ? 0 : starter]?.build;
  return build ? withStarter(doc, build) : doc;
}

/**
 * What a centimetre on paper stands for, for people who work in metres. The ratio stays, also the 1:48 of floor plans:
 * the stencils' shapes are drawn for it, and at 1:50 a desk of 1.50 m would measure 1.56 m.
 */
function metricScale(scale: PageScale): PageScale {
  if (isMetric(scale.unit)) return { ...scale };
  const centimetres = 1 / pageScaleFactor({ scale });
  const [drawing, unit] = scale.unit === 'in' ? [centimetres, 'cm'] : [centimetres / 100, 'm'];
  return { page: 1 / 2.54, drawing: rounded(drawing, 6), unit };
}

function emptyDrawing(template: Template, units: Doc['units']): Doc {
  const { id, theme = 'orvandel', landscape = true, scale } = template;
  const paper =
    template.paper && Object.hasOwn(PAPER, template.paper) ? template.paper : units === 'metric' ? 'A4' : 'Letter';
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

/** Built as an edit, so that nothing is kept of shapes that are still being made. */
function withStarter(empty: Doc, build: StarterBuild): Doc {
  let doc = update(empty, draft => {
    const builder = new StarterBuilder(draft);
    build(builder);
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
  return doc;
}
