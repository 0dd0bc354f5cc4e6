import { applyChange } from '../../core/cells/cell.ts';
import { descendants } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Layer, Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

interface RemovalOptions {
  /** Removes the shapes that are on removed layers alone. */
  shapes?: boolean;
  /** Removes the layers that nothing is on, too. */
  unused?: boolean;
}

const layersInUse = ({ shapes, guides }: Page): Set<string> =>
  new Set([...Object.values(shapes), ...guides].flatMap(({ layers = [] }) => layers));

/** Gives a draft page these layers; what was on others leaves them. */
export function setLayers(page: Page, layers: readonly Layer[], { shapes, unused }: RemovalOptions = {}): void {
  const now = plain(page);
  const kept = new Set(layers.map(({ id }) => id));
  const removed = new Set(now.layers.map(({ id }) => id).filter(id => !kept.has(id)));
  // First, since a layer that is gone locks nothing any more.
  applyChange(page, { layers });
  if (removed.size > 0) {
    const isRemoved = (id: string) => removed.has(id);
    const all = Object.values(now.shapes);
    const doomed = shapes ? all.filter(shape => shape.layers?.length && shape.layers.every(isRemoved)) : [];
    deleteShapes(
      page,
      doomed.map(({ id }) => id),
      { connectors: false },
    );
    const leave = (record: { layers?: string[] }, old: readonly string[] = []) => {
      if (!old.some(isRemoved)) return;
      const left = old.filter(id => !isRemoved(id));
      applyChange(record, { layers: left.length ? left : undefined });
    };
    const left = plain(page).shapes;
    for (const { id, layers } of all) if (layers && left[id]) leave(page.shapes[id]!, layers);
    for (const [at, { layers }] of now.guides.entries()) if (layers) leave(page.guides[at]!, layers);
  }
  if (!unused) return;
  const used = layersInUse(plain(page));
  applyChange(page, { layers: layers.filter(({ id }) => used.has(id)) });
}

/**
 * Puts shapes of a draft page on layers, or takes them off, as `choices` says by layer id; layers that it doesn't name stay
 * as each shape has them. Members of a selected group are where their group is.
 */
export function assignLayers(page: Page, ids: readonly string[], choices: ReadonlyMap<string, boolean>): void {
  if (choices.size === 0) return;
  const { shapes } = plain(page);
  const added = [...choices].filter(([, on]) => on).map(([id]) => id);
  for (const id of ids) {
    const { layers: old = [] } = shapes[id]!;
    const stays = old.filter(layer => choices.get(layer) !== false);
    const layers = [...stays, ...added.filter(layer => !stays.includes(layer))];
    for (const each of [id, ...descendants(page, id)]) {
      applyChange(page.shapes[each]!, { layers: layers.length ? layers : undefined });
    }
  }
}
