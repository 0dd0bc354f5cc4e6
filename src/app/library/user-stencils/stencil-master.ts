import { masterFromShape } from '../../core/masters/from-shape.ts';
import { packMaster } from '../../core/masters/pack.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { DataField, Master, Page, Shape } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';

/** Data without the words that somebody wrote for the one shape. What is read and what was given by its master stays. */
function emptied(
  data: readonly DataField[],
  given: readonly DataField[],
  isRead: (key: string) => boolean,
): DataField[] {
  const isPersonal = ({ key, type }: DataField) =>
    (type === 'string' || type === 'date') && !isRead(key) && !given.some(field => field.key === key && field.value);
  return data.map(field => (isPersonal(field) ? { ...field, value: '' } : field));
}

/** Whether formulas and texts of some shapes read a field. */
function readers(shapes: readonly object[]): (key: string) => boolean {
  const all = JSON.stringify(shapes, (name, value) => (name === 'data' ? undefined : value));
  return key => {
    const name = key.replace(/\W/g, '\\$&');
    return new RegExp(`\\bprop\\.${name}(?!\\w)|"arg":"${name}"`, 'i').test(all);
  };
}

/** A master for a stencil that looks like a shape of the current document, and does what that does. */
export function stencilMaster(page: Page, shape: Shape, name?: string): Master {
  const { doc } = store;
  const { data, shapes, ...kept } = masterFromShape(doc, page, shape);
  const isRead = readers([kept, shapes ?? []]);
  const inMaster = (fields: readonly DataField[], from: Pick<Shape, 'master'>) =>
    emptied(fields, masterOf(doc, from as Shape)?.data ?? [], isRead);
  return packMaster(doc, {
    id: newId('um'),
    name: name || shape.name.replace(/\.\d+$/, '') || masterOf(doc, shape)?.name || 'Master',
    ...kept,
    ...(data && { data: inMaster(data, shape) }),
    ...(shapes && { shapes: shapes.map(each => (each.data ? { ...each, data: inMaster(each.data, each) } : each)) }),
  });
}
