import { applyChange } from '../../core/cells/cell.ts';
import { isEqual } from '../../core/equal.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { connectorsOf } from '../../core/routing/glued-lines.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Doc, Master, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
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

/** Connectors that were held at a connection point go on where the new shape has one nearest to it. */
function keepEnds(doc: Doc, page: Page, ids: ReadonlySet<string>): void {
  const [now, before] = [plain(page), store.docPage];
  const newDoc = plain(doc);
  for (const id of connectorsOf(before, ids)) {
    for (const end of ['begin', 'end'] as const) {
      const { shape = '', point } = before.shapes[id]!.conn![end] ?? {};
      const was = ids.has(shape) && connPoints(store.doc, before, before.shapes[shape]!)[point ?? -1];
      if (!was) continue;
      const points = connPoints(newDoc, now, now.shapes[shape]!);
      const [nearest] = points.sort((a, b) => pointDistance(a.p, was.p) - pointDistance(b.p, was.p));
      if (nearest && nearest.idx !== point) page.shapes[id]!.conn![end]!.point = nearest.idx;
    }
  }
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
      keepEnds(doc, page, new Set(shapes.map(({ id }) => id)));
    });
  },
});
