/*
 * Describes the Home tab, built from seven groups that are each a constant of their own and joined
 * at the end. Menus are functions that give fresh lists when called, so those that depend on the
 * drawing can follow it. Where an entry or button gives only a command id, label and icon are left
 * to the command; a label is written out where the ribbon wants other words or the command takes
 * an argument. The lists of drawing tools and alignments are exported so that they can be used
 * outside the ribbon.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { SelectionFont, SelectionFontSize } from '../boxes/font-boxes.tsx';
import {
  commands,
  custom,
  iconButton,
  largeButton,
  menuButton,
  SEP,
  smallButton,
  splitButton,
  stackColumn,
  stackRow,
} from '../controls.ts';
import { QuickStylesGallery } from '../galleries/quick-styles.tsx';
import { effectsMenu } from '../menus/effects.ts';
import { fillMenu, lineMenu } from '../menus/fill-and-line.ts';
import { layersMenu } from '../menus/layers.ts';
import { offersShapes, quickShapesMenu } from '../menus/masters.tsx';
import { bulletsMenu, fontColorMenu, pagesMenu, textCaseMenu } from '../menus/text.ts';
import type { RibbonGroup, RibbonTab } from '../ribbon-tab.ts';

/**
 * pasteSpecial stands here three times: once without an argument, and twice with the format
 * already chosen, 'picture' or 'text'.
 */
const pasteMenu = (): MenuItem[] => [
  { cmd: 'paste' },
  { cmd: 'pasteSpecial' },
  { label: 'Paste as Picture', cmd: 'pasteSpecial', arg: 'picture' },
  { label: 'Paste as Text', cmd: 'pasteSpecial', arg: 'text' },
];

/**
 * The format painter has a second argument for a double click: 'sticky' keeps it on, as its tip
 * tells the user. The tip and dblArg have to change together.
 */
const clipboard: RibbonGroup = {
  id: 'clipboard',
  label: 'Clipboard',
  items: [
    splitButton('paste', 'V', pasteMenu, { size: 'large' }),
    stackColumn(
      smallButton('cut', 'X'),
      splitButton('copy', 'C', () => commands('copy', 'copyEmf')),
      smallButton('formatPainter', 'FP', {
        dblArg: 'sticky',
        tip:
          'Format Painter: click it, then click a shape (or select text) to give it this format. ' +
          'Double-click to keep it on; Esc turns it off.',
      }),
    ),
  ],
};

/**
 * Two rows stacked in one column: the font boxes with the size buttons above, the character
 * formats below. The main half of the fontColor button runs with '#ff0000', so a plain click gives
 * red, and its menu offers the other colours. Each box names the command it gives choices for,
 * since a component does not show it.
 */
const font: RibbonGroup = {
  id: 'font',
  label: 'Font',
  launcher: 'textDialog',
  launcherTip: 'Text (F11)',
  items: [
    stackColumn(
      stackRow(
        custom(() => <SelectionFont />, 'FF', ['fontName']),
        custom(() => <SelectionFontSize />, 'FS', ['fontSize']),
        iconButton('growFont', 'FG'),
        iconButton('shrinkFont', 'FK'),
      ),
      stackRow(
        iconButton('bold', '1'),
        iconButton('italic', '2'),
        iconButton('underline', '3'),
        iconButton('strike', '4'),
        menuButton('Change Case', 'textCase', textCaseMenu, { size: 'icon', kt: '7' }),
        splitButton('fontColor', 'FC', fontColorMenu, { size: 'icon', arg: '#ff0000' }),
        iconButton('clearFormatting', 'E'),
      ),
    ),
  ],
};

/**
 * The upper row holds vertical alignment and indents, the lower one horizontal alignment, bullets
 * and direction. All key tips start with A except U for bullets, which keeps them apart from those
 * of the other groups: the tips must differ across the whole tab, not just within a group.
 */
const paragraph: RibbonGroup = {
  id: 'paragraph',
  label: 'Paragraph',
  launcher: 'paragraphDialog',
  items: [
    stackColumn(
      stackRow(
        iconButton('alignTop', 'AT'),
        iconButton('alignMiddle', 'AM'),
        iconButton('alignBottom', 'AB'),
        iconButton('indentLess', 'AO'),
        iconButton('indentMore', 'AI'),
      ),
      stackRow(
        iconButton('alignLeft', 'AL'),
        iconButton('alignCenter', 'AC'),
        iconButton('alignRight', 'AR'),
        iconButton('justify', 'AJ'),
        splitButton('bullets', 'U', bulletsMenu, { size: 'icon' }),
        iconButton('textDirection', 'AD'),
        iconButton('rotateText', 'AE'),
      ),
    ),
  ],
};

/** The tools that draw shapes. */
export const drawingTools = (): MenuItem[] =>
  commands('tool.rect', 'tool.ellipse', 'tool.line', 'tool.freeform', 'tool.arc', 'tool.pencil');

/**
 * The main half of the split button draws rectangles, and its menu lists that tool again as the
 * first of the drawing tools.
 */
const tools: RibbonGroup = {
  id: 'tools',
  label: 'Tools',
  items: [
    largeButton('pointer', 'P'),
    largeButton('tool.connector', 'CN'),
    largeButton('tool.text', 'TX'),
    stackColumn(
      splitButton('tool.rect', 'R', drawingTools),
      smallButton('tool.connPoint', 'CP', { label: 'Connection Point' }),
      smallButton('tool.textBlock', 'TB', { label: 'Text Block' }),
    ),
  ],
};

const styles: RibbonGroup = {
  id: 'styles',
  label: 'Shape Styles',
  launcher: 'formatShape',
  launcherTip: 'Format Shape (F3)',
  items: [
    custom(() => <QuickStylesGallery />, 'QS', ['quickStyle']),
    stackColumn(
      splitButton('fillColor', 'I', fillMenu, { label: 'Fill', icon: 'fill', arg: '@accent1', offers: ['fill'] }),
      splitButton('lineColor', 'N', lineMenu, { label: 'Line', icon: 'penLine', arg: '@dk1' }),
      menuButton('Effects', 'effects', effectsMenu, { kt: 'FE' }),
    ),
  ],
};

/** Lines the selected shapes up with each other. */
export const alignMenu = (): MenuItem[] => [
  ...commands('align.left', 'align.center', 'align.right'),
  SEP,
  ...commands('align.top', 'align.middle', 'align.bottom'),
];

/**
 * Positive angles turn the diagram to the left, so right is -90 and left is 90. For flipDiagram,
 * true means horizontally and false vertically. A submenu may be given as a function, as for
 * Orient Shapes, or as a finished list, as for Rotate Diagram; code that walks a menu has to cope
 * with both.
 */
const positionMenu = (): MenuItem[] => [
  ...commands('autoAlignSpace', 'autoSpace'),
  { label: 'Spacing Options...', cmd: 'spacingDialog' },
  SEP,
  ...commands('distH', 'distV'),
  { label: 'More Distribute Options...', cmd: 'distributeDialog' },
  SEP,
  { label: 'Orient Shapes', sub: () => commands('rotateRight', 'rotateLeft', 'flipV', 'flipH') },
  {
    label: 'Rotate Diagram',
    sub: [
      { label: 'Rotate Diagram Right', cmd: 'rotateDiagram', arg: -90 },
      { label: 'Rotate Diagram Left', cmd: 'rotateDiagram', arg: 90 },
      { label: 'Flip Diagram Horizontally', cmd: 'flipDiagram', arg: true },
      { label: 'Flip Diagram Vertically', cmd: 'flipDiagram', arg: false },
    ],
  },
  SEP,
  ...commands('moveOffPageBreaks', 'moveShapes'),
  SEP,
  { label: 'Size & Position', cmd: 'pane.sizePos' },
];

/**
 * Besides grouping, it offers adding to and removing from a group, as well as opening one.
 */
const groupMenu = (): MenuItem[] => [
  ...commands('group', 'ungroup'),
  SEP,
  ...commands('addToGroup', 'removeFromGroup'),
  SEP,
  { label: 'Open Group', cmd: 'openGroup' },
];

/**
 * Align puts autoAlign and a separator in front of the shared alignment entries, which leaves the
 * exported list free of it for other users. Both split buttons repeat their main command in the
 * menu and add the version that moves by one step.
 */
const arrange: RibbonGroup = {
  id: 'arrange',
  label: 'Arrange',
  launcher: 'alignDialog',
  launcherTip: 'Align Shapes (F8)',
  items: [
    menuButton('Align', 'objCenter', () => [...commands('autoAlign'), SEP, ...alignMenu()], {
      size: 'large',
      kt: 'AA',
    }),
    menuButton('Position', 'move', positionMenu, { size: 'large', kt: 'PO' }),
    stackColumn(
      splitButton('bringFront', 'BF', () => commands('bringFront', 'bringForward')),
      splitButton('sendBack', 'SB', () => commands('sendBack', 'sendBackward')),
      menuButton('Group', 'group', groupMenu, { kt: 'G' }),
    ),
  ],
};

/**
 * The pages are passed as a function, not called here, so the submenu is built from the pages that
 * exist when it is asked for.
 */
const findMenu = (): MenuItem[] => [
  { label: 'Find...', icon: 'search', cmd: 'find', keys: 'Ctrl+F' },
  { label: 'Replace...', icon: 'replace', cmd: 'replace' },
  { label: 'Go To', sub: pagesMenu },
];

/**
 * Area, lasso and multiple select do not select anything at once: they switch to a tool, and
 * Multiple Select simply goes back to the pointer.
 */
const selectMenu = (): MenuItem[] => [
  { cmd: 'selectAll' },
  { label: 'Select Area', cmd: 'tool.area' },
  { label: 'Lasso Select', cmd: 'tool.lasso' },
  { label: 'Multiple Select', cmd: 'pointer' },
  SEP,
  { label: 'Select by Type...', cmd: 'selectByType' },
];

/**
 * Change Shape has no command of its own to follow, so offersShapes decides whether it is enabled.
 * The function itself is passed, not its result, so that the answer is asked for anew.
 */
const editing: RibbonGroup = {
  id: 'editing',
  label: 'Editing',
  items: [
    menuButton('Change Shape', 'changeShape', quickShapesMenu, {
      size: 'large',
      kt: 'CS',
      tip: 'Replace the selected shapes and keep their text and connectors.',
      enabled: offersShapes,
      offers: ['changeShape'],
    }),
    stackColumn(
      menuButton('Find', 'search', findMenu, { kt: 'FD' }),
      menuButton('Layers', 'layers', layersMenu, { kt: 'L' }),
      menuButton('Select', 'select', selectMenu, { kt: 'SL' }),
    ),
  ],
};

/**
 * The groups are read while the module loads, so this record has to stand below all of them; moved
 * above, it would throw on a constant not yet set. The order of the list is the order in the
 * ribbon.
 */
export const home: RibbonTab = {
  id: 'home',
  label: 'Home',
  kt: 'H',
  groups: [clipboard, font, paragraph, tools, styles, arrange, editing],
};
