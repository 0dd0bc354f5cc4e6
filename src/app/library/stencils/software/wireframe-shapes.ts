/*
 * Builds the basic wireframe stencil: frames for pages, and the controls and texts that go on
 * them. `shape` gives them a common id prefix, search words and look, and `icon` narrows it down
 * for single icons. The parts then pass through `standingAlone`, which keeps them from being
 * joined by connectors, while the frames are left out of this.
 */
import { iconGeometry } from '../../../core/catalogue/icon.ts';
import { genGeom, type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { CharStyle, Geom, LineStyle, Master, Style } from '../../../core/types/index.ts';
import { standingAlone } from '../standing-alone.ts';
import { BELOW } from './toolbars.ts';

const NO_LINE: LineStyle = { pattern: 0 };
/**
 * Paler than other text, for what a field shows before anything is typed.
 */
const HINT: CharStyle = { color: '#9a9a9a', size: 10 };
const LEFT: Style = { para: { align: 'left' } };
/**
 * For shapes that are nothing but text, such as headings and paragraphs.
 */
const BARE: Style = { fill: { type: 'none' }, line: NO_LINE, ...LEFT };
const ACCENT: Style = { fill: { type: 'solid', color: '@var' }, line: NO_LINE };

/**
 * The style is built after the options are spread, or else a given style would wipe out the
 * defaults. It is merged only one level deep: whoever passes `char` replaces colour and size
 * together, so both have to be given if both matter.
 */
function shape(key: string, name: string, geom: Geom, w: number, h: number, options: MasterOptions = {}): Master {
  return makeMaster(`wf.${key}`, name, geom, w, h, {
    kw: `wireframe ui mockup ${name.toLowerCase()}`,
    ...options,
    style: {
      fill: { type: 'solid', color: '#ffffff' },
      line: { color: '#8a8f98', weight: 0.75 },
      char: { color: '#333333', size: 10 },
      ...options.style,
    },
  });
}

/**
 * The name goes below the icon, where the text box lies and the text is aligned to the top.
 * Keeping the aspect saves the icon from being distorted.
 */
const icon = (key: string, name: string, drawn: string, size: number): Master =>
  shape(key, name, iconGeometry(drawn), size, size, {
    style: { fill: { type: 'none' }, line: { color: '#333333', weight: 1 }, block: { vAlign: 'top' } },
    textRect: BELOW,
    beh: { keepAspect: true },
  });

/**
 * The grid of 100 by 70 has the proportions of the master, 8 by 5.6, so the three dots stay round.
 * The first is centred at 3 and runs from 2.1 to 3.9. The address field spans 1.5 to 5.5 of 70,
 * and the `textRect` of the browser repeats this as 0.0214 and 0.0786, so the two must be changed
 * together.
 */
const BROWSER = pathGeom(
  100,
  70,
  'M1 0H99A1 1 0 0 1 100 1V69A1 1 0 0 1 99 70H1A1 1 0 0 1 0 69V1A1 1 0 0 1 1 0Z',
  'M0 7H100',
  {
    d: [3, 6, 9].map(x => `M${x - 0.9} 3.5A0.9 0.9 0 1 1 ${x + 0.9} 3.5A0.9 0.9 0 1 1 ${x - 0.9} 3.5Z`).join(''),
    fill: false,
  },
  { d: 'M18 1.5H95A1 1 0 0 1 96 2.5V4.5A1 1 0 0 1 95 5.5H18A1 1 0 0 1 17 4.5V2.5A1 1 0 0 1 18 1.5Z', fill: false },
);

/**
 * Has the proportions of its master too, 36 to 72 like 2.6 to 5.2, which keeps the corners
 * circular. The screen is a closed path and would be filled if `fill` weren't turned off.
 */
const PHONE = pathGeom(
  36,
  72,
  'M5 0H31A5 5 0 0 1 36 5V67A5 5 0 0 1 31 72H5A5 5 0 0 1 0 67V5A5 5 0 0 1 5 0Z',
  { d: 'M2 6H34V66H2Z', fill: false },
  'M13 69H23',
);

/** The pages of a site, which lead to each other. */
const pages = (): Master[] => [
  shape('browser', 'Browser Window', BROWSER, 8, 5.6, {
    text: 'https://www.example.com',
    textRect: [0.17, 0.0214, 0.95, 0.0786],
    style: { ...LEFT, char: { color: '#333333', size: 8 }, block: { marginT: 0, marginB: 0 } },
  }),
  shape('phone', 'Phone Frame', PHONE, 2.6, 5.2),
];

/**
 * Several grids don't match the proportions of their shapes, and the paths make up for it. The
 * radio button has radii of 1.875 and 4 on a grid of 30 by 10; at 1.6 by 0.25 both come to 0.1, so
 * it looks round. In the same way the check box becomes a square of 0.2. Changing a width or
 * height alone would distort them. The label of the toggle starts at 1, just right of the switch.
 */
const partsOfPages = (): Master[] => [
  shape('button', 'Button', presetGeom('roundRect'), 1.2, 0.4, {
    text: 'Button',
    adj: { adj: 25000 },
    style: { ...ACCENT, char: { color: '#ffffff', size: 10, bold: true } },
  }),
  shape('textbox', 'Text Box', presetGeom('rect'), 2, 0.35, { text: 'Placeholder', style: { ...LEFT, char: HINT } }),
  shape('checkbox', 'Check Box', pathGeom(30, 10, 'M0 1H3.75V9H0Z', 'M0.8 5L1.6 7L3 3'), 1.6, 0.25, {
    text: 'Option',
    textRect: [0.14, 0, 1, 1],
    style: LEFT,
  }),
  shape(
    'radio',
    'Radio Button',
    pathGeom(30, 10, 'M0 5A1.875 4 0 1 1 3.75 5A1.875 4 0 1 1 0 5Z', {
      d: 'M0.975 5A0.9 1.92 0 1 1 2.775 5A0.9 1.92 0 1 1 0.975 5Z',
      tone: 'text',
      stroke: false,
    }),
    1.6,
    0.25,
    { text: 'Option', textRect: [0.14, 0, 1, 1], style: LEFT },
  ),
  shape('dropdown', 'Drop-down List', pathGeom(40, 7, 'M0 0H40V7H0Z', 'M35.5 2.8L37 4.3L38.5 2.8'), 2, 0.35, {
    text: 'Select...',
    textRect: [0, 0, 0.8, 1],
    style: LEFT,
  }),
  shape(
    'toggle',
    'Toggle Switch',
    pathGeom(20, 10, 'M5 0H15A5 5 0 0 1 15 10H5A5 5 0 0 1 5 0Z', {
      d: 'M11 5A4 4 0 1 1 19 5A4 4 0 1 1 11 5Z',
      tone: 'white',
    }),
    0.5,
    0.25,
    { style: { ...LEFT, ...ACCENT, char: { color: '@dk1', size: 10 } }, textRect: [1, 0, 4, 1] },
  ),
  shape('slider', 'Slider', pathGeom(40, 6, 'M0 3H40', 'M14 3A2 2 0 1 1 18 3A2 2 0 1 1 14 3Z'), 2, 0.3, {
    style: { fill: { type: 'solid', color: '@var' }, block: { vAlign: 'top' } },
    textRect: [0, 1, 1, 2],
  }),
  shape('image', 'Image Placeholder', pathGeom(10, 8, 'M0 0H10V8H0Z', 'M0 0L10 8M10 0L0 8'), 2, 1.5, {
    style: { fill: { type: 'solid', color: '#f0f1f3' } },
  }),
  shape('avatar', 'Avatar', iconGeometry('CircleUser'), 0.6, 0.6, {
    style: { fill: { type: 'none' }, line: { color: '#8a8f98', weight: 1 }, block: { vAlign: 'top' } },
    beh: { keepAspect: true },
  }),
  shape(
    'search',
    'Search Box',
    pathGeom(
      40,
      7,
      'M3.2 0H36.8A3.2 3.5 0 0 1 36.8 7H3.2A3.2 3.5 0 0 1 3.2 0Z',
      'M34.2 3.2A1 1.1 0 1 1 36.2 3.2A1 1.1 0 1 1 34.2 3.2M35.9 4L36.9 5.1',
    ),
    2.4,
    0.38,
    { text: 'Search', textRect: [0.06, 0, 0.8, 1], style: { ...LEFT, char: HINT } },
  ),
  shape('navbar', 'Navigation Bar', presetGeom('rect'), 8, 0.5, {
    text: 'Logo        Home    Products    About    Contact',
    style: {
      ...LEFT,
      fill: { type: 'solid', color: '@dk2' },
      line: NO_LINE,
      char: { color: '#ffffff', size: 10 },
      block: { marginL: 10 },
    },
  }),
  shape('tabs', 'Tabs', pathGeom(60, 8, 'M0 8V1H8V8Z', 'M8 8H60'), 4, 0.4, {
    text: 'Tab 1          Tab 2          Tab 3',
    style: { ...LEFT, block: { marginL: 8 } },
  }),
  shape('card', 'Card', presetGeom('roundRect'), 2.4, 1.6, {
    text: 'Card title\nSupporting text',
    adj: { adj: 6000 },
    sol: { boldFirst: true },
    style: { ...LEFT, block: { vAlign: 'top', marginL: 8, marginT: 8 } },
  }),
  shape('table', 'Data Table', genGeom('dbTable'), 3, 1.4, {
    // Of its header.
    style: { fill: { type: 'solid', color: '#8a8f98' }, char: { size: 9, bold: true, color: '#ffffff' } },
    beh: { oneLine: 'only' },
    sol: { table: { name: 'Table', cols: [1, 2, 3].map(row => ({ name: `Row ${row}`, type: 'Value' })) } },
  }),
  shape('heading', 'Heading', presetGeom('rect'), 3, 0.45, {
    text: 'Heading',
    style: { ...BARE, char: { color: '#222222', size: 20, bold: true } },
  }),
  shape('paragraph', 'Paragraph', presetGeom('rect'), 3, 0.9, {
    text: 'This text shows how much room the words of a paragraph take on the page and how its lines break.',
    style: { ...BARE, char: { color: '#555555', size: 9 }, block: { vAlign: 'top' } },
  }),
  icon('menu', 'Menu Icon', 'Menu', 0.35),
  icon('close', 'Close Icon', 'X', 0.3),
  icon('settings', 'Settings Icon', 'Settings', 0.35),
  icon('cart', 'Cart Icon', 'ShoppingCart', 0.35),
];

/**
 * Pages stay outside `standingAlone` because they may be connected to each other.
 */
export const wireframeShapes = (): Master[] => [...pages(), ...standingAlone(partsOfPages())];
