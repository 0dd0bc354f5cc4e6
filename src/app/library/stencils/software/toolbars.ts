/*
 * Creates two wireframe stencils: toolbars with their menus and icon buttons, and mouse pointers.
 * Bars come from the shared control factory, while buttons and most pointers are made by mapping a
 * table of icon names to display names. Labels of these small symbols stand below them, in a box
 * three times as wide.
 */
import { iconGeometry } from '../../../core/catalogue/icon.ts';
import { makeMaster, pathGeom } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { IN_PLACE, wireframeControls } from './wireframe-control.ts';

/**
 * Serves the bars and menus only; the icon buttons repeat the wft prefix themselves.
 */
const bar = wireframeControls('wft', 'wireframe ui mockup toolbar menu');

/** A text below a small icon may be wider. */
export const BELOW: Master['textRect'] = [-1, 1, 2, 2];

/** The names of buttons by those of their icons. */
const BUTTONS = {
  Save: 'Save',
  FolderOpen: 'Open',
  Scissors: 'Cut',
  Copy: 'Copy',
  ClipboardPaste: 'Paste',
  Undo2: 'Undo',
  Redo2: 'Redo',
  Printer: 'Print',
  Bold: 'Bold',
  Italic: 'Italic',
  Underline: 'Underline',
  AlignLeft: 'Align Left',
  AlignCenter: 'Center',
  AlignRight: 'Align Right',
  Search: 'Find',
  ZoomIn: 'Zoom In',
  ZoomOut: 'Zoom Out',
  CircleHelp: 'Help',
  Settings: 'Settings',
};

/**
 * A button's id is its icon's name in lower case, so FolderOpen becomes wft.folderopen and
 * changing a key in BUTTONS changes the id. Buttons appear in the order of that table.
 */
export const toolbars = (): Master[] => [
  bar('titlebar', 'Title Bar', 'titlebar', 6, 0.32, { text: 'Application', char: { color: '#ffffff' } }),
  bar('menubar', 'Menu Bar', 'menubar', 6, 0.28),
  bar('toolbar', 'Toolbar', 'toolbar', 4, 0.36),
  bar('ribbon', 'Ribbon', 'ribbon', 6, 1.05),
  bar('statusbar', 'Status Bar', 'statusbar', 6, 0.25, { char: { size: 7 }, block: IN_PLACE }),
  bar('menu', 'Menu', 'menu', 1.8, 1.4, { kw: 'wireframe drop-down menu items list' }),
  bar('contextMenu', 'Shortcut Menu', 'contextMenu', 1.8, 1.4, {
    kw: 'wireframe context shortcut menu right-click',
  }),
  ...Object.entries(BUTTONS).map(([icon, name]) =>
    makeMaster(`wft.${icon.toLowerCase()}`, name, iconGeometry(icon), 0.3, 0.3, {
      kw: keywords('wireframe toolbar button icon', name),
      style: {
        fill: { type: 'none' },
        line: { color: '#4a4f57', weight: 1 },
        char: { size: 8 },
        block: { vAlign: 'top' },
      },
      textRect: BELOW,
      beh: { keepAspect: true },
    }),
  ),
];

/**
 * Closed arrows get a white body with a thin edge; line icons get no fill and a heavier line to
 * stay visible.
 */
const cursorStyle = (filled: boolean): Style => ({
  fill: filled ? { type: 'solid', color: '#ffffff' } : { type: 'none' },
  line: { color: '#111111', weight: filled ? 0.75 : 1.25 },
  char: { size: 8, color: '@dk1' },
  block: { vAlign: 'top' },
});

/**
 * ZoomIn is a toolbar button as well, but the wfcur prefix keeps the two ids apart.
 */
const CURSORS = {
  Pointer: 'Link Select',
  TextCursor: 'Text Select',
  Hourglass: 'Busy',
  Loader: 'Working',
  Crosshair: 'Precision Select',
  Move: 'Move',
  MoveHorizontal: 'Horizontal Resize',
  MoveVertical: 'Vertical Resize',
  MoveDiagonal: 'Diagonal Resize',
  Ban: 'Unavailable',
  Hand: 'Pan',
  Grab: 'Grab',
  PenLine: 'Pen',
  ZoomIn: 'Zoom',
};

/**
 * Spans exactly 12 by 19, the grid of the plain pointer.
 */
const ARROW = 'M0 0V16L4 12L7 19L9.5 18L6.5 11H12Z';
/**
 * Nearly a full circle of radius 3.5 around 16, 15.5, stopping at 15.99 because an arc back to its
 * own start would vanish. It reaches 19.5 across and 19 down, inside the 20 by 19 grid.
 */
const RING = 'M16 12A3.5 3.5 0 1 1 15.99 12';

export const cursors = (): Master[] => {
  // Only the two arrows drawn from paths pass true for filled.
  const options = (name: string, filled = false) => ({
    kw: keywords('wireframe cursor pointer mouse', name),
    style: cursorStyle(filled),
    beh: { keepAspect: true, noAutoConnect: true },
    textRect: BELOW,
  });
  // The busy pointer's box is wider in step with its grid, 20 units over 0.32 against 12 over 0.2,
  // so its arrow comes out about as large as the plain one.
  return [
    makeMaster('wfcur.arrow', 'Arrow Pointer', pathGeom(12, 19, ARROW), 0.2, 0.32, options('Arrow Pointer', true)),
    makeMaster(
      'wfcur.arrowBusy',
      'Working in Background',
      pathGeom(20, 19, ARROW, RING),
      0.32,
      0.32,
      options('Working in Background', true),
    ),
    ...Object.entries(CURSORS).map(([icon, name]) =>
      makeMaster(`wfcur.${icon.toLowerCase()}`, name, iconGeometry(icon), 0.3, 0.3, options(name)),
    ),
  ];
};
