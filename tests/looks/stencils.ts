// Draws a stencil as a sheet of its masters at their own size; `scripts/stencil-sheets.mjs` takes the pictures.
import { allStencils, stencilById } from '../../src/app/core/catalogue/catalogue.ts';
import { placeMaster } from '../../src/app/core/masters/place.ts';
import { newDoc } from '../../src/app/core/model/create.ts';
import { textOf } from '../../src/app/core/model/rich-text.ts';
import { nextShapeId } from '../../src/app/core/model/shape-id.ts';
import { connPoints } from '../../src/app/core/style/geometry.ts';
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import type { Doc, Master, Page, Point, Rect } from '../../src/app/core/types/index.ts';
import '../../src/app/library/stencils/index.ts';
import { pageSvg } from '../../src/app/render/page-svg.tsx';

const WIDTH = 14;
const GAP = 0.35;
/** Above and to the left there is room for what stands beside a master. */
const MARGIN = 1.3;
const RIGHT = 0.5;
/** Room below a master for its text and its name. */
const BELOW = 0.8;
const NAME_BELOW = 0.45;

/** Places of the masters in rows, and where the next row would begin. */
function rows(masters: readonly Master[]): { places: Rect[]; end: number } {
  let x = MARGIN;
  let y = MARGIN;
  let height = 0;
  const places = masters.map(master => {
    const w = Math.max(Math.abs(master.w), 1.1);
    const h = Math.max(Math.abs(master.h), 0.3);
    if (x > MARGIN && x + w > WIDTH - RIGHT) {
      x = MARGIN;
      y += height + BELOW;
      height = 0;
    }
    const place = { x, y, w, h };
    x += w + GAP;
    height = Math.max(height, h);
    return place;
  });
  return { places, end: y + height + BELOW };
}

/** Writes a word into every shape that has no text yet, and ends a connector at each of its points. */
function use(doc: Doc, page: Page): void {
  for (const shape of Object.values(page.shapes)) {
    if (!shape.text?.paras.some(({ runs }) => runs.some(({ t }) => t))) shape.text = textOf('Word');
    for (const { p, dir } of connPoints(doc, page, shape)) {
      const { x, y } = dir ?? { x: 0.7, y: -0.7 };
      addConnector(doc, page, { x: p.x + 0.2 * x, y: p.y + 0.2 * y }, p);
    }
  }
}

function addConnector(doc: Doc, page: Page, begin: Point, end: Point): void {
  const id = nextShapeId(doc);
  const line = { color: '#e0218a', weight: 0.75, endArrow: 4, endArrowSize: 1 };
  page.shapes[id] = {
    id,
    kind: 'line',
    name: id,
    ...begin,
    w: 0,
    h: 0,
    begin,
    end,
    route: [begin, end],
    conn: { route: 'straight' },
    style: { line },
  };
  page.root.push(id);
}

function sheet(stencilId: string, used: boolean): string {
  const masters = stencilById(stencilId)?.masters ?? [];
  const { places, end } = rows(masters);
  const doc = newDoc({ pageW: WIDTH, pageH: end });
  const page = doc.pages[0]!;
  masters.forEach((master, i) => {
    const { x, y, w, h } = places[i]!;
    placeMaster(doc, page, master, x + w / 2, y + h / 2, {});
  });
  if (used) use(doc, page);
  const names = masters.map((master, i) => {
    const { x, y, w, h } = places[i]!;
    const name = document.createElementNS('http://www.w3.org/2000/svg', 'text');
    name.textContent = master.name;
    name.setAttribute('style', 'font: 0.09px sans-serif; text-anchor: middle; fill: #a33');
    name.setAttribute('x', String(x + w / 2));
    name.setAttribute('y', String(y + h + NAME_BELOW));
    return name.outerHTML;
  });
  return pageSvg(doc, page).svg.replace('</svg>', `${names.join('')}</svg>`);
}

await loadFonts();
/** Called by the script. */
Object.assign(globalThis, {
  stencilIds: () => allStencils().map(stencil => stencil.id),
  showStencil: (id: string, used = false) => {
    document.body.innerHTML = sheet(id, used).replace(/^<\?xml.*\?>/, '');
    return document.fonts.ready.then(() => undefined);
  },
});
document.title = 'Ready';
