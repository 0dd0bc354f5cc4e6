import { lastDblClickAt } from '../../canvas/menus/double-click.ts';
import { keyHooks, typingHooks } from '../../core/registries/canvas.ts';
import { dblClickHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { toPage } from '../../core/view/viewport.ts';
import '../rows-grow.ts';
import './class-dialog.tsx';
import { goOnBehind, goOnFromName, setUmlEdit } from './row-edit.ts';
import './row-editor.tsx';
import { umlRowAt } from './rows.ts';

/** Opens the row below the pointer. A class whose text is protected shows its dialog, which says why it can't be changed. */
dblClickHooks.add(shape => {
  if (!shape.sol?.uml || shape.events?.dblClick?.trim()) return undefined;
  store.select([shape.id]);
  if (shape.prot?.text) {
    store.openDialog('umlClass', { id: shape.id });
    return true;
  }
  const { left, top } = document.querySelector('.canvas')!.getBoundingClientRect();
  const point = toPage({ x: lastDblClickAt.x - left, y: lastDblClickAt.y - top });
  setUmlEdit(umlRowAt(store.docPage, shape, point));
  return true;
}, 'first');

/** The Tab or Enter that ends the typing of a name leads on to the rows. */
keyHooks.push(({ key, shiftKey, target }) => {
  const isTyped = target instanceof Element && target.closest('[contenteditable]') !== null;
  const shape = store.primary;
  if (!isTyped || shiftKey || (key !== 'Tab' && key !== 'Enter') || !shape?.sol?.uml || shape.prot?.text) return false;
  goOnFromName(shape);
  return true;
});

typingHooks.push(goOnBehind);

shapeMenuHooks.add(shape =>
  shape.sol?.uml
    ? [{ label: 'Class Properties...', icon: 'uml', action: () => store.openDialog('umlClass', { id: shape.id }) }]
    : undefined,
);
