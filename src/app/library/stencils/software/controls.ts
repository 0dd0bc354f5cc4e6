/*
 * Lists the wireframe controls from which a user interface is mocked up. One factory, bound to
 * this stencil's prefix and search words, turns each row into a master from a key, a name, a kind,
 * a size and options. The rows differ mainly in sample text, text placement and starting state.
 */
import type { Master } from '../../../core/types/index.ts';
import { IN_PLACE, wireframeControls } from './wireframe-control.ts';

/**
 * The last argument gives a left margin of 6; rows that need another one pass their own block.
 */
const control = wireframeControls('wfc', 'wireframe ui mockup control', { marginL: 6 });

/**
 * The const assertion keeps 'center' a literal type instead of widening it to string. Spreading
 * this sets both para and block, so a block written after it in the same row would replace this
 * one.
 */
const CENTRED = { para: { align: 'center' }, block: { marginL: 4 } } as const;
/**
 * One object serves the check box, the option button and the switch, so an edit here changes the
 * starting state of all three.
 */
const CHECKED = { wfState: 'checked' };

/**
 * Key and kind are separate arguments even though they are equal in each row here; the dialogs use
 * keys that differ from their kinds. Upright variants give the smaller number first: the
 * horizontal scroll bar is 2.5 by 0.18 and the vertical one 0.18 by 2.5.
 */
export const controls = (): Master[] => [
  control('button', 'Button', 'button', 1.1, 0.32, { text: 'Button', ...CENTRED }),
  control('primary', 'Default Button', 'primary', 1.1, 0.32, {
    text: 'OK',
    ...CENTRED,
    char: { color: '#ffffff', bold: true },
  }),
  control('toggleBtn', 'Toggle Button', 'toggleBtn', 1.1, 0.32, { text: 'Toggle', ...CENTRED }),
  control('checkbox', 'Check Box', 'checkbox', 1.4, 0.24, { text: 'Check box', sol: CHECKED, block: { marginL: 2 } }),
  control('radio', 'Option Button', 'radio', 1.4, 0.24, { text: 'Option', sol: CHECKED, block: { marginL: 2 } }),
  control('switch', 'Switch', 'switch', 0.5, 0.25, { sol: CHECKED, block: { marginL: 2 } }),
  control('textbox', 'Text Box', 'textbox', 1.8, 0.3, { text: 'Text' }),
  control('password', 'Password Box', 'password', 1.8, 0.3),
  control('search', 'Search Box', 'search', 1.8, 0.3, { text: 'Search', char: { color: '#9a9a9a' } }),
  control('textarea', 'Multiline Text Box', 'textarea', 2, 0.9, {
    text: 'Text',
    block: { vAlign: 'top', marginT: 4 },
  }),
  control('dropdown', 'Drop-down List', 'dropdown', 1.8, 0.3, { text: 'Select an item' }),
  control('combo', 'Combo Box', 'combo', 1.8, 0.3, { text: 'Item' }),
  control('spin', 'Spin Box', 'spin', 1, 0.3, { text: '10' }),
  control('date', 'Date Picker', 'date', 1.6, 0.3, { text: '11/30/2026' }),
  control('slider', 'Slider', 'slider', 2, 0.25),
  control('vslider', 'Vertical Slider', 'vslider', 0.25, 1.6),
  control('progress', 'Progress Bar', 'progress', 2, 0.14),
  control('hscroll', 'Horizontal Scroll Bar', 'hscroll', 2.5, 0.18),
  control('vscroll', 'Vertical Scroll Bar', 'vscroll', 0.18, 2.5),
  control('listbox', 'List Box', 'listbox', 1.6, 1.2, { kw: 'wireframe list box items list' }),
  control('tree', 'Tree View', 'tree', 1.6, 1.1),
  control('tabs', 'Tab Control', 'tabs', 3.4, 1.6),
  control('group', 'Group Box', 'group', 2.4, 1.4, {
    text: '',
    char: { size: 8, bold: true },
    block: IN_PLACE,
    isBare: true,
  }),
  control('label', 'Label', 'label', 1.2, 0.25, { text: 'Label:', block: { marginL: 4 }, isBare: true }),
  control('link', 'Link', 'link', 1.2, 0.25, {
    text: 'Hyperlink',
    char: { color: '#2f6fd6' },
    block: { marginL: 0 },
    isBare: true,
  }),
  control('tooltip', 'Tooltip', 'tooltip', 1.5, 0.4, {
    text: 'Tooltip text',
    char: { color: '#ffffff', size: 8 },
    ...CENTRED,
  }),
  control('rating', 'Rating', 'rating', 1.2, 0.22),
  control('breadcrumb', 'Breadcrumb', 'breadcrumb', 2.6, 0.25, { isBare: true }),
  control('pagination', 'Pagination', 'pagination', 2.3, 0.27),
  control('accordion', 'Accordion', 'accordion', 2.4, 1.6),
  control('toast', 'Notification', 'toast', 2.4, 0.45, {
    text: 'Changes saved',
    char: { color: '#ffffff' },
    block: { marginL: 4 },
  }),
];
