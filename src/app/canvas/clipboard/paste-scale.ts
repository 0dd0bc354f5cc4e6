import { scaleRealThings } from '../../core/masters/real-lengths.ts';
import { isKeptBack } from '../../core/model/layers.ts';
import { pageScaleFactor, scalePageLengths } from '../../core/model/page-scale.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { workedOutRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { writtenItems } from '../../core/style/writing.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { numberText } from '../../lib/region.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { runsForDrawing } from '../../ui/commands.ts';
import { ask } from '../../ui/message.ts';
import { type ClipboardPayload, clipboardDoc, clipboardPage } from './payload.ts';

/** Copied shapes as they belong on a page, and what the page takes over from the one that they were on. */
export interface OnScale {
  payload: ClipboardPayload;
  changes?: Partial<Page>;
  /** What the user has to know of it. */
  note?: string;
}

const MEASURES = ['dimUnits', 'dimPrecision', 'areaUnits', 'areaPrecision'] as const;

const nameOf = (page: Pick<Page, 'scale'>): string => `1:${numberText(1 / pageScaleFactor(page), 2)}`;

/** Whether a shape tells lengths or areas, which are others in another scale. */
function tellsLengths(doc: Doc, shape: Shape): boolean {
  if (
    isDimension(shape) ||
    shape.data?.some(field => field.type === 'number' && workedOutRules.some(rule => rule(shape, field)))
  )
    return true;
  const fields = shape.text?.paras.flatMap(({ runs }) => runs.flatMap(({ f }) => f ?? [])) ?? [];
  return (
    fields.some(({ type }) => type === 'area' || type === 'width' || type === 'height') ||
    writtenItems(doc, shape).some(({ length }) => length !== undefined)
  );
}

const measuresOn = (doc: Doc, page: Page): boolean =>
  Object.values(page.shapes).some(shape => !isKeptBack(page, shape) && tellsLengths(doc, shape));

/**
 * Real things have their real size on every plan, and what was copied with them stays with them. A page without a scale gets
 * theirs, or what they say of their size would be false; the user is asked where that would falsify what the page says.
 * Nothing when the user would rather not paste.
 */
export async function onScaleOf(page: Page, payload: ClipboardPayload): Promise<OnScale | undefined> {
  const from = payload.page;
  const by = pageScaleFactor(page) / pageScaleFactor(from);
  const copied = clipboardDoc(payload);
  const isReal = Object.values(payload.masters).some(({ scale }) => scale !== undefined);
  const isTold = measuresOn(copied.doc, copied.page);
  if (Math.abs(by - 1) < 1e-6 || !(isTold || (from.scale && isReal))) return { payload };
  if (from.scale && page.scale) return { payload: scaledBy(payload, by) };
  if (!from.scale) {
    const note = `This page is drawn at ${nameOf(page)}: what you pasted measures more here than where it was.`;
    return { payload, note };
  }
  const changes = {
    scale: from.scale,
    units: from.scale.unit,
    plainUnits: page.units,
    layout: {
      ...page.layout,
      ...Object.fromEntries(MEASURES.flatMap(key => (from.layout[key] ? [[key, from.layout[key]]] : []))),
    },
  };
  if (page.root.every(id => isScenery(page.shapes[id]!))) return { payload, changes };
  if (measuresOn(store.doc, page)) {
    if (runsForDrawing()) return { payload };
    const choices = [`Use ${nameOf(from)}`, 'Keep the Scale', 'Cancel'];
    const why = 'What you paste tells real lengths, and what is on the page those on paper: one of them will be false.';
    const answer = await ask(`What you paste is drawn at ${nameOf(from)}, and this page isn't.`, why, choices);
    if (answer === 2) return undefined;
    return answer === 1 ? { payload } : { payload, changes };
  }
  return { payload, changes, note: `This page is drawn at ${nameOf(from)} now, like what you pasted.` };
}

function scaledBy(payload: ClipboardPayload, by: number): ClipboardPayload {
  const { shapes } = scalePageLengths(clipboardPage(payload), by, true);
  for (const shape of Object.values(shapes)) scaleRealThings(shape, by);
  const { x, y, w, h } = payload.bounds;
  return { ...payload, shapes, bounds: { x: x * by, y: y * by, w: w * by, h: h * by } };
}
