import type { Asset, Doc, Master } from '../types/index.ts';
import { deepCopy } from '../update.ts';

const isPicture = ({ data }: Asset) => typeof data === 'string' && (!data || /^data:/i.test(data));

/** Gives a draft document its own copy of a master, when it has none yet, and what the shapes of that one need. */
export function keepMaster(doc: Doc, master: Master): void {
  if (Object.hasOwn(doc.masters, master.id)) return;
  const { masters = {}, assets = {}, ...own } = master;
  doc.masters[master.id] = deepCopy(own);
  keepNeeds(doc, { masters, assets });
}

/** Gives a draft document the masters and pictures that it lacks. */
export function keepNeeds(doc: Doc, { masters = {}, assets = {} }: Pick<Master, 'masters' | 'assets'>): void {
  for (const [id, needed] of Object.entries(masters)) keepMaster(doc, { ...needed, id });
  for (const [id, asset] of Object.entries(assets)) {
    if (!Object.hasOwn(doc.assets, id) && isPicture(asset)) doc.assets[id] = deepCopy(asset);
  }
}
