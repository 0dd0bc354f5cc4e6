import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { TextItem } from '../../../core/types/index.ts';
import { textRect } from '../../drawing.ts';
import { inOneLine, measuredWidth, textWidth } from '../../text-width.ts';
import type { Control, DrawControl } from './control.ts';
import { lineThrough, WF_BORDER, WF_DISABLED_FACE, WF_TEXT, WF_WHITE, wfChevron, wfListLines } from './kit.ts';

const { rect, rrect } = PATH_KIT;

const SELECTED = '#d9e3f5';

/** Heights in inches, which the command for entries makes room for. */
export const LIST_ROW = 0.22;
export const TREE_ROW = 0.2;
const SEPARATOR = 0.06;

/** An entry, cut off where it doesn't fit. */
function entry(
  c: Control,
  x: number,
  y: number,
  w: number,
  h: number,
  text: string,
  options?: Partial<TextItem>,
): void {
  c.text(x, y, w, h, inOneLine(text, 8, w), 8, { color: c.ink, ...options });
}

const numbered = (word: string, n: number) => Array.from({ length: n }, (_, i) => `${word} ${i + 1}`);

const isSeparator = (text: string) => /^-+$/.test(text.trim());

const MENU = [
  'Cut\tCtrl+X',
  'Copy\tCtrl+C',
  'Paste\tCtrl+V',
  '-',
  'Delete\tDel',
  'Select All\tCtrl+A',
  'Properties',
  'Rename\tF2',
  'Refresh\tF5',
];

const menuOf = (h: number) => MENU.slice(0, Math.max(2, Math.floor((h - 0.06) / LIST_ROW)) + 1);

/** What the controls show that have no entries of their own, by their height. */
export const USUAL_ENTRIES = {
  listbox: (h: number) => numbered('Item', Math.max(2, Math.floor(h / LIST_ROW))),
  tree: () => ['Folder', '  Item', '  Item', 'Folder', '  Item'],
  menu: menuOf,
  contextMenu: menuOf,
  menubar: () => ['File', 'Edit', 'View', 'Insert', 'Format', 'Tools', 'Help'],
  tabs: () => numbered('Tab', 3),
  breadcrumb: () => ['Home', 'Products', 'Category', 'Item'],
  accordion: () => numbered('Section', 3),
} satisfies Record<string, (h: number) => string[]>;

/** The entry that these mark where none is chosen; the other kinds mark none. */
export const USUAL_SELECTED: Readonly<Record<string, number>> = { listbox: 1, contextMenu: 0, tabs: 0, accordion: 0 };

function menu(c: Control) {
  const { w, h } = c;
  const entries = c.entries(() => menuOf(h));
  const selected = c.selected(USUAL_SELECTED[c.kind] ?? -1);
  c.face(rect(0, 0, w, h), undefined, c.border);
  let y = 0.03;
  for (const [i, text] of entries.entries()) {
    if (isSeparator(text)) {
      if (y + SEPARATOR <= h) c.stroke(lineThrough([0.06, y + 0.03], [w - 0.06, y + 0.03]), '#dcdfe4');
      y += SEPARATOR;
    } else if (y + 0.2 <= h + 1e-6) {
      const [label = '', shortcut = ''] = text.split('\t');
      if (i === selected) c.fill(rect(0.03, y, w - 0.06, 0.2), SELECTED);
      entry(c, 0.12, y, shortcut ? w - 0.7 : w - 0.2, 0.2, label);
      if (shortcut) c.text(w - 0.62, y, 0.55, 0.2, shortcut, 7, { align: 'right', color: WF_BORDER });
      y += LIST_ROW;
    }
  }
  return c.below;
}

const indentOf = (text: string) => Math.floor(/^[ \t]*/.exec(text)![0].replaceAll('\t', '  ').length / 2);

export const LISTS: Record<string, DrawControl> = {
  listbox(c) {
    const { w, h } = c;
    const entries = c.entries(() => USUAL_ENTRIES.listbox(h));
    const selected = c.selected(USUAL_SELECTED.listbox!);
    const top = (k: number) => 0.02 + LIST_ROW * k;
    const fits = (k: number) => top(k) + 0.2 <= h + 1e-6;
    c.face(rect(0, 0, w, h), undefined, c.border);
    if (entries[selected] !== undefined && fits(selected)) {
      c.fill(rect(0.02, top(selected), w - 0.04, 0.2), c.isDisabled ? WF_DISABLED_FACE : SELECTED);
    }
    for (const [k, text] of entries.entries()) if (fits(k)) entry(c, 0.08, top(k), w - 0.1, 0.2, text);
    return c.below;
  },
  tree(c) {
    const { w, h } = c;
    const entries = c.entries(USUAL_ENTRIES.tree);
    const selected = c.selected(-1);
    c.face(rect(0, 0, w, h), undefined, c.border);
    const rows = entries
      .map((text, i) => ({ text, i, y: 0.05 + TREE_ROW * i }))
      .filter(({ y }) => y + 0.18 <= h + 1e-6);
    const chosen = rows[selected];
    if (chosen) c.fill(rect(0.03, chosen.y, w - 0.06, 0.18), SELECTED);
    for (const { text, i, y } of rows) {
      const level = indentOf(text);
      const isParent = indentOf(entries[i + 1] ?? '') > level;
      const x = 0.1 + 0.18 * level;
      if (isParent) c.fill(wfChevron(x, y + 0.09, 0.035, 'down'), c.ink);
      c.fill(rect(x + 0.07, y + 0.05, 0.1, 0.08), isParent ? '#f5c76a' : '#c9d6ea');
      entry(c, x + 0.21, y, w - x - 0.25, 0.18, text.trim());
    }
    return c.below;
  },
  tabs(c) {
    const { w, h } = c;
    const entries = c.entries(USUAL_ENTRIES.tabs);
    const selected = c.selected(c.is('selected') ? 1 : 0);
    const width = Math.min(1, (w - 0.1) / entries.length);
    c.face(rect(0, 0.28, w, h - 0.28), undefined, c.border);
    for (const [i, text] of entries.entries()) {
      const x = 0.05 + i * width;
      const isActive = i === selected;
      const tab = rect(x, isActive ? 0.02 : 0.06, width - 0.03, isActive ? 0.27 : 0.22);
      if (isActive) {
        c.face(tab, undefined, c.border);
        // Hides the edge of the page below the tab.
        c.face(rect(x + 0.006, 0.26, width - 0.042, 0.04));
      } else c.fill(tab, WF_DISABLED_FACE, c.border);
      entry(c, x, 0.04, width - 0.03, 0.24, text, { align: 'center', bold: isActive });
    }
    return textRect(0.1, 0.35, w - 0.1, h);
  },
  group(c) {
    const { w, h } = c;
    // The frame leaves room for its caption.
    const end = Math.min(w - 0.1, 0.1 + textWidth(c.typed || 'Group', 8));
    const [top, r] = [0.09, 0.03];
    c.ground();
    c.stroke([
      ...lineThrough([0.08, top], [r, top], [0, top + r], [0, h - r], [r, h], [w - r, h], [w, h - r], [w, top + r]),
      ...lineThrough([w, top + r], [w - r, top], [end, top]),
    ]);
    return c.title(0.12, 0, Math.max(0, w - 0.2), 0.18, 'Group', 8, { color: c.ink });
  },
  menu,
  contextMenu: menu,
  menubar(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, c.border);
    const entries = c.entries(USUAL_ENTRIES.menubar);
    const selected = c.selected(c.is('selected') ? 1 : -1);
    let x = 0.1;
    for (const [i, text] of entries.entries()) {
      const width = measuredWidth(text, 8) + 0.2;
      if (x + width > w + 1e-6) break;
      if (i === selected) c.fill(rect(x - 0.06, 0.02, width - 0.04, h - 0.04), SELECTED);
      c.text(x, 0, width, h, text, 8, { color: c.ink, oneLine: true });
      x += width;
    }
    return c.below;
  },
  breadcrumb(c) {
    c.ground();
    const entries = c.entries(USUAL_ENTRIES.breadcrumb);
    let x = 0;
    for (const [i, text] of entries.entries()) {
      const isLast = i === entries.length - 1;
      const width = measuredWidth(text, 8) + 0.05;
      if (i > 0 && x + width > c.w + 0.1) break;
      c.text(x, 0, width, c.h, text, 8, { color: isLast ? WF_TEXT : '#2f6fd6', oneLine: true });
      x += width;
      if (isLast) break;
      c.text(x, 0, 0.12, c.h, '›', 9, { color: WF_BORDER, align: 'center' });
      x += 0.15;
    }
    return c.below;
  },
  pagination(c) {
    for (const [i, text] of ['«', '1', '2', '3', '4', '5', '»'].entries()) {
      const isCurrent = i === 2;
      if (!isCurrent && i > 0 && 0.32 * i + 0.27 > c.w + 1e-6) continue;
      const button = rrect(0.32 * i, 0, 0.27, c.h, 0.04);
      if (isCurrent) c.face(button);
      else c.fill(button, WF_WHITE, WF_BORDER);
      c.text(0.32 * i, 0, 0.27, c.h, text, 8, { align: 'center', color: isCurrent ? WF_WHITE : WF_TEXT });
    }
    return c.below;
  },
  accordion(c) {
    const { w } = c;
    const entries = c.entries(USUAL_ENTRIES.accordion);
    const open = c.selected(0);
    for (const [i, text] of entries.entries()) {
      const y = 0.32 * i + (open >= 0 && i > open ? 0.6 : 0);
      const isOpen = i === open;
      if (isOpen) {
        c.fill(rect(0, y + 0.32, w, 0.6), WF_WHITE, WF_BORDER);
        c.face(rect(0, y, w, 0.32), undefined, WF_BORDER);
        c.add(wfListLines(0.15, y + 0.47, w - 0.3, 3, 0.15));
      } else c.fill(rect(0, y, w, 0.32), WF_WHITE, WF_BORDER);
      c.fill(wfChevron(w - 0.15, y + 0.16, 0.045, isOpen ? 'up' : 'down'), WF_TEXT);
      entry(c, 0.12, y, w - 0.4, 0.32, text, { bold: true });
    }
    return c.below;
  },
};
