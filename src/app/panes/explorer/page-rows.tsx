/*
 * Draws the rows of a page: its shapes, nested as deep as groups go, and its layers. A click goes
 * to the page, the shape or the shapes of the layer, while the menus mix actions that carry an id
 * with commands that carry none. For the latter the row first sets the current page or the
 * selection and then opens the menu. Rows of shapes are remembered from one drawing to the next,
 * which relies on a changed shape being a new object.
 */
import type { VNode } from 'preact';
import { useRef } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Layer, MenuItem, Page, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { goToShape, selectLayer, selectShape, shapeLabel } from '../../ui/go-to.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { TreeNode } from './tree-node.tsx';

const SEPARATOR: MenuItem = { sep: true };

const pageMenu = ({ id }: Page): MenuItem[] => [
  { label: 'Go to Page', action: () => store.setPage(id) },
  { label: 'Rename...', action: () => store.openDialog('renamePage', { id }) },
  {
    label: 'Page Setup...',
    // The page must be made current first, because the command is given no id. Delete below passes
    // the id and needs no such step.
    action: () => {
      store.setPage(id);
      run('pageSetup');
    },
  },
  { label: 'Insert Page', cmd: 'newPage' },
  { label: 'Reorder Pages...', cmd: 'reorderPages' },
  SEPARATOR,
  { label: 'Delete', cmd: 'deletePage', arg: id },
];

const LAYER_PROPERTIES: MenuItem = { label: 'Layer Properties...', cmd: 'layerProperties' };

export function PageRow({ page }: { page: Page }) {
  const isCurrent = useStoreValue(store => store.pageId === page.id);
  const { id, root, layers, shapes } = page;
  return (
    <TreeNode
      label={page.name}
      icon={page.bg ? 'pageBg' : 'page'}
      on={isCurrent}
      onClick={() => store.setPage(id)}
      onMenu={at => openMenu(pageMenu(page), at)}
    >
      {() => (
        <>
          <TreeNode key="shapes" label={`Shapes (${root.length})`} icon="shapes">
            {root.length > 0 && (() => <ShapeRows page={page} shapes={root.flatMap(id => shapes[id] ?? [])} />)}
          </TreeNode>
          <TreeNode
            key="layers"
            label={`Layers (${layers.length})`}
            icon="layers"
            onMenu={at => {
              // Layer Properties is run without a page, so the page of this row has to be the
              // current one before the menu opens.
              store.setPage(id);
              openMenu([LAYER_PROPERTIES], at);
            }}
          >
            {layers.length > 0 && (() => layers.map(layer => <LayerRow key={layer.id} page={page} layer={layer} />))}
          </TreeNode>
        </>
      )}
    </TreeNode>
  );
}

const shapeMenu = (page: Page, { id }: Shape): MenuItem[] => [
  { label: 'Select', action: () => selectShape(page.id, id) },
  { label: 'Shape Data...', action: () => store.openDialog('shapeData', { id }) },
  { label: 'Show ShapeSheet', cmd: 'showShapeSheet' },
  { label: 'Size & Position', action: () => store.setPane('sizePos', true) },
  SEPARATOR,
  { label: 'Delete', cmd: 'delete' },
];

/**
 * The kind decides before the image does: a group that also has an image gets the group icon.
 */
function iconOf({ kind, image }: Shape): string {
  if (kind === 'line') return 'connector';
  if (kind === 'group') return 'group';
  return image ? 'image' : 'rect';
}

/** The row of a shape that is as before is not looked at again: a page may have thousands. */
function ShapeRows({ page, shapes }: { page: Page; shapes: readonly Shape[] }) {
  const selected = new Set(useStoreValue(store => store.sel));
  // Rows by shape object, held weakly so that shapes dropped from the document do not pile up
  // here.
  const kept = useRef(new WeakMap<Shape, { on: boolean; row: VNode }>());
  return (
    <>
      {shapes.map(shape => {
        const on = selected.has(shape.id);
        const known = kept.current.get(shape);
        // Handing back the same VNode lets Preact skip the whole row. When the selection goes from
        // one shape to another among 1000 that have no members, two rows are made anew and 998 are
        // reused.
        if (known?.on === on) return known.row;
        const row = <ShapeRow key={shape.id} page={page} shape={shape} on={on} />;
        // Shapes with members are left out: a member can change while the object of its group
        // stays the same, and a kept row would go on showing the members of the old page.
        if (!shape.children) kept.current.set(shape, { on, row });
        return row;
      })}
    </>
  );
}

function ShapeRow({ page, shape, on }: { page: Page; shape: Shape; on: boolean }) {
  // Ids without a shape on the page are dropped. If none is left, the row has no branch, as for a
  // shape without members.
  const members = shape.children?.flatMap(id => page.shapes[id] ?? []) ?? [];
  return (
    <TreeNode
      label={shapeLabel(shape) || shape.id}
      icon={iconOf(shape)}
      on={on}
      onClick={() => goToShape(page.id, shape.id)}
      onMenu={at => {
        // Several entries of the menu, Delete among them, name no shape and so depend on the
        // selection; it must be this shape before the menu opens.
        selectShape(page.id, shape.id);
        openMenu(shapeMenu(page, shape), at);
      }}
    >
      {members.length > 0 && (() => <ShapeRows page={page} shapes={members} />)}
    </TreeNode>
  );
}

function LayerRow({ page, layer: { id, name, visible, lock } }: { page: Page; layer: Layer }) {
  const select = () => selectLayer(page, id);
  return (
    <TreeNode
      label={`${name}${visible ? '' : ' (hidden)'}${lock ? ' (locked)' : ''}`}
      onClick={select}
      onMenu={at => {
        store.setPage(page.id);
        openMenu([{ label: 'Select Shapes on Layer', action: select }, LAYER_PROPERTIES], at);
      }}
    />
  );
}
