/*
 * Registers the commands that change what is seen and not what is drawn: zoom, view switches,
 * panes, a dialog and the presentation. Tables supply the switches and panes, and each entry
 * becomes a command that flips its value in the store and reads its checked state from there. Most
 * go through defView, so they can be used in the middle of typing.
 */
import type { Panes } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import type { ViewSwitches } from '../../core/store/view-switches.ts';
import { fitPage, fitWidth, zoomTo, zoomToRect } from '../../core/view/viewport.ts';
import { bridge } from '../../lib/bridge.ts';
import { type Command, def, util } from '../../ui/commands.ts';
import { hasPane } from '../../ui/pane-registry.ts';

/** What only shows something else leaves the text alone that is being edited. */
const defView = (id: string, command: Command) => def(id, { ...command, keepsTyping: true });

/**
 * A factor, not an amount, so zooming in and out cancel each other: 1 becomes 1.25 and then 1
 * again.
 */
const STEP = 1.25;

defView('zoomIn', { label: 'Zoom In', icon: 'zoomIn', keys: 'Alt+F6', run: () => zoomTo(store.zoom * STEP) });
defView('zoomOut', { label: 'Zoom Out', icon: 'zoomOut', keys: 'Alt+Shift+F6', run: () => zoomTo(store.zoom / STEP) });
defView('fitWindow', { label: 'Fit to Window', icon: 'fitWindow', keys: 'Ctrl+Shift+W', run: () => fitPage() });
defView('pageWidth', { label: 'Page Width', icon: 'pageWidth', run: () => fitWidth() });
defView('zoom100', { label: '100%', icon: 'search', run: () => zoomTo(1) });
defView('zoomSelection', {
  label: 'Zoom to Selection',
  icon: 'scan',
  enabled: util.hasSel,
  run: () => {
    // Bounds can be missing even with a selection; the view then stays as it is.
    const bounds = store.selectionBounds();
    if (bounds) zoomToRect(bounds);
  },
});
defView('zoomDialog', { label: 'Zoom', icon: 'zoomIn', run: () => store.openDialog('zoom') });

/**
 * Keeps the keys of ViewSwitches whose type is boolean. Others map to never and drop out of the
 * union, so the table below can't name a setting that has no on and off.
 */
type Switch = { [K in keyof ViewSwitches]: ViewSwitches[K] extends boolean ? K : never }[keyof ViewSwitches];

const SWITCHES: readonly [Switch, label: string, icon: string][] = [
  ['rulers', 'Ruler', 'ruler'],
  ['grid', 'Grid', 'grid'],
  ['guides', 'Guides', 'guides'],
  ['pageBreaks', 'Page Breaks', 'pageBreaks'],
  ['dynamicGrid', 'Dynamic Grid', 'dynamicGrid'],
  ['autoConnect', 'AutoConnect', 'autoConnect'],
  ['connPoints', 'Connection Points', 'connPoint'],
];

// The prefix keeps these ids apart from other commands: 'grid' becomes 'view.grid'.
for (const [name, label, icon] of SWITCHES) {
  defView(`view.${name}`, {
    label,
    icon,
    checked: () => store.view[name],
    run: () => store.setView(name, !store.view[name]),
  });
}

const PANES: readonly [keyof Panes, label: string, icon: string, tip?: string][] = [
  ['shapes', 'Shapes', 'stencil'],
  ['shapeData', 'Shape Data', 'shapeData'],
  ['sizePos', 'Size & Position', 'sizePos'],
  ['panZoom', 'Pan & Zoom', 'panZoom'],
  ['explorer', 'Drawing Explorer', 'drawingExplorer'],
  ['comments', 'Comments Pane', 'message'],
  ['externalData', 'External Data Window', 'database'],
  ['issues', 'Issues Window', 'listChecks'],
  ['layers', 'Layers', 'layers'],
  ['shapeSheet', 'Show ShapeSheet', 'sheet'],
  ['dgFields', 'Data Graphic Fields', 'dataGraphics'],
  ['outline', 'Outline Window', 'listChecks'],
  ['snippets', 'Slide Snippets', 'snippet', 'Mark areas of your pages as slides and export them to PowerPoint.'],
  ['navigation', 'Diagram Navigation', 'route', 'See and change the order screen readers and the Tab key follow.'],
];

for (const [name, label, icon, tip] of PANES) {
  defView(`pane.${name}`, {
    label,
    icon,
    tip,
    // The ribbon calls some of them so.
    search: 'window pane',
    // Asked each time and not once at registration, so a pane that is registered later becomes
    // available.
    enabled: () => hasPane(name),
    // The value in the store needn't be a boolean, since a pane can be opened at a section by its
    // name; any truthy value counts as open.
    checked: () => Boolean(store.panes[name]),
    run: () => store.setPane(name, !store.panes[name]),
  });
}

def('snapGlue', { label: 'Snap & Glue', icon: 'magnet', keys: 'Alt+F9', run: () => store.openDialog('snapGlue') });

def('presentation', {
  label: 'Presentation Mode',
  icon: 'presentation',
  search: 'full screen slide show',
  keys: 'F5',
  run: () => {
    // Clears the selection first, so the presentation starts with nothing selected.
    store.select([]);
    store.set('presentation', true);
    // Without a bridge the presentation still starts, just without the call for full screen.
    return bridge?.fullScreen(true);
  },
});
