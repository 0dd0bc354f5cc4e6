/*
 * Puts together the context menu of a shape from small builders that each return a list of
 * entries, empty where they don't apply, so that the lists can be spread in their order. The
 * toolbar comes first if the settings allow it. A selected connection point then cuts the menu
 * short, with entries for that point only. Otherwise the kind of the shape, its picture,
 * container, link and selected vertex decide what is added to the common entries, and registered
 * hooks add theirs after the stacking order.
 */
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem, RouteStyle, Shape } from '../../core/types/index.ts';
import { guarded } from '../../lib/guarded.ts';
import { defaultLink } from '../../render/shape-link.ts';
import { enabled } from '../../ui/commands.ts';
import { actionItems } from './action-items.ts';
import { menuParts } from './menu-parts.ts';
import { miniToolbar } from './mini-toolbar.tsx';
import { SEP } from './separator.ts';

/** Entries that stand where they apply. */
const when = (applies: unknown, ...items: MenuItem[]): MenuItem[] => (applies ? items : []);

/**
 * Entries with nothing but a command id; label and icon are left to whatever shows the menu.
 */
const commands = (...ids: string[]): MenuItem[] => ids.map(cmd => ({ cmd }));

/**
 * Each row holds the value passed to routeStyle, the label and the icon; the order here is that of
 * the menu.
 */
const ROUTES: readonly [RouteStyle, string, string][] = [
  ['rightAngle', 'Right-Angle Connector', 'connector'],
  ['straight', 'Straight Connector', 'connectorStraight'],
  ['curved', 'Curved Connector', 'connectorCurve'],
];

/**
 * At most one route is checked: 'curved' marks the third entry alone, and a shape without a route
 * marks none. The list brings its own closing separator.
 */
const routeItems = ({ conn }: Shape): MenuItem[] => [
  ...ROUTES.map(([route, label, icon]) => ({
    label,
    icon,
    cmd: 'routeStyle',
    arg: route,
    checked: conn?.route === route,
  })),
  { cmd: 'rerouteAll' },
  SEP,
];

function pictureItems({ image }: Shape): MenuItem[] {
  // Worked out before it is known that the shape has a picture, so a missing image or asset must
  // count as no SVG and not throw.
  const isSvg = /^data:image\/svg\+xml/i.test(store.doc.assets[image?.asset ?? '']?.data ?? '');
  return when(
    image,
    { label: 'Change Picture...', icon: 'image', cmd: 'changePicture' },
    ...when(isSvg, { label: 'Convert to Shapes', icon: 'shapes', cmd: 'convertToShapes' }),
  );
}

/**
 * Removal stays in the menu but is disabled for a shape in no container, while the last three
 * commands appear for containers only.
 */
const containerItems = ({ cont, memberOf }: Shape): MenuItem[] => [
  { label: 'Add to New Container', cmd: 'insertContainer', arg: 'cont.style2' },
  { label: 'Remove from Container', cmd: 'removeFromContainer', disabled: !memberOf },
  ...when(cont, ...commands('selectContents', 'disbandContainer', 'lockContainer')),
];

/**
 * Built once and shared by every shape menu, so it must not be changed in place.
 */
const dataItems: MenuItem[] = [
  { label: 'Define Shape Data...', cmd: 'defineShapeData' },
  { label: 'Shape Data Sets...', cmd: 'shapeDataSets' },
  { label: 'Edit Data Graphic...', cmd: 'configureDataGraphic' },
  { label: 'Shape Data Window', cmd: 'pane.shapeData' },
];

/** What diagram types add for their own shapes. */
function hookItems(shape: Shape): MenuItem[] {
  // The hooks are spread into an array for flatMap, and one that yields nothing adds no entries.
  // The separator comes only with at least one entry.
  const items = [...shapeMenuHooks].flatMap(hook => guarded('a part of the shape menu', () => hook(shape)) ?? []);
  return when(items.length, SEP, ...items);
}

function linkItems(shape: Shape): MenuItem[] {
  const link = defaultLink(shape);
  // The first of description, address and sub-address that isn't empty names the target. The label
  // is built even without a link, as arguments are evaluated before when drops them.
  const where = link && (link.desc || link.address || link.sub || '');
  return [
    { label: 'Hyperlink...', icon: 'link', keys: 'Ctrl+K', cmd: 'hyperlink' },
    ...when(link, { label: `Open Hyperlink: ${where}`, icon: 'link', cmd: 'followHyperlink' }),
  ];
}

/** The menu on a shape, the first of those selected. */
export function shapeMenu(shape: Shape): MenuItem[] {
  // Only an explicit false hides the toolbar; a setting that was never made shows it.
  const toolbar = when(store.settings.miniToolbar !== false, miniToolbar, SEP);
  if (store.tool === 'connPoint' && store.cpSel) {
    return [...toolbar, ...commands('cpInward', 'cpOutward', 'cpInOut'), SEP, { cmd: 'cpDelete' }];
  }
  const actions = actionItems(shape);
  // A line whose conn isn't dynamic gets no route entries, yet it keeps Change Shape and Edit
  // Points.
  const isConnector = shape.kind === 'line' && shape.conn?.dynamic;
  const hasOutline = shape.kind !== 'group' && shape.kind !== 'image' && !shape.image && !isConnector;
  const isPointSelected = store.vertexSel && (store.editPoints || store.tool === 'pencil');
  return [
    ...toolbar,
    ...when(actions.length, ...actions, SEP),
    ...commands('cut', 'copy', 'paste', 'exportSelection'),
    SEP,
    ...(isConnector ? routeItems(shape) : []),
    ...when(shape.kind !== 'line' || shape.conn, {
      label: 'Change Shape',
      icon: 'changeShape',
      // The menu says why a group can't.
      disabled: () => !enabled('changeShape') && shape.kind !== 'group',
      // Looked up when the submenu is asked for, so the part may be registered after this menu was
      // built.
      sub: () => menuParts.changeShape?.() ?? [],
    }),
    ...when(hasOutline, { cmd: 'editPoints' }),
    ...pictureItems(shape),
    ...when(isPointSelected, ...commands('vertexDelete', 'segmentToLine', 'segmentToCurve')),
    {
      label: 'Group',
      icon: 'group',
      sub: [...commands('group', 'ungroup'), SEP, ...commands('addToGroup', 'removeFromGroup')],
    },
    { label: 'Container', icon: 'container', sub: containerItems(shape) },
    { label: 'Bring to Front', icon: 'bringFront', sub: commands('bringFront', 'bringForward') },
    { label: 'Send to Back', icon: 'sendBack', sub: commands('sendBack', 'sendBackward') },
    ...hookItems(shape),
    SEP,
    { label: 'Data', icon: 'shapeData', sub: dataItems },
    { label: 'Add Comment', icon: 'newComment', cmd: 'newComment' },
    ...linkItems(shape),
    { label: 'Edit Alt Text...', icon: 'image', cmd: 'altText' },
    SEP,
    { label: 'Format Shape', icon: 'settings', cmd: 'formatShape' },
  ];
}
