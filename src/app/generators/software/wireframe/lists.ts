/*
 * Draws the wireframe controls built from entries, such as lists, trees, tabs and menus, along
 * with the page buttons and the group frame. Where a control has entries, its function takes them
 * and the marked index from the Control, with the usual ones as a fallback. It then adds a face
 * first and the fills that lie on it afterwards, since later paths cover earlier ones, and returns
 * the area for typed text. Rows of fixed height leave out what doesn't fit, whereas `row` squeezes
 * the entries of the menubar and breadcrumb so that all of them stay. Lengths are in inches,
 * letter sizes in points.
 */
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { TextItem } from '../../../core/types/index.ts';
import { textRect } from '../../drawing.ts';
import { inOneLine, measuredWidth, textWidth } from '../../text-width.ts';
import type { Control, DrawControl } from './control.ts';
import { lineThrough, WF_BORDER, WF_DISABLED_FACE, WF_WHITE, wfChevron, wfListLines } from './kit.ts';

const { rect, rrect } = PATH_KIT;

const SELECTED = '#d9e3f5';

/** Heights in inches, which the command for entries makes room for. */
export const LIST_ROW = 0.22;
export const TREE_ROW = 0.2;
/**
 * Height that a separator takes up in a menu; its line runs through the middle, 0.03 below the
 * top.
 */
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
  // Bold has to be known here already, because it changes how much of the text fits. The options
  // are spread last below, so that `onLight` can replace the color and `isOnFill`.
  const shown = inOneLine(text, 8, w, { bold: options?.bold ?? false });
  c.text(x, y, w, h, shown, 8, { color: c.ink, isOnFill: true, oneLine: true, ...options });
}

/** How an entry looks that is marked, or stands on another ground than the control's own. */
const onLight = ({ inkOnLight }: Control) => ({ color: inkOnLight, isOnFill: false });

interface Row {
  size: number;
  /** Between two entries. */
  gap: number;
  entries: { text: string; x: number; w: number }[];
}

/** Entries side by side; where there is little room all stay, first closer, then smaller, then shortened. */
function row(texts: readonly string[], room: number, usualGap: number, leastGap: number): Row {
  // A single entry has no gaps, which is why the division by `gaps` further down is guarded.
  const gaps = texts.length - 1;
  const widthsAt = (size: number) => texts.map(text => measuredWidth(text, size));
  const sum = (widths: readonly number[]) => widths.reduce((all, width) => all + width, 0);
  const gapAt = (size: number) => (leastGap * size) / 8;
  /** How much more room than there is a size needs. */
  const excess = (size: number) => (sum(widthsAt(size)) + gaps * gapAt(size)) / room;
  // Letters shrink in steps of half a point. Down to 6 points any excess is reason enough; from
  // there to 3 points only an excess of more than half the room is, and the rest is left to
  // shortening.
  let size = 8;
  // Below 6 points words are shortened first; where little would be left of them, they are still smaller.
  while ((size > 6 && excess(size) > 1) || (size > 3 && excess(size) > 1.5)) size -= 0.5;
  const widths = widthsAt(size);
  // Spare room widens the gaps up to the usual one, and they never get narrower than the least gap
  // for this size. With a room of 3, widths of 2.4 in total and 4 gaps, each gap is 0.15.
  const gap = gaps > 0 ? Math.min(usualGap, Math.max(gapAt(size), (room - sum(widths)) / gaps)) : usualGap;
  // The longest entries give way to the others.
  const left = Math.max(0, room - gaps * gap);
  // Finds the width to which long entries are cut. Going from the shortest up, each entry may use
  // an equal share of what is left, and what it doesn't use passes to the longer ones. Widths of
  // 0.3, 0.5 and 1 in a room of 1.5 give shares of 0.5, 0.6 and 0.7, so only the last is cut, to
  // 0.7. If no width exceeds its share, `longest` stays the largest width and nothing is cut.
  let [longest, taken] = [Math.max(0, ...widths), 0];
  for (const [i, width] of widths.toSorted((a, b) => a - b).entries()) {
    const share = (left - taken) / (widths.length - i);
    if (width > share) {
      longest = share;
      break;
    }
    taken += width;
  }
  let x = 0;
  const entries = texts.map((text, i) => {
    const shown = widths[i]! > longest ? inOneLine(text, size, longest) : text;
    // Measured again, since a shortened text can be narrower than its share; the next entry then
    // moves up. The 0.01 keeps a width above zero when the gaps use up all the room.
    const entry = { text: shown, x, w: Math.min(measuredWidth(shown, size), Math.max(longest, 0.01)) };
    x += entry.w + gap;
    return entry;
  });
  return { size, gap, entries };
}

const numbered = (word: string, n: number) => Array.from({ length: n }, (_, i) => `${word} ${i + 1}`);

/**
 * One or more hyphens and nothing else, apart from spaces around them.
 */
const isSeparator = (text: string) => /^-+$/.test(text.trim());

/**
 * A tab parts the label from its shortcut, and a lone hyphen is a separator; `menu` reads entries
 * by the same rules.
 */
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

/**
 * Gives one entry more than there are full rows, as the separator needs only 0.06. A height of 1
 * has room for 4 rows, so the menu runs to 'Delete' with five entries, one of them the separator.
 * There are at least three.
 */
const menuOf = (h: number) => MENU.slice(0, Math.max(2, Math.floor((h - 0.06) / LIST_ROW)) + 1);

/** What the controls show that have no entries of their own, by their height. */
export const USUAL_ENTRIES = {
  // At least two items, because the second one is marked by default.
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
  // The index counts separators too. If it falls on one, or is -1, nothing is marked.
  const selected = c.selected(USUAL_SELECTED[c.kind] ?? -1);
  c.face(rect(0, 0, w, h), undefined, c.border);
  let y = 0.03;
  for (const [i, text] of entries.entries()) {
    if (isSeparator(text)) {
      if (y + SEPARATOR <= h) c.stroke(lineThrough([0.06, y + 0.03], [w - 0.06, y + 0.03]), '#dcdfe4');
      // Moves on even if the line wasn't drawn. An entry that doesn't fit leaves `y` as it is, so
      // none of the entries after it fit either.
      y += SEPARATOR;
    } else if (y + 0.2 <= h + 1e-6) {
      const [label = '', shortcut = ''] = text.split('\t');
      if (i === selected) c.fill(rect(0.03, y, w - 0.06, 0.2), SELECTED);
      entry(c, 0.12, y, shortcut ? w - 0.7 : w - 0.2, 0.2, label, i === selected ? onLight(c) : {});
      if (shortcut)
        c.text(w - 0.62, y, 0.55, 0.2, shortcut, 7, { align: 'right', color: WF_BORDER, isOnFill: i !== selected });
      y += LIST_ROW;
    }
  }
  return c.below;
}

/**
 * Two spaces or one tab make a level, and an odd space is dropped: three spaces are level 1. The
 * pattern also matches an empty string, so `exec` never gives null here.
 */
const indentOf = (text: string) => Math.floor(/^[ \t]*/.exec(text)![0].replaceAll('\t', '  ').length / 2);

/**
 * Keyed by kind. The keys also serve in index.ts to give these kinds a usual letter size of 8
 * points, so a kind added here is enlarged with its letters as well; `group` is excepted there.
 */
export const LISTS: Record<string, DrawControl> = {
  listbox(c) {
    const { w, h } = c;
    const entries = c.entries(() => USUAL_ENTRIES.listbox(h));
    const selected = c.selected(USUAL_SELECTED.listbox!);
    const top = (k: number) => 0.02 + LIST_ROW * k;
    // The small tolerance keeps a row that ends exactly at the edge: with a height of 0.88 the
    // fourth row ends at 0.68 + 0.2, which rounding could push just past it.
    const fits = (k: number) => top(k) + 0.2 <= h + 1e-6;
    c.face(rect(0, 0, w, h), undefined, c.border);
    if (entries[selected] !== undefined && fits(selected)) {
      c.fill(rect(0.02, top(selected), w - 0.04, 0.2), c.isDisabled ? WF_DISABLED_FACE : SELECTED);
    }
    for (const [k, text] of entries.entries())
      if (fits(k)) entry(c, 0.08, top(k), w - 0.1, 0.2, text, k === selected ? onLight(c) : {});
    return c.below;
  },
  tree(c) {
    const { w, h } = c;
    const entries = c.entries(USUAL_ENTRIES.tree);
    const selected = c.selected(-1);
    c.face(rect(0, 0, w, h), undefined, c.border);
    // Since `y` only grows, this cuts rows off the end alone, and an index into `rows` is still
    // the index into `entries`.
    const rows = entries
      .map((text, i) => ({ text, i, y: 0.05 + TREE_ROW * i }))
      .filter(({ y }) => y + 0.18 <= h + 1e-6);
    const chosen = rows[selected];
    if (chosen) c.fill(rect(0.03, chosen.y, w - 0.06, 0.18), SELECTED);
    for (const { text, i, y } of rows) {
      const level = indentOf(text);
      // Looks at the following entry even if that is cut off, so a folder in the last visible row
      // keeps its arrow. After the last entry the empty string counts as level 0.
      const isParent = indentOf(entries[i + 1] ?? '') > level;
      const x = 0.1 + 0.18 * level;
      if (isParent) c.fill(wfChevron(x, y + 0.09, 0.035, 'down'), c.ink);
      c.fill(rect(x + 0.07, y + 0.05, 0.1, 0.08), isParent ? '#f5c76a' : '#c9d6ea');
      entry(c, x + 0.21, y, w - x - 0.25, 0.18, text.trim(), i === chosen?.i ? onLight(c) : {});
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
      // The active tab starts higher and reaches 0.01 into the page, which begins at 0.28; the
      // others end right at its edge.
      const tab = rect(x, isActive ? 0.02 : 0.06, width - 0.03, isActive ? 0.27 : 0.22);
      if (isActive) {
        c.face(tab, undefined, c.border);
        // Hides the edge of the page below the tab.
        c.face(rect(x + 0.006, 0.26, width - 0.042, 0.04));
      } else c.fill(tab, WF_DISABLED_FACE, c.border);
      entry(c, x, 0.04, width - 0.03, 0.24, text, { align: 'center', bold: isActive, ...(!isActive && onLight(c)) });
    }
    return textRect(0.1, 0.35, w - 0.1, h);
  },
  group(c) {
    const { w, h } = c;
    // The frame leaves room for its caption.
    const end = Math.min(w - 0.1, 0.1 + textWidth(c.typed || 'Group', 8));
    const [top, r] = [0.09, 0.03];
    c.ground();
    // An open line that starts left of the caption, runs around the frame with cut corners and
    // comes back to the caption's end. As `end` is at most w - 0.1, a piece of the top edge
    // remains beside a long caption.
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
    const { size, gap, entries: placed } = row(entries, w - 0.2, 0.2, 0.08);
    for (const [i, { text, x, w: width }] of placed.entries()) {
      // The marking reaches a third of the gap to either side, so it doesn't touch the
      // neighbouring entries.
      if (i === selected) c.fill(rect(0.1 + x - gap / 3, 0.02, width + (2 * gap) / 3, h - 0.04), SELECTED);
      // A little more room, so that rounding makes no letter smaller.
      c.text(0.1 + x, 0, width + 0.01, h, text, size, {
        color: c.ink,
        isOnFill: true,
        oneLine: true,
        ...(i === selected && onLight(c)),
      });
    }
    return c.below;
  },
  breadcrumb(c) {
    c.ground();
    const entries = c.entries(USUAL_ENTRIES.breadcrumb);
    // The least gap is larger than in the menubar because the '›' is set into it.
    const { size, gap, entries: placed } = row(entries, c.w, 0.2, 0.11);
    for (const [i, { text, x, w }] of placed.entries()) {
      const isLast = i === entries.length - 1;
      c.text(x, 0, w + 0.01, c.h, text, size, { color: isLast ? c.ink : c.link, isOnFill: true, oneLine: true });
      if (!isLast) c.text(x + w, 0, gap, c.h, '›', size + 1, { color: c.border, align: 'center' });
    }
    return c.below;
  },
  pagination(c) {
    for (const [i, text] of ['«', '1', '2', '3', '4', '5', '»'].entries()) {
      const isCurrent = i === 2;
      // Buttons past the right edge are left out, but the first and the current one always stay.
      // All seven need 0.32 * 6 + 0.27 = 2.19.
      if (!isCurrent && i > 0 && 0.32 * i + 0.27 > c.w + 1e-6) continue;
      const button = rrect(0.32 * i, 0, 0.27, c.h, 0.04);
      if (isCurrent) c.face(button);
      else c.fill(button, WF_WHITE, WF_BORDER);
      c.text(0.32 * i, 0, 0.27, c.h, text, 8, {
        align: 'center',
        color: isCurrent ? 'light' : c.inkOnLight,
        isOnFill: isCurrent,
      });
    }
    return c.below;
  },
  accordion(c) {
    const { w } = c;
    const entries = c.entries(USUAL_ENTRIES.accordion);
    const open = c.selected(0);
    // Headers shrink once they would overflow together, and then no room is left for a body.
    const head = Math.min(0.32, c.h / entries.length);
    // Only what there is room for is seen of the open section.
    const body = entries[open] === undefined ? 0 : Math.min(0.6, Math.max(0, c.h - head * entries.length));
    for (const [i, text] of entries.entries()) {
      // Sections after the open one move down by its body. With an index of -1 that condition
      // holds for all, but `body` is 0 then.
      const y = head * i + (i > open ? body : 0);
      const isOpen = i === open;
      if (isOpen) {
        c.fill(rect(0, y + head, w, body), WF_WHITE, WF_BORDER);
        c.face(rect(0, y, w, head), undefined, WF_BORDER);
        // Lines lie 0.15 apart and keep off the lower edge: a body of 0.6 shows three, one of 0.24
        // none.
        const lines = Math.min(3, Math.floor((body + 0.03) / 0.15) - 1);
        if (lines > 0) c.add(wfListLines(0.15, y + head + 0.15, w - 0.3, lines, 0.15));
      } else c.fill(rect(0, y, w, head), WF_WHITE, WF_BORDER);
      c.fill(wfChevron(w - 0.15, y + head / 2, 0.045, isOpen ? 'up' : 'down'), c.ink);
      entry(c, 0.12, y, w - 0.4, head, text, { bold: true, ...(!isOpen && onLight(c)) });
    }
    return c.below;
  },
};
