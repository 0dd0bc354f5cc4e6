/*
 * Draws the bars of a wireframe window: status bar, title bar, toolbar and ribbon, and also the
 * toast message. Each function receives a Control, adds paths and texts to it in painting order,
 * and returns the rectangle where the shape's own text stands. What goes through face can take a
 * fill that somebody chose, while parts drawn with fill or stroke keep the colours given here.
 * Most offsets are fixed lengths, so wider bars gain room or more buttons instead of larger ones.
 */
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { textRect } from '../../drawing.ts';
import { inOneLine } from '../../text-width.ts';
import type { DrawControl } from './control.ts';
import { circle, cross, lineThrough, WF_MUTED, WF_TEXT, WF_WHITE, wfCheckMark } from './kit.ts';

const { rect, rrect } = PATH_KIT;

const BUTTONS = ['#5b8fc9', '#7aa96b', '#e1a34d', '#a67bc4', '#cf6b6b'];

export const BARS: Record<string, DrawControl> = {
  statusbar(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, c.border);
    c.stroke(lineThrough([0.7 * w, 0.03], [0.7 * w, h - 0.03]), WF_MUTED);
    c.text(0.7 * w + 0.08, 0, 0.3 * w - 0.1, h, inOneLine('Page 1 of 1', 7, 0.3 * w - 0.1), 7, { color: c.ink });
    return c.title(0.08, 0, 0.6 * w, h, 'Ready', 7, { bold: false, color: c.ink });
  },
  titlebar(c) {
    const { w, h } = c;
    // Centres of the window buttons, counted from the right: 0 is the cross at w - 0.15, 1 the
    // square, 2 the dash at w - 0.71. The text therefore ends at w - 0.9.
    const x = (button: number) => w - 0.15 - 0.28 * button;
    c.face(rect(0, 0, w, h));
    c.stroke(
      [
        ...cross(x(0), h / 2, 0.05),
        ...rect(x(1) - 0.05, h / 2 - 0.05, 0.1, 0.1),
        ...lineThrough([x(2) - 0.05, h / 2 + 0.03], [x(2) + 0.05, h / 2 + 0.03]),
      ],
      WF_WHITE,
      1,
    );
    return textRect(0.12, 0, w - 0.9, h);
  },
  toolbar(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, c.border);
    // One slot for each 0.3 of width, and at least one: a bar of 3 gives floor(2.9 / 0.3) = 9.
    const slots = Array.from({ length: Math.max(1, Math.floor((w - 0.1) / 0.3)) }, (_, i) => ({
      i,
      x: 0.08 + 0.3 * i,
    }));
    const isGap = ({ i }: { i: number }) => i % 4 === 3;
    // Buttons of one colour go into a single path. A narrow bar lacks some colours, and those add
    // no empty path.
    for (const [n, color] of BUTTONS.entries()) {
      const buttons = slots.filter(slot => !isGap(slot) && slot.i % 5 === n);
      if (buttons.length)
        c.fill(
          buttons.flatMap(({ x }) => rrect(x, h / 2 - 0.1, 0.2, 0.2, 0.03)),
          color,
        );
    }
    const gaps = slots.filter(isGap).flatMap(({ x }) => lineThrough([x + 0.1, 0.06], [x + 0.1, h - 0.06]));
    if (gaps.length) c.stroke(gaps, WF_MUTED);
    return c.below;
  },
  ribbon(c) {
    const { w, h } = c;
    c.fill(rect(0, 0, w, h), '#f3f4f6', c.border);
    c.face(rect(0, 0, w, 0.25));
    for (const [i, text] of ['File', 'Home', 'Insert', 'Design', 'View'].entries()) {
      const x = 0.4 + 0.55 * i;
      const isOpen = i === 1;
      // The open tab reaches down to 0.27, past the strip's 0.25, and has the panel's colour, so
      // the two look joined.
      if (isOpen) c.fill(rect(x, 0.03, 0.55, 0.24), '#f3f4f6');
      c.text(x, 0.02, 0.55, 0.22, text, 7, { align: 'center', color: isOpen ? WF_TEXT : WF_WHITE });
    }
    const width = (w - 0.2) / 4;
    const groups = [0, 1, 2, 3].map(i => 0.1 + i * width);
    // Goes by position and not by group: the first buttons of all four groups share one path and
    // colour, then the second, then the third.
    for (const k of [0, 1, 2]) {
      c.fill(
        groups.flatMap(x => rrect(x + 0.08 + 0.3 * k, 0.38, 0.22, 0.22, 0.03)),
        BUTTONS[k]!,
      );
    }
    c.stroke(
      groups.flatMap(x => lineThrough([x + width - 0.05, 0.32], [x + width - 0.05, h - 0.08])),
      WF_MUTED,
    );
    for (const [i, x] of groups.entries()) {
      c.text(x, h - 0.2, width - 0.1, 0.16, `Group ${i + 1}`, 6, { align: 'center', color: '#666666' });
    }
    return c.below;
  },
  toast(c) {
    const { w, h } = c;
    c.face(rrect(0, 0, w, h, 0.05));
    c.fill(circle(0.22, h / 2, 0.09), '#3cb043');
    // The mark's square of 0.18 is exactly the box around the disc of radius 0.09, so both must
    // move together.
    c.add(wfCheckMark(0.13, h / 2 - 0.09, 0.18));
    return textRect(0.4, 0, w - 0.1, h);
  },
};
