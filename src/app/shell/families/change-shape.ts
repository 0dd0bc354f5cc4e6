import { applyChange } from '../../core/cells/cell.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Master, Shape } from '../../core/types/index.ts';
import { masterById } from '../../library/master-by-id.ts';
import { def } from '../../ui/commands.ts';
import { twoD } from '../../ui/selection.ts';

const makesGroup = ({ sub, shapes }: Master) => Boolean(sub) || shapes?.[0]?.kind === 'group';

/** What a shape becomes when it is made from another master: the outline changes, what the user put in stays. */
function remade(shape: Shape, master: Master, oldName: string | undefined): Partial<Shape> {
  const { name, data = [], beh, quick = master.quick } = shape;
  const missing = (master.data ?? []).filter(field => !data.some(({ key }) => key === field.key));
  return {
    master: master.id,
    geom: undefined,
    vgeom: undefined,
    conns: undefined,
    textBlock: undefined,
    adj: master.adj,
    controls: master.controls,
    ...(master.shapes?.[0]?.image && { image: master.shapes[0].image }),
    ...(missing.length > 0 && { data: [...data, ...missing] }),
    ...(master.text && !plainTextOf(shape) && { text: textOf(master.text) }),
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
        const oldName = shape.master && masterById(store.doc, shape.master)?.name;
        applyChange(page.shapes[shape.id]!, remade(shape, master, oldName));
      }
    });
  },
});
