import { applyChange } from '../../core/cells/cell.ts';
import { isEqual } from '../../core/equal.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Master, Shape } from '../../core/types/index.ts';
import { masterById } from '../../library/master-by-id.ts';
import { def } from '../../ui/commands.ts';
import { twoD } from '../../ui/selection.ts';

const makesGroup = ({ sub, shapes }: Master) => Boolean(sub) || shapes?.[0]?.kind === 'group';

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A value of the new master, in which what the user changed since the old one stays. */
function takenOver(own: unknown, old: unknown, next: unknown): unknown {
  if (isEqual(own, old)) return next;
  if (!isRecord(own) || !isRecord(next)) return own ?? next;
  const before = isRecord(old) ? old : {};
  const keys = new Set([...Object.keys(own), ...Object.keys(next)]);
  const taken = [...keys].map(key => [key, takenOver(own[key], before[key], next[key])] as const);
  return Object.fromEntries(taken.filter(([, value]) => value !== undefined));
}

/** What a shape becomes when it is made from another master: it is what that is, and what the user put in stays. */
function remade(shape: Shape, master: Master, old: Master | undefined): Partial<Shape> {
  const { name, beh, quick = master.quick } = shape;
  const fieldOf = (from: Master | undefined, key: string) => from?.data?.find(field => field.key === key);
  const data = (shape.data ?? []).map(field => {
    const [was, is] = [fieldOf(old, field.key), fieldOf(master, field.key)];
    return was && is && field.value === was.value && field.value !== is.value ? { ...field, value: is.value } : field;
  });
  const missing = (master.data ?? []).filter(field => !data.some(({ key }) => key === field.key));
  const text = plainTextOf(shape);
  const oldName = old?.name;
  return {
    master: master.id,
    geom: undefined,
    vgeom: undefined,
    conns: undefined,
    textBlock: undefined,
    adj: master.adj,
    controls: master.controls,
    ...(master.shapes?.[0]?.image && { image: master.shapes[0].image }),
    ...((missing.length > 0 || data.some((field, i) => field !== shape.data![i])) && { data: [...data, ...missing] }),
    ...((shape.sol || master.sol) && { sol: takenOver(shape.sol, old?.sol, master.sol) as Shape['sol'] }),
    ...(master.text && (!text || text === old?.text) && { text: textOf(master.text) }),
    ...(quick && { quick }),
    ...(master.beh && { beh: { ...beh, ...master.beh } }),
    ...(oldName && name.startsWith(oldName) && { name: master.name + name.slice(oldName.length) }),
  };
}

def('changeShape', {
  label: 'Change Shape',
  icon: 'changeShape',
  needs: 'choice',
  enabled: () => store.selShapes.some(twoD),
  run: (id?: string) => {
    const master = masterById(store.doc, id ?? '');
    if (!master || master.kind === 'line' || makesGroup(master)) return;
    const shapes = store.selShapes.filter(shape => twoD(shape) && shape.kind !== 'group' && !shape.cont);
    if (!shapes.length) return;
    store.exec('Change Shape', (doc, page) => {
      keepMaster(doc, master);
      for (const shape of shapes) {
        const old = shape.master ? masterById(store.doc, shape.master) : undefined;
        applyChange(page.shapes[shape.id]!, remade(shape, master, old));
      }
    });
  },
});
