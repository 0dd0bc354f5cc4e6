/*
 * Draws the single controls of a form: buttons, check boxes, input fields, sliders, scroll bars
 * and the like. Each function reads the state and size from the Control it is given, adds its
 * parts in painting order, and returns where the typed text stands; undefined leaves it the whole
 * box. The part passed to face is the one that takes a fill somebody chose, so which part that is
 * differs between controls and sometimes between states. The input fields share one frame and draw
 * their glyphs on top of it.
 */
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { Segments } from '../../../core/types/index.ts';
import { textRect } from '../../drawing.ts';
import { measuredWidth } from '../../text-width.ts';
import type { Control, DrawControl } from './control.ts';
import { circle, lineThrough, polygon, WF_DISABLED_FACE, WF_MUTED, WF_WHITE, wfCheckMark, wfChevron } from './kit.ts';

const { rect, rrect } = PATH_KIT;

const buttonOutline = ({ w, h }: Control): Segments => rrect(0, 0, w, h, Math.min(0.06, h / 4));

/**
 * Focus and selection both colour the border, but only focus makes it thicker. The frame fills the
 * whole box, so callers must draw it before their glyphs.
 */
function frame(c: Control): void {
  const isFocused = c.is('focused');
  const border = isFocused || c.is('selected') ? c.accent : c.border;
  c.face(rrect(0, 0, c.w, c.h, 0.03), c.isDisabled ? WF_DISABLED_FACE : WF_WHITE, border, isFocused ? 1.25 : 0.75);
}

/**
 * Largest side of the box of a check box or option button; lower controls shrink it to their
 * height, and the label moves along.
 */
const BOX = 0.18;

/** Beside the box of a check box or option button. */
const label = ({ w, h }: Control) => textRect(Math.min(h, BOX) + 0.06, 0, w, h);

export const FORM_CONTROLS: Record<string, DrawControl> = {
  button(c) {
    const isPressed = c.is('pressed', 'selected');
    // An undefined colour makes face fall back on the usual one for the kind.
    const color = isPressed ? '#d9e3f5' : c.isDisabled ? WF_DISABLED_FACE : undefined;
    c.face(buttonOutline(c), color, c.border, undefined, isPressed ? 'dark' : 'norm');
    // The focus ring lies 0.03 outside the control on each side, so it reaches beyond the shape's
    // own box.
    if (c.is('focused')) c.stroke(rrect(-0.03, -0.03, c.w + 0.06, c.h + 0.06, 0.08), c.accent, 1, 2);
    return undefined;
  },
  primary(c) {
    const isPressed = c.is('pressed');
    const color = c.isDisabled ? WF_MUTED : isPressed ? '#1f4fa0' : undefined;
    c.face(buttonOutline(c), color, '', undefined, isPressed ? 'dark' : 'norm');
    return undefined;
  },
  toggleBtn(c) {
    // These states look alike here, whereas a plain button has no look for "checked".
    const isOn = c.is('checked', 'selected', 'pressed');
    c.face(
      buttonOutline(c),
      isOn ? '#c7d7f2' : undefined,
      isOn ? c.accent : c.border,
      undefined,
      isOn ? 'dark' : 'norm',
    );
    return undefined;
  },
  checkbox(c) {
    const v = Math.min(c.h, BOX);
    // Centres the box: at a height of 0.3 it starts at (0.3 - 0.18) / 2 = 0.06.
    const y = (c.h - v) / 2;
    const box = rrect(0, y, v, v, 0.02);
    // "normal" is the state of a control for which none was set, so a new check box shows its
    // tick. Disabled ones fall to the other branch and stay empty.
    if (c.is('checked', 'normal')) {
      c.face(box, c.accent);
      c.add(wfCheckMark(0, y, v));
    } else {
      c.fill(box, WF_WHITE, c.border);
      // Here the dash and not the box takes the chosen fill. Its margins are equal: 0.22 + 0.56 +
      // 0.22 across and 0.42 + 0.16 + 0.42 down.
      if (c.is('indeterminate')) c.face(rect(0.22 * v, y + 0.42 * v, 0.56 * v, 0.16 * v), c.accent);
    }
    return label(c);
  },
  radio(c) {
    const v = Math.min(c.h, BOX);
    // Any state but "unchecked" shows the dot, so a disabled option button has one too, in the
    // muted accent.
    const isOff = c.is('unchecked');
    c.fill(circle(v / 2, c.h / 2, v / 2), WF_WHITE, isOff ? c.border : c.accent, isOff ? 0.75 : 1.25);
    if (!isOff) c.face(circle(v / 2, c.h / 2, 0.24 * v), c.accent);
    return label(c);
  },
  switch(c) {
    const { w, h } = c;
    // Unlike the option button, a disabled switch is shown as off.
    const isOn = !c.is('unchecked', 'disabled');
    const track = rrect(0, 0, w, h, h / 2);
    if (isOn) c.face(track, c.accent);
    else c.fill(track, '#c9ccd2');
    // The knob's centre is half the height from either end, where the rounded ends of the track
    // have their centres.
    c.fill(circle(isOn ? w - h / 2 : h / 2, h / 2, 0.38 * h), WF_WHITE);
    return c.beside;
  },
  textbox(c) {
    frame(c);
    return undefined;
  },
  password(c) {
    frame(c);
    // What is typed can be read.
    if (!c.hasText)
      c.fill(
        [0, 1, 2, 3, 4, 5].flatMap(k => circle(0.1 + 0.1 * k, c.h / 2, 0.025)),
        c.ink,
      );
    return undefined;
  },
  search(c) {
    const { w, h } = c;
    frame(c);
    // Starts just outside the lens: 0.035 right of and below its centre is about 0.049 away,
    // against a radius of 0.045.
    const handle = lineThrough([w - 0.125, h / 2 + 0.025], [w - 0.09, h / 2 + 0.06]);
    c.stroke([...circle(w - 0.16, h / 2 - 0.01, 0.045), ...handle], c.ink, 1);
    return textRect(0, 0, w - 0.22, h);
  },
  dropdown(c) {
    frame(c);
    c.fill(wfChevron(c.w - 0.12, c.h / 2, 0.045, 'down'), c.ink);
    return textRect(0, 0, c.w - 0.25, c.h);
  },
  combo(c) {
    const { w, h } = c;
    frame(c);
    // This divider is what sets the combo box apart from the plain drop-down; the arrow and the
    // text area are the same.
    c.stroke(lineThrough([w - 0.24, 0.03], [w - 0.24, h - 0.03]));
    c.fill(wfChevron(w - 0.12, h / 2, 0.045, 'down'), c.ink);
    return textRect(0, 0, w - 0.25, h);
  },
  spin(c) {
    const { w, h } = c;
    frame(c);
    c.stroke([...lineThrough([w - 0.2, 0], [w - 0.2, h]), ...lineThrough([w - 0.2, h / 2], [w, h / 2])]);
    const arrows = [...wfChevron(w - 0.1, 0.25 * h, 0.035, 'up'), ...wfChevron(w - 0.1, 0.75 * h, 0.035, 'down')];
    c.fill(arrows, c.ink);
    return textRect(0, 0, w - 0.2, h);
  },
  date(c) {
    const { w, h } = c;
    frame(c);
    const [left, right, top] = [w - 0.22, w - 0.06, h / 2 - 0.08];
    // Two short strokes that cross the top edge of the calendar, 0.02 above and below it.
    const rings = [left + 0.045, right - 0.045].flatMap(x => lineThrough([x, top - 0.02], [x, top + 0.02]));
    c.stroke(
      [...rrect(left, top, 0.16, 0.15, 0.02), ...lineThrough([left, top + 0.05], [right, top + 0.05]), ...rings],
      c.ink,
    );
    return textRect(0, 0, w - 0.26, h);
  },
  textarea(c) {
    const { w, h } = c;
    frame(c);
    c.fill(rect(w - 0.12, 0.03, 0.09, h - 0.06), WF_DISABLED_FACE);
    // The thumb is 0.07 wide in a track of 0.09, which leaves 0.01 on either side.
    c.fill(rrect(w - 0.11, 0.06, 0.07, 0.3 * h, 0.035), WF_MUTED);
    return textRect(0, 0, w - 0.14, h);
  },
  slider(c) {
    const { w, h } = c;
    // The position is a sample: "selected" moves the knob from 40% to 70%, and other states don't
    // change it.
    const x = (c.is('selected') ? 0.7 : 0.4) * w;
    c.fill(rrect(0, h / 2 - 0.02, w, 0.04, 0.02), '#d5d8de');
    c.face(rrect(0, h / 2 - 0.02, x, 0.04, 0.02), c.accent);
    c.fill(circle(x, h / 2, 0.08), WF_WHITE, c.accent, 1.25);
    return c.below;
  },
  vslider(c) {
    const { w, h } = c;
    // As y grows downwards, the filled part runs from the knob to the bottom: a knob at 0.6 * h
    // fills 40%, the same as in the horizontal slider, and one at 0.3 * h fills 70%.
    const y = (c.is('selected') ? 0.3 : 0.6) * h;
    c.fill(rrect(w / 2 - 0.02, 0, 0.04, h, 0.02), '#d5d8de');
    c.face(rrect(w / 2 - 0.02, y, 0.04, h - y, 0.02), c.accent);
    c.fill(circle(w / 2, y, 0.08), WF_WHITE, c.accent, 1.25);
    return c.beside;
  },
  progress(c) {
    const { w, h } = c;
    c.fill(rrect(0, 0, w, h, h / 2), '#e3e6ea');
    c.face(rrect(0, 0, (c.is('selected') ? 0.9 : 0.6) * w, h, h / 2), c.accent);
    return c.below;
  },
  hscroll(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, c.border);
    // Each arrow stands in the middle of a square with the bar's height as its side, and the thumb
    // starts at 1.3 * h, past the left square.
    c.fill([...wfChevron(h / 2, h / 2, 0.2 * h, 'left'), ...wfChevron(w - h / 2, h / 2, 0.2 * h, 'right')], c.ink);
    c.fill(rrect(1.3 * h, 0.2 * h, 0.3 * w, 0.6 * h, 0.3 * h), WF_MUTED);
    return c.below;
  },
  vscroll(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, c.border);
    c.fill([...wfChevron(w / 2, w / 2, 0.2 * w, 'up'), ...wfChevron(w / 2, h - w / 2, 0.2 * w, 'down')], c.ink);
    // The horizontal bar turned upright: the width now sets the thickness and the arrow squares,
    // the height only the thumb's length.
    c.fill(rrect(0.2 * w, 1.3 * w, 0.6 * w, 0.3 * h, 0.3 * w), WF_MUTED);
    return c.beside;
  },
  label(c) {
    c.ground();
    return undefined;
  },
  link(c) {
    c.ground();
    // The underline follows the typed text but stops at the box's edge; with nothing typed it
    // takes 60% of the width.
    const width = c.hasText ? Math.min(c.w, measuredWidth(c.typed, c.size)) : 0.6 * c.w;
    c.stroke(lineThrough([0, 0.78 * c.h], [width, 0.78 * c.h]), c.accent);
    return undefined;
  },
  tooltip(c) {
    const { w, h } = c;
    const bottom = 0.8 * h;
    // One outline with the pointer in it: it leaves the lower edge at 0.25, goes down to the tip
    // at 0.15 and straight back up. The text area ends at the same lower edge.
    c.face(polygon([0, 0], [w, 0], [w, bottom], [0.25, bottom], [0.15, h], [0.15, bottom], [0, bottom]));
    return textRect(0.05, 0, w - 0.05, bottom);
  },
  rating(c) {
    const { w, h } = c;
    // Five stars at steps of 1.1 sizes need 4 * 1.1 + 1 = 5.4 sizes, so a width of 1.08 allows 0.2
    // each, unless the height is less.
    const size = Math.min(h, w / 5.4);
    const star = (v: number) =>
      polygon(
        ...Array.from({ length: 10 }, (_, k): [number, number] => {
          // Ten corners, 36 degrees apart, start at the top because of the -90; even ones are the
          // points, odd ones the notches between them.
          const angle = ((-90 + 36 * k) * Math.PI) / 180;
          const r = (k % 2 ? 0.2 : 0.48) * size;
          return [size / 2 + 1.1 * size * v + r * Math.cos(angle), h / 2 + r * Math.sin(angle)];
        }),
      );
    c.face([0, 1, 2, 3].flatMap(star));
    // The fifth star is drawn apart from the others, so it stays grey when the rating is given
    // another fill.
    c.fill(star(4), '#dcdfe4');
    return c.below;
  },
};
