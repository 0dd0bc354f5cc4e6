// Draws the starter drawings of a template on Letter and A4 paper; `scripts/template-sheets.mjs` takes the pictures.
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import '../../src/app/library/stencils/index.ts';
import { offeredTemplates, templateById } from '../../src/app/library/templates/catalogue.ts';
import { makeFromTemplate } from '../../src/app/library/templates/new-drawing.ts';
import { startersOf } from '../../src/app/library/templates/template.ts';
import { pageSvg } from '../../src/app/render/page-svg.tsx';
import './features.ts';

function sheet(id: string): string {
  const template = templateById(id);
  // Each starter gives two drawings in a row, US and metric, which the two columns of the grid put
  // side by side.
  const drawings = startersOf(template).flatMap((_, i) =>
    (['us', 'metric'] as const).map(units => {
      const doc = makeFromTemplate(template, units, i);
      // All drawings end up in one HTML document, so each gets a prefix of its own, such as `us0-`
      // or `metric1-`.
      const { svg } = pageSvg(doc, doc.pages[0]!, { prefix: `${units}${i}-` });
      return `<div style="background: #fff; line-height: 0">${svg.replace(/^<\?xml.*\?>/, '')}</div>`;
    }),
  );
  const columns = 'display: grid; grid-template-columns: auto auto; width: max-content';
  return `<div class="sheet" style="${columns}; gap: 16px; padding: 16px; background: #777">${drawings.join('')}</div>`;
}

await loadFonts();
/** Called by the script. */
Object.assign(globalThis, {
  // Templates without a starter are left out, as their sheet would be empty.
  templateIds: () => offeredTemplates().flatMap(template => (startersOf(template).length > 0 ? [template.id] : [])),
  showTemplate: (id: string) => {
    document.body.innerHTML = sheet(id);
    // Resolves once the fonts are ready, and to undefined, so that no font object is handed to the
    // caller.
    return document.fonts.ready.then(() => undefined);
  },
});
document.title = 'Ready';
