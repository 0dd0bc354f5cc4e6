import { pointInRect } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { addPage, freePageName, isForeground, removePage } from '../../core/pages/page-list.ts';
import { doubleClicks } from '../../core/registries/canvas.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { keepEqual } from '../../core/store/keep-equal.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape, Style } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { toPage } from '../../core/view/viewport.ts';
import { backPages } from '../../render/back-pages.ts';
import { def } from '../../ui/commands.ts';
import { ownName } from '../../ui/own-name.ts';
import '../../render/marks-behind.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The shape is the frame and title of its page, in this style. */
    border?: string;
  }
}

type Scenery = 'background' | 'border';

/** The names of background pages that the commands here make, and take away when nothing is left on them. */
const MADE_HERE = /^VBackground-\d+$/;

/** The page of a draft document that lies behind the current one; made when there is none. */
function backgroundPageFor(doc: Doc): Page {
  const now = store.docPage;
  const front = isForeground(now)
    ? now
    : (store.doc.pages.find(page => isForeground(page) && page.backPage === now.id) ??
      store.doc.pages.find(isForeground) ??
      now);
  const own = front.backPage && doc.pages.find(page => page.id === front.backPage);
  if (own) {
    if (MADE_HERE.test(own.name)) fitScenery(own, front);
    return own;
  }

  const name = freePageName(store.doc, 1, number => `VBackground-${number}`);
  const back = addPage(doc, null, { name, bg: true });
  Object.assign(back, { w: front.w, h: front.h, units: front.units });
  if (front.scale) back.scale = { ...front.scale };
  else if (back.scale) delete back.scale;
  if (front.theme) back.theme = { ...front.theme };
  else if (back.theme) delete back.theme;
  for (const [at, page] of doc.pages.entries()) {
    if (isForeground(page) && !page.backPage) doc.pages[at]!.backPage = back.id;
  }
  return back;
}

const sceneryOf = (page: Page, kind: Scenery): Shape[] =>
  page.root.flatMap(id => (page.shapes[id]?.sol?.[kind] ? page.shapes[id] : []));

/** A background page and what covers it take the size of the page in front, which may have changed since. */
function fitScenery(back: Page, { w, h }: Pick<Page, 'w' | 'h'>): void {
  if (back.w === w && back.h === h) return;
  Object.assign(back, { w, h });
  for (const { id } of [...sceneryOf(plain(back), 'background'), ...sceneryOf(plain(back), 'border')]) {
    Object.assign(back.shapes[id]!, { x: w / 2, y: h / 2, w, h });
  }
}

// What covers a page goes on covering it when its size changes.
recalcHooks.add(({ doc, before, base: { w, h, backPage } }) => {
  if (!before || !backPage || (before.w === w && before.h === h)) return;
  const at = plain(doc).pages.findIndex(({ id, name }) => id === backPage && MADE_HERE.test(name));
  const back = plain(doc).pages[at];
  if (back && back.w === before.w && back.h === before.h) fitScenery(doc.pages[at]!, { w, h });
});

/** Whether a record has all the given fields with equal values. */
const holds = (record: object, fields: object) => keepEqual(record, { ...record, ...fields }) === record;

type Fields = Pick<Shape, 'name' | 'sol' | 'style'> & Partial<Shape>;

/**
 * Puts a shape that covers the whole page in place of the scenery of its kind, behind or in front of everything else.
 * The fields are made from the shape that was there. Nothing changes when it would be the same again.
 */
function setScenery(doc: Doc, page: Page, kind: Scenery, fields: (old?: Shape) => Fields): void {
  const old = sceneryOf(plain(page), kind);
  const { w, h } = page;
  const wanted = { kind: 'shape' as const, x: w / 2, y: h / 2, w, h, ...fields(old[0]) };
  if (old.length === 1 && holds(old[0]!, wanted)) return;
  deleteShapes(
    page,
    old.map(shape => shape.id),
    { connectors: false },
  );
  const id = nextShapeId(doc);
  page.shapes[id] = { id, ...wanted };
  if (kind === 'background') page.root.unshift(id);
  else page.root.push(id);
}

/** Without what themes do to shapes: shadows and round corners would show at the edges of the page. */
const backgroundLook = (): Style => ({
  line: { pattern: 0, rounding: 0 },
  effects: { shadow: { type: 'none' }, sketch: null },
});

const backgroundFields = (style: string): Fields => ({
  name: 'Background',
  geom: { t: 'gen', g: 'pageBg', p: { style } },
  sol: { background: style },
  style: backgroundLook(),
});

/** A master that is being edited has no page behind it. */
const isPage = () => !store.docPage.masterEdit;

def('applyBackground', {
  label: 'Backgrounds',
  icon: 'pageBg',
  enabled: isPage,
  run: (style = 'solid') => {
    store.execDoc('Background', doc =>
      setScenery(doc, backgroundPageFor(doc), 'background', old => {
        const color = old?.style?.fill?.color;
        return {
          ...backgroundFields(style),
          style: { ...(color && { fill: { type: 'solid', color } }), ...backgroundLook() },
          prot: { delete: false, select: false, text: true },
          beh: { noResize: false },
        };
      }),
    );
  },
});

def('backgroundColor', {
  label: 'Background Color',
  icon: 'paintBucket',
  enabled: isPage,
  needs: 'choice',
  run: (color?: string) => {
    if (!color) return;
    store.execDoc('Background Color', doc => {
      const page = backgroundPageFor(doc);
      if (!sceneryOf(plain(page), 'background').length) {
        setScenery(doc, page, 'background', () => backgroundFields('solid'));
      }
      for (const { id, style } of sceneryOf(plain(page), 'background')) {
        if (style?.fill?.type === 'solid' && style.fill.color === color) continue;
        page.shapes[id]!.style = { ...deepCopy(style), fill: { type: 'solid', color } };
      }
    });
  },
});

/** Borders whose title stands on a coloured band. */
const ON_BAND = new Set(['simple', 'banner', 'tabs', 'header', 'ribbon', 'modern']);

/** Borders that say who has drawn the page. */
const SIGNED = new Set(['drawing']);

/** Brings the tab of a page into sight, which may be far from that of the current one. */
function showTab(page: string | undefined): void {
  // A new page has its tab after the next frame's render.
  globalThis.requestAnimationFrame?.(() => {
    const tab = page && document.querySelector(`[data-page="${CSS.escape(page)}"]`);
    if (tab) tab.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  });
}

def('applyBorder', {
  label: 'Borders & Titles',
  icon: 'frame',
  enabled: isPage,
  run: (style = 'simple') => {
    store.execDoc('Borders & Titles', doc =>
      setScenery(doc, backgroundPageFor(doc), 'border', old => ({
        name: 'Border',
        geom: {
          t: 'gen',
          g: 'pageBorder',
          p: { style, ...(SIGNED.has(style) && { by: doc.props.author || ownName() }) },
        },
        sol: { border: style },
        text: old?.text ? deepCopy(old.text) : textOf(doc.props.title || 'Title'),
        style: {
          char: { size: 18, bold: true, color: ON_BAND.has(style) ? '#ffffff' : '@dk2' },
          para: { align: 'left' },
          line: { rounding: 0 },
          effects: { shadow: { type: 'none' } },
        },
      })),
    );
    showTab(store.docPage.backPage);
    store.showToast('The border is on the background page. Double-click its title to edit it.');
  },
});

/** The border on one of the pages behind the current one whose title stands at a place, with that page. */
function titleAt(p: Point): { page: Page; border: Shape } | undefined {
  const { doc } = store;
  const borders = backPages(doc, store.docPage).flatMap(page =>
    sceneryOf(page, 'border').flatMap(border => (takesPart(page, border) ? { page, border } : [])),
  );
  return borders.findLast(({ page, border }) => {
    const { l, t, r, b } = shapeGeometry(doc, border).text;
    return pointInRect({ x: l, y: t, w: r - l, h: b - t }, intoBox(page, border, p));
  });
}

// A title is seen on the pages in front, and written on the one behind.
doubleClicks.push((_event, { sid, handle }, at) => {
  const found = sid || handle ? undefined : titleAt(toPage(at));
  if (!found) return;
  store.setPage(found.page.id);
  showTab(found.page.id);
  store.set('editing', { id: found.border.id, select: 'all' });
  if (store.editing?.id === found.border.id) store.select([found.border.id]);
});

for (const [id, label, step, kind] of [
  ['removeBackground', 'Remove Background', 'Remove Background', 'background'],
  ['removeBorder', 'Remove Borders & Titles', 'Remove Border', 'border'],
] as const) {
  def(id, {
    label,
    icon: 'eraser',
    enabled: () => store.doc.pages.some(page => page.bg && sceneryOf(page, kind).length > 0),
    run: () => {
      const { pages } = store.doc;
      store.execDoc(step, doc => {
        for (const [at, page] of pages.entries()) {
          if (!page.bg) continue;
          const gone = sceneryOf(page, kind).map(shape => shape.id);
          if (gone.length) deleteShapes(doc.pages[at]!, gone, { connectors: false });
        }
        for (const { id: page, name, root, bg } of plain(doc).pages) {
          if (bg && root.length === 0 && MADE_HERE.test(name)) removePage(doc, page);
        }
      });
    },
  });
}
