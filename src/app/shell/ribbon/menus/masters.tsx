import { stencilById } from '../../../core/catalogue/catalogue.ts';
import { descendants } from '../../../core/model/tree.ts';
import { isSelectable } from '../../../core/pages/touch.ts';
import { store } from '../../../core/store/store.ts';
import type { Master, MenuItem, Shape } from '../../../core/types/index.ts';
import { masterById } from '../../../library/master-by-id.ts';
import { shownMaster, stencilMasters } from '../../../library/open-stencils.ts';
import { masterPreview } from '../../../render/master-preview.tsx';
import { enabled, run } from '../../../ui/commands.ts';
import { isChoice } from '../../families/change-shape.ts';
import { mostLike } from './most-like.ts';
import { PictureGrid } from './picture-grid.tsx';

const PADDING = 4;

/** A menu of the pictures of masters; the current one is marked. */
const masterGalleryMenu = (
  label: string,
  ids: readonly string[],
  pick: (master: Master) => void,
  { columns = 4, size = 56, current }: { columns?: number; size?: number; current?: string | undefined } = {},
): MenuItem[] => [
  {
    render: () => (
      <PictureGrid
        label={label}
        current={current}
        columns={columns}
        width={size + 8}
        height={size + 8}
        choices={ids
          .flatMap(id => shownMaster(id) ?? [])
          .map(master => ({
            id: master.id,
            label: master.name,
            picture: masterPreview(store.doc, store.theme, master, size, PADDING),
            pick: () => pick(master),
          }))}
      />
    ),
  },
];

const mastersOf = (stencil: string): readonly Master[] => stencilById(stencil)?.masters ?? [];
const idsOf = (masters: readonly Master[]) => masters.map(({ id }) => id);

export const containersMenu = (): MenuItem[] =>
  masterGalleryMenu('Containers', idsOf(mastersOf('containers')), ({ id }) => run('insertContainer', id));

/** The looks that a container can have. */
export const containerStylesMenu = (): MenuItem[] =>
  masterGalleryMenu(
    'Container Styles',
    idsOf(mastersOf('containers').filter(({ cont }) => cont?.kind === 'container')),
    ({ id }) => run('containerStyle', id),
    { current: store.selShapes.find(({ cont }) => cont)?.master },
  );

export const calloutsMenu = (): MenuItem[] =>
  masterGalleryMenu('Callouts', idsOf(mastersOf('callouts')), ({ id }) => run('insertCallout', id));

export const connectorMastersMenu = (): MenuItem[] =>
  masterGalleryMenu('Connectors', idsOf(mastersOf('connectors')), ({ id }) => run('setConnectorMaster', id), {
    size: 40,
    current: store.connectorMaster ?? undefined,
  });

/** So many masters are offered of the stencil that a shape comes from, and of every other one. */
const OF_OWN = 24;
const PER_STENCIL = 12;
const AT_MOST = 48;

/** The largest shape in a selected group, which has no outline of its own that could be another one. */
function shapeInGroup(): Shape | undefined {
  const { selShapes, docPage } = store;
  const members = selShapes.flatMap(({ id }) => descendants(docPage, id)).map(id => docPage.shapes[id]!);
  return members
    .filter(shape => shape.kind === 'shape' && isSelectable(docPage, shape))
    .sort((a, b) => b.w * b.h - a.w * a.h)[0];
}

/** Whether the menu of "Change Shape" has something to offer. */
export const offersShapes = (): boolean => enabled('changeShape') || shapeInGroup() !== undefined;

/**
 * What the selected shapes can be changed into: first what is most like them in their own stencil, then the first masters of
 * the other open ones.
 */
export function quickShapesMenu(): MenuItem[] {
  const member = enabled('changeShape') ? undefined : shapeInGroup();
  if (member) {
    const select = { label: 'Select the Shape in the Group', action: () => store.select([member.id]) };
    return [{ header: 'A group itself has no shape' }, select];
  }
  const shapes = store.selShapes;
  const made = shapes.flatMap(({ master = '' }) => masterById(store.doc, master) ?? []);
  const [first] = made;
  const own = new Set(made.flatMap(({ stencil }) => stencil || []));
  const open = [...(shapes.some(({ cont }) => cont) ? ['containers'] : []), ...store.stencils];
  const choices = (stencil: string) => stencilMasters(stencil).filter(isChoice);
  const masters = [
    ...[...own].flatMap(id => (first ? mostLike(first, choices(id)) : choices(id)).slice(0, OF_OWN)),
    ...open.filter(id => !own.has(id)).flatMap(id => choices(id).slice(0, PER_STENCIL)),
  ];
  const ids = [...new Set(idsOf(masters))].slice(0, AT_MOST);
  return [
    { header: 'Quick Shapes' },
    ...masterGalleryMenu('Quick Shapes', ids, ({ id }) => run('changeShape', id), { columns: 6, size: 36 }),
  ];
}
