/*
 * Builds the container masters, one for each look, plus two lists and a list item. A look's
 * position in the table gives its style number, which goes to the id, the geometry and the
 * container data alike.
 */
import { genGeom, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

/**
 * The order matters: Plain is style 1, Classic 2 and Sidebar 9. Inserting or moving a name
 * renumbers those after it and so changes their ids, so add new looks at the end.
 */
const LOOKS = [
  'Plain',
  'Classic',
  'Corners',
  'Alternating',
  'Translucent',
  'Belt',
  'Bracket',
  'Bevel',
  'Sidebar',
  'Tabs',
  'Callout',
  'Banner',
  'Rounded',
  'Shadow',
];

/** Looks whose heading is light, or has no fill behind its text. */
const LIGHT_HEADINGS = ['Plain', 'Corners', 'Translucent', 'Bracket', 'Shadow'];

/**
 * Used as a map callback, so index is the zero-based place in LOOKS. The checks compare names, so
 * renaming a look there without changing them here loses its special layout.
 */
function container(name: string, index: number): Master {
  const style = index + 1;
  const sidebar = name === 'Sidebar';
  const centred = name === 'Classic' || name === 'Corners';
  // A conditional spread of false adds nothing, so only light headings get a char colour and only
  // the sidebar gets vertical text.
  return makeMaster(`cont.style${style}`, name, genGeom('container', { style }), 3, 2, {
    kw: 'container group boundary',
    text: 'Container',
    cont: {
      kind: 'container',
      style,
      heading: sidebar ? 'left' : 'top',
      headingSize: sidebar ? 0.4 : 0.3,
      margin: 0.25,
      autoResize: 'expand',
    },
    style: {
      para: { align: centred ? 'center' : 'left' },
      block: { vAlign: 'middle', ...(sidebar && { direction: 'vertical' }) },
      ...(LIGHT_HEADINGS.includes(name) && { char: { color: '@dk1' } }),
    },
  });
}

/**
 * The lists borrow looks by number: style 2 is Classic and style 9 is Sidebar, which is why the
 * horizontal list has its heading on the left with vertical text.
 */
export const containers = (): Master[] => [
  ...LOOKS.map(container),
  makeMaster('cont.listV', 'Vertical List', genGeom('container', { style: 2 }), 2.5, 1.2, {
    kw: 'list container stack rows items',
    text: 'List',
    cont: {
      kind: 'list',
      style: 2,
      heading: 'top',
      headingSize: 0.3,
      margin: 0.08,
      listDir: 'v',
      listSpacing: 0.04,
      listFill: true,
      autoResize: 'none',
    },
    style: { para: { align: 'left' }, block: { vAlign: 'middle' } },
  }),
  makeMaster('cont.listH', 'Horizontal List', genGeom('container', { style: 9 }), 4, 1.2, {
    kw: 'list container row items',
    text: 'List',
    cont: {
      kind: 'list',
      style: 9,
      heading: 'left',
      headingSize: 0.4,
      margin: 0.08,
      listDir: 'h',
      listSpacing: 0.08,
      listFill: true,
      autoResize: 'none',
    },
    style: { block: { vAlign: 'middle', direction: 'vertical' } },
  }),
  makeMaster('cont.listItem', 'List Item', presetGeom('rect'), 2.3, 0.35, {
    kw: 'list item row entry',
    text: 'Item',
    style: { para: { align: 'left' } },
  }),
];
