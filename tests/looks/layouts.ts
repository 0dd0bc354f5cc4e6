// Diagrams as the automatic layouts arrange them; `scripts/layout-sheets.mjs` takes their pictures.
import { layoutShapes } from '../../src/app/core/layout/layout-shapes.ts';
import { recalcAfterEdit } from '../../src/app/core/recalc/recalc.ts';
import { box, drawing, line } from '../../src/app/core/testing/drawing.ts';
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import type { Doc } from '../../src/app/core/types/index.ts';
import { update } from '../../src/app/core/update.ts';
import { pageSvg } from '../../src/app/render/page-svg.tsx';

type Links = [from: number, to: number][];

/** The shapes stand in rows at first, in the order of their numbers. */
function diagram(count: number, links: Links, look: (i: number) => { w: number; h: number; p: string }): Doc {
  const shapes: Parameters<typeof drawing>[0] = {};
  for (let i = 0; i < count; i++) {
    const { w, h, p } = look(i);
    const text = { paras: [{ runs: [{ t: String(i + 1) }] }] };
    // Ten shapes to a row: number 12 starts at x 4.2 and y 2.2. The label counts from one, so it
    // reads 13.
    shapes[`s${i}`] = box(1 + (i % 10) * 1.6, 1 + Math.floor(i / 10) * 1.2, w, h, { geom: { t: 'preset', p }, text });
  }
  for (const [i, [from, to]] of links.entries()) {
    const end = { style: { line: { endArrow: 4 } } };
    // The prefix `c` keeps connectors apart from shapes, which are numbered from zero as well.
    shapes[`c${i}`] = line(`s${from}`, `s${to}`, end);
  }
  return drawing(shapes);
}

/** Each shape hangs below an earlier one. */
const hierarchy = (count: number, members: number): Links =>
  Array.from({ length: count - 1 }, (_, i) => [Math.floor((i * (1 + (i % 3) * 0.1)) / members), i + 1]);

/** Steps with decisions: every fifth one branches, every tenth leads back. */
function process(count: number): Links {
  const links: Links = [];
  for (let i = 0; i + 1 < count; i++) {
    // Step 3 leads to 4 and 5, and 4 leads on to 6. Step 4 gets no link of its own below, and 5
    // leads to 6, where both branches meet again. Too near the end for that, a decision gets just
    // one link to the next step.
    if (i % 5 === 3 && i + 3 < count) links.push([i, i + 1], [i, i + 2], [i + 1, i + 3]);
    else if (i % 5 !== 4) links.push([i, i + 1]);
    // Leads back six steps, for example from 8 to 2.
    if (i % 10 === 8) links.push([i, i - 6]);
    // A long way round the steps between, for example from 13 to 25.
    if (i % 20 === 13 && i + 12 < count) links.push([i, i + 12]);
  }
  return links;
}

const card = () => ({ w: 1.2, h: 0.6, p: 'rect' });
const step = (i: number) =>
  i % 5 === 3 ? { w: 1.2, h: 0.8, p: 'flowChartDecision' } : { w: i % 7 === 2 ? 1.6 : 1, h: 0.6, p: 'rect' };

/**
 * Functions, so only the diagram that is asked for gets built.
 */
const DIAGRAMS: Record<string, () => Doc> = {
  tree: () => diagram(40, hierarchy(40, 3), card),
  process: () => diagram(60, process(60), step),
  organization: () => diagram(200, hierarchy(200, 5), card),
  map: () => diagram(30, hierarchy(30, 6), card),
  loose: () => diagram(9, [], step),
};

const query = new URLSearchParams(location.search);
/**
 * A name that is not in the table throws here, and the title never becomes 'Ready'.
 */
const before = DIAGRAMS[query.get('diagram') ?? 'tree']!();
await loadFonts();
const style = query.get('style') ?? 'flow-tb';
const start = performance.now();
/**
 * `before` is kept beside the result, because the recalculation of the connectors takes both
 * states. The two steps are timed apart.
 */
const arranged = update(before, doc => layoutShapes(doc, doc.pages[0]!, style));
const placed = performance.now();
const doc = recalcAfterEdit(before, arranged);
console.log(
  `${location.search}: ${(placed - start).toFixed()} ms, connectors ${(performance.now() - placed).toFixed()} ms`,
);
document.body.style.margin = '0';
document.body.innerHTML = pageSvg(doc, doc.pages[0]!, { area: 'drawing' }).svg.replace(/^<\?.*\?>/, '');
const svg = document.querySelector('svg')!;
// Fits the drawing to the width of the window, whatever its own size.
svg.style.cssText = 'width: 100vw; height: auto; max-height: 100vh';
document.title = 'Ready';
