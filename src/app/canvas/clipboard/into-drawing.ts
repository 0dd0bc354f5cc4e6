import { isEqual } from '../../core/equal.ts';
import { withoutSheets } from '../../core/masters/pack.ts';
import { firstState, keepMaster, keepNeeds, type Needs } from '../../core/model/keep-master.ts';
import { isOnShownLayer } from '../../core/model/layers.ts';
import { shownPage } from '../../core/model/shown-page.ts';
import { linkedPage } from '../../core/pages/page-list.ts';
import type { Doc, Hyperlink, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { type ClipboardPayload, clipboardDoc, clipboardPage } from './payload.ts';

/** Copied shapes as another drawing gets them: what is on hidden layers stays behind. Gives how many shapes that are, too. */
export function shownOnly(payload: ClipboardPayload): { payload: ClipboardPayload; left: number } {
  const { shapes } = shownPage(clipboardPage(payload));
  const isGone = (id: string | undefined) => id !== undefined && payload.shapes[id] !== undefined && !shapes[id];
  const hidden = Object.values(payload.shapes).filter(({ id }) => isGone(id));
  if (hidden.length === 0) return { payload, left: 0 };
  const isUsed = (key: 'master' | 'dg') => {
    const used = new Set(Object.values(shapes).map(shape => shape[key]));
    return ([id]: [string, unknown]) => used.has(id);
  };
  const pictures = new Set(Object.values(shapes).map(({ image }) => image?.asset));
  const things = hidden.filter(({ kind, parent }) => kind !== 'line' && !isGone(parent));
  return {
    payload: {
      ...payload,
      shapes,
      root: payload.root.filter(id => !isGone(id)),
      chosen: payload.root.slice(0, payload.chosen).filter(id => !isGone(id)).length,
      masters: Object.fromEntries(Object.entries(payload.masters).filter(isUsed('master'))),
      dataGraphics: Object.fromEntries(Object.entries(payload.dataGraphics).filter(isUsed('dg'))),
      assets: Object.fromEntries(Object.entries(payload.assets).filter(([id]) => pictures.has(id))),
    },
    left: things.length || hidden.length,
  };
}

/** The page of copied shapes, with all that they need given to a draft document and named as it is there. */
export function pageFor(doc: Doc, payload: ClipboardPayload): Page {
  const { masters, pictures } = keepCopied(doc, payload);
  const graphics = keepGraphics(doc, payload);
  const page = clipboardPage(payload);
  const { doc: from } = clipboardDoc(payload);
  for (const [id, shape] of Object.entries(page.shapes)) {
    // Another drawing may call something else so.
    const own: Shape = payload.docId === doc.id ? shape : withoutSheets(from, shape);
    if (own.master) own.master = masters.get(own.master) ?? own.master;
    if (own.dg) own.dg = graphics.get(own.dg) ?? own.dg;
    if (own.image) own.image.asset = pictures.get(own.image.asset) ?? own.image.asset;
    page.shapes[id] = own;
  }
  return page;
}

/** Another drawing may have changed a data graphic that both had: then the copied shapes bring theirs. */
function keepGraphics(doc: Doc, { docId, dataGraphics }: ClipboardPayload): ReadonlyMap<string, string> {
  const here = plain(doc.dataGraphics);
  const names = new Map<string, string>();
  for (const [id, graphic] of Object.entries(dataGraphics)) {
    if (Object.hasOwn(here, id) && (docId === doc.id || isEqual(here[id], graphic))) continue;
    const known = Object.values(here).find(other => isEqual({ ...other, id }, graphic));
    const own = known?.id ?? (Object.hasOwn(here, id) ? newId('dg') : id);
    if (!known) doc.dataGraphics[own] = { ...deepCopy(graphic), id: own };
    names.set(id, own);
  }
  return names;
}

/** What copied shapes have no more in another drawing, in words for the user. */
export function lostOutside(doc: Doc, { shapes }: ClipboardPayload): string[] {
  const all = Object.values(shapes);
  const isUnlinked = all.some(({ dlink }) => dlink && !doc.recordsets.some(({ id }) => id === dlink.rs));
  const isLost = ({ address, sub }: Hyperlink) => !address && sub && !linkedPage(doc.pages, sub);
  const link = all.flatMap(({ links = [] }) => links.filter(isLost))[0];
  return [
    ...(isUnlinked ? ['What you pasted is no longer linked to external data.'] : []),
    ...(link ? [`Links to "${link.sub}" lead nowhere here.`] : []),
  ];
}

/**
 * Gives a draft document what copied shapes need; gives the ids that it has there. Another drawing may know a
 * master as it was before somebody changed it, and shapes look as where they were copied.
 */
function keepCopied(doc: Doc, { docId, masters, assets }: ClipboardPayload): Needs {
  const isHere = (id: string) => docId === doc.id && Object.hasOwn(doc.masters, id);
  const brought = Object.entries(masters).filter(([id]) => !isHere(id));
  const { pictures } = keepNeeds(doc, { assets });
  const kept = brought.map(([id, master]) => [id, keepMaster(doc, { ...master, id: firstState(id), assets })] as const);
  return { masters: new Map(kept), pictures };
}

/**
 * Copied shapes stay on their layers: on those that a draft page has, by their ids or names, and the others come along as they
 * were. What was out of sight doesn't come to light on a layer of the same name that shows.
 */
export function keepLayers(page: Page, source: Page): void {
  const here = plain(page.layers);
  const brought = new Set<string>();
  const layerHere = (id: string, isHidden: boolean): string | undefined => {
    const layer = source.layers.find(layer => layer.id === id);
    const same = here.find(other => other.id === id) ?? here.find(({ name }) => name === layer?.name);
    if (same && (same.id === id || !isHidden || !same.visible)) return same.id;
    if (!layer) return undefined;
    brought.add(id);
    return id;
  };
  for (const shape of Object.values(source.shapes)) {
    const isHidden = !isOnShownLayer(source, { layers: shape.layers });
    const kept = [...new Set(shape.layers?.flatMap(id => layerHere(id, isHidden) ?? []))];
    if (kept.length > 0) shape.layers = kept;
    else delete shape.layers;
  }
  for (const layer of source.layers) {
    if (brought.has(layer.id)) page.layers.push({ ...deepCopy(layer), active: false });
  }
}
