import { figureGeometry, type IconElement } from '../../core/catalogue/icon.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { store } from '../../core/store/store.ts';
import { textsOf } from '../../lib/untrusted.ts';
import { def } from '../../ui/commands.ts';
import { clearOfOthers, viewCenter } from '../../ui/view-area.ts';
import { iconLabel } from './icon-categories.ts';

/** Every icon of the icon set; read when it is first asked for. */
export const allIcons = () => import('./icon-drawings.ts').then(({ ICONS }) => ICONS);

/** Inches: the side of an icon, and from the middle of one to that of the next. */
const SIDE = 0.75;
const STEP = 1;

/** An undoable step that puts icons in a row in the middle of the view. */
function insertIconShapes(icons: readonly (readonly [name: string, drawing: readonly IconElement[]])[]): void {
  const { x, y } = viewCenter();
  store.exec('Insert Icons', (doc, page) => {
    const added = icons.map(([name, drawing], i) => {
      const id = nextShapeId(doc);
      page.shapes[id] = {
        id,
        kind: 'shape',
        name: iconLabel(name),
        x: x + (i - (icons.length - 1) / 2) * STEP,
        y,
        w: SIDE,
        h: SIDE,
        geom: figureGeometry(drawing),
        style: { fill: { type: 'none' }, line: { color: '@dk1', weight: 1.5 } },
      };
      page.root.push(id);
      return id;
    });
    return clearOfOthers(page, added);
  });
}

def('insertIcons', {
  label: 'Icons',
  icon: 'shapes',
  tip: 'Insert icons from a library of about 2,000.',
  run: async (names?: unknown) => {
    if (names === undefined) return store.openDialog('icons');
    const wanted = textsOf(names);
    if (!wanted.length) return;
    const all = await allIcons();
    const icons = wanted.flatMap(name => {
      const icon = all.find(({ names }) => names.includes(name));
      return icon ? [[name, icon.drawing] as const] : [];
    });
    if (icons.length) insertIconShapes(icons);
  },
});
