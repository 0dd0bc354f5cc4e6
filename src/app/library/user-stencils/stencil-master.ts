import { masterFromShape } from '../../core/masters/from-shape.ts';
import { packMaster } from '../../core/masters/pack.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { DataField, Master, Page, Shape } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';

const emptied = (data: readonly DataField[]) => data.map(field => ({ ...field, value: '' }));

/** A master for a stencil that looks like a shape of the current document; data fields are kept without their values. */
export function stencilMaster(page: Page, shape: Shape, name?: string): Master {
  const { doc } = store;
  const { data, shapes, ...kept } = masterFromShape(doc, page, shape);
  return packMaster(doc, {
    id: newId('um'),
    name: name || shape.name.replace(/\.\d+$/, '') || masterOf(doc, shape)?.name || 'Master',
    ...kept,
    ...(data && { data: emptied(data) }),
    ...(shapes && { shapes: shapes.map(each => (each.data ? { ...each, data: emptied(each.data) } : each)) }),
  });
}
