/*
 * Draws the dialog windows of a wireframe. BODIES has a function for the inside of each kind, and
 * the wrapper at the end puts the common window around it: frame, title strip and closing cross.
 * The text typed on the shape becomes the title, while the texts inside are fixed samples. Several
 * kinds share one body, which tells them apart by the control's kind. Buttons hang from the bottom
 * edge and rows count from the top, so low dialogs leave out rows that come too far down.
 */
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { textRect } from '../../drawing.ts';
import type { Control, DrawControl } from './control.ts';
import {
  circle,
  cross,
  lineThrough,
  WF_ACCENT,
  WF_BORDER,
  WF_DISABLED_FACE,
  WF_TEXT,
  WF_WHITE,
  wfListLines,
} from './kit.ts';

const { rect, rrect } = PATH_KIT;

/** The button that Enter presses is the coloured one. */
function button(c: Control, x: number, label: string, isDefault = false): void {
  // The button's top is 0.4 above the bottom edge and it is 0.28 high, which leaves a margin of
  // 0.12.
  c.fill(rrect(x, c.h - 0.4, 0.75, 0.28, 0.04), isDefault ? WF_ACCENT : '#f7f8fa', isDefault ? '' : WF_BORDER);
  c.text(x, c.h - 0.4, 0.75, 0.28, label, 8, { align: 'center', color: isDefault ? WF_WHITE : WF_TEXT });
}

/**
 * With a width of 0.75 the first button ends at w - 1 and the second starts at w - 0.9, so they
 * stand 0.1 apart.
 */
function okAndCancel(c: Control, ok = 'OK'): void {
  button(c, c.w - 1.75, ok, true);
  button(c, c.w - 0.9, 'Cancel');
}

const field = (c: Control, x: number, y: number, w: number, h: number) => c.fill(rect(x, y, w, h), WF_WHITE, WF_BORDER);

/**
 * Colour of the disc for each kind that has message as its body; a further kind there needs an
 * entry here, as the lookup takes it for granted.
 */
const MESSAGES: Record<string, string> = { messageBox: '#e1a34d', confirm: WF_ACCENT, errorDlg: '#d63b2f' };

function message(c: Control): void {
  c.fill(circle(0.4, 0.72, 0.18), MESSAGES[c.kind]!);
  // An exclamation mark in one path: the bar, 0.03 wide from 0.385, and the dot share the disc's
  // centre line at 0.4.
  c.fill([...rect(0.385, 0.61, 0.03, 0.14), ...circle(0.4, 0.81, 0.02)], WF_WHITE);
  c.add(wfListLines(0.75, 0.6, c.w - 1, 3, 0.14));
  // Only a question needs a way to decline; the other kinds have just the default button.
  if (c.kind === 'confirm') okAndCancel(c);
  else button(c, c.w - 0.9, 'OK', true);
}

function fields(c: Control): void {
  const hasTabs = c.kind === 'propsDlg';
  if (hasTabs) {
    for (const [i, text] of ['General', 'Details', 'Security'].entries()) {
      const x = 0.12 + 0.75 * i;
      c.fill(rect(x, 0.42, 0.72, 0.24), i ? WF_DISABLED_FACE : WF_WHITE, WF_BORDER);
      c.text(x, 0.42, 0.72, 0.24, text, 7, { align: 'center' });
    }
  }
  for (const [i, text] of ['Name', 'Type', 'Value'].entries()) {
    // Rows start at 0.55, or at 0.85 below the tabs, and follow at steps of 0.36.
    const y = 0.3 + (hasTabs ? 0.55 : 0.25) + 0.36 * i;
    // Keeps rows away from the foot with the buttons. At a height of 1.8 with tabs the limit is
    // 1.2, so the row at 0.85 stays and the one at 1.21 ends the loop.
    if (y > c.h - 0.6) break;
    c.text(0.15, y, 1, 0.24, text);
    field(c, 1.1, y, c.w - 1.3, 0.24);
  }
  okAndCancel(c);
}

function files(c: Control): void {
  const { w, h } = c;
  const isPrint = c.kind === 'printDlg';
  const pane = 0.28 * w;
  c.fill(rect(0.12, 0.42, pane, h - 1), '#f7f8fa', WF_BORDER);
  // The right pane starts 0.08 after the left one, and its width is chosen to end at 0.28 * w +
  // 0.2 + 0.72 * w - 0.32 = w - 0.12, the same margin as on the left.
  c.fill(rect(pane + 0.2, 0.42, 0.72 * w - 0.32, h - 1), WF_WHITE, WF_BORDER);
  c.add(wfListLines(0.24, 0.58, pane - 0.24, 4, 0.2));
  const rows = isPrint
    ? ['Printer', 'Copies', 'Pages', 'Color', 'Paper']
    : [1, 2, 3, 4, 5].map(number => `Document ${number}`);
  for (const [i, text] of rows.entries()) {
    const y = 0.22 * i;
    // At a height of 2 the limit is 1.35, which four rows meet; the fifth, at 0.5 + 0.88, is left
    // out.
    if (0.5 + y > h - 0.65) break;
    c.fill(rect(pane + 0.3, 0.52 + y, 0.12, 0.1), isPrint ? '#c9d6ea' : '#f5c76a');
    c.text(pane + 0.48, 0.47 + y, 1.6, 0.2, text, 7);
  }
  okAndCancel(c, isPrint ? 'Print' : 'Open');
}

const BODIES: Record<string, (c: Control) => void> = {
  messageBox: message,
  confirm: message,
  errorDlg: message,
  dialog: fields,
  settingsDlg(c) {
    for (const [i, text] of ['Notifications', 'Updates', 'Sounds'].entries()) {
      const y = 0.55 + 0.36 * i;
      if (y > c.h - 0.6) break;
      const isOn = i < 2;
      const left = c.w - 0.6;
      c.text(0.15, y, c.w - 0.9, 0.24, text);
      c.fill(rrect(left, y + 0.02, 0.4, 0.2, 0.1), isOn ? WF_ACCENT : '#c9ccd2');
      // The knob stands 0.1 from one end of the track, which is 0.4 wide: at 0.3 when on, at 0.1
      // when off.
      c.fill(circle(left + (isOn ? 0.3 : 0.1), y + 0.12, 0.075), WF_WHITE);
    }
    okAndCancel(c);
  },
  propsDlg: fields,
  wizard(c) {
    const { w, h } = c;
    const panel = 0.28 * w;
    // The panel ends at 0.3 + h - 0.85 = h - 0.55, exactly on the line above the buttons; change
    // both together.
    c.fill(rect(0, 0.3, panel, h - 0.85), '#eef3fb');
    for (const step of [1, 2, 3, 4]) {
      const isCurrent = step === 2;
      c.text(0.12, 0.17 + 0.28 * step, panel - 0.15, 0.24, `${step}. Step ${step}`, 8, {
        bold: isCurrent,
        ...(isCurrent && { color: WF_ACCENT }),
      });
    }
    c.add(wfListLines(panel + 0.2, 0.55, 0.6 * w, 4, 0.16));
    c.stroke(lineThrough([0, h - 0.55], [w, h - 0.55]), '#c9ccd2');
    // Three buttons need closer spacing than okAndCancel has: steps of 0.83 leave gaps of 0.08.
    button(c, w - 2.55, '< Back');
    button(c, w - 1.72, 'Next >', true);
    button(c, w - 0.89, 'Cancel');
  },
  // Everything here has a fixed distance from the top, the sign-in button included, as it belongs
  // to the fields and not to the foot of the window.
  login(c) {
    const { w } = c;
    for (const [i, text] of ['User name', 'Password'].entries()) {
      const y = 0.45 + 0.5 * i;
      c.text(0.2, y, w - 0.4, 0.18, text);
      field(c, 0.2, y + 0.2, w - 0.4, 0.26);
    }
    c.fill(rrect(0.2, 1.65, w - 0.4, 0.3, 0.04), WF_ACCENT);
    c.text(0.2, 1.65, w - 0.4, 0.3, 'Sign in', 9, { align: 'center', bold: true, color: WF_WHITE });
  },
  progressDlg(c) {
    const width = c.w - 0.4;
    c.add(wfListLines(0.2, 0.6, width, 1, 0.14));
    c.fill(rrect(0.2, 0.75, width, 0.14, 0.07), '#e3e6ea');
    c.fill(rrect(0.2, 0.75, 0.55 * width, 0.14, 0.07), WF_ACCENT);
    button(c, c.w - 0.9, 'Cancel');
  },
  fileDlg: files,
  printDlg: files,
  aboutDlg(c) {
    const { w } = c;
    c.fill(rrect(w / 2 - 0.3, 0.5, 0.6, 0.6, 0.1), WF_ACCENT);
    c.text(0, 1.2, w, 0.24, 'Application Name', 10, { align: 'center', bold: true });
    c.text(0, 1.42, w, 0.2, 'Version 1.0', 8, { align: 'center', color: '#666666' });
    // Half of the button's width of 0.75 is taken off to centre it.
    button(c, w / 2 - 0.375, 'OK', true);
  },
};

/**
 * The title strip has to come after the face, which covers the whole window, and the cross comes
 * last so that no body hides it. The returned rectangle is the strip without the cross's corner,
 * so a long title keeps clear of it.
 */
const dialog =
  (drawBody: (c: Control) => void): DrawControl =>
  c => {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, '#5c6370');
    c.fill(rect(0, 0, w, 0.3), '#eef0f3', '#5c6370');
    drawBody(c);
    c.stroke(cross(w - 0.15, 0.15, 0.05), '#5c6370', 1);
    return textRect(0.12, 0, w - 0.35, 0.3);
  };

/**
 * Each body is wrapped here, so a new kind needs just an entry in BODIES and must not draw the
 * frame itself.
 */
export const DIALOGS: Record<string, DrawControl> = Object.fromEntries(
  Object.entries(BODIES).map(([kind, drawBody]) => [kind, dialog(drawBody)]),
);
