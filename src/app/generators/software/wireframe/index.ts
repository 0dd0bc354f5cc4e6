import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../../core/registries/generators.ts';
import type { GenParams, ResolvedGeom, Shape } from '../../../core/types/index.ts';
import { drawing, textRect } from '../../drawing.ts';
import { letterScale } from '../../letter-scale.ts';
import { enlarged } from '../../magnified.ts';
import { BARS } from './bars.ts';
import { Control, type DrawControl } from './control.ts';
import { DIALOGS } from './dialogs.ts';
import { FORM_CONTROLS } from './form-controls.ts';
import { LISTS } from './lists.ts';
import { WEB_BLOCKS } from './web-blocks.ts';

const { rect, P } = PATH_KIT;

const KINDS = new Map<string, DrawControl>(
  [FORM_CONTROLS, LISTS, BARS, DIALOGS, WEB_BLOCKS].flatMap(kinds => Object.entries(kinds)),
);

/** The sizes in inches below which a control is drawn smaller as a whole, so that all its parts stay inside. */
const LEAST: Readonly<Record<string, readonly [w: number, h: number]>> = {
  dialog: [2.1, 2],
  messageBox: [1.9, 1.4],
  errorDlg: [1.9, 1.4],
  confirm: [2, 1.4],
  propsDlg: [2.5, 2.35],
  settingsDlg: [2, 2],
  wizard: [2.7, 2.2],
  login: [1.4, 2.1],
  progressDlg: [1.4, 1.4],
  fileDlg: [2.3, 2.1],
  printDlg: [2.3, 2.1],
  aboutDlg: [1.6, 2.15],
  hero: [2.4, 1.8],
  footer: [3.2, 0.95],
  pricing: [2.7, 2],
  productTile: [1, 1.7],
  cookie: [2.2, 0.32],
  newsletter: [2.2, 0.9],
  comment: [1.2, 0.45],
  video: [1, 0.8],
  carousel: [0.8, 0.5],
  map: [0.6, 0.7],
  chartWidget: [0.8, 0.7],
  ribbon: [4, 0.85],
  statusbar: [1.8, 0.15],
  titlebar: [1.4, 0.2],
  toolbar: [0.4, 0.24],
  pagination: [2.2, 0.18],
  tabs: [0.9, 0.5],
};

/** The usual size of the letters in controls that have entries, in points: these are as large as somebody chose. */
const ENTRIES: Readonly<Record<string, number>> = {
  ...Object.fromEntries(Object.keys(LISTS).map(kind => [kind, 8])),
  ribbon: 7,
  pricing: 9,
};

/** How many times larger a control is drawn for its letters; what is typed on a group box has its own size. */
const lettersOf = (shape: Shape, kind: string): number =>
  kind !== 'group' && Object.hasOwn(ENTRIES, kind) ? letterScale(shape, ENTRIES[kind]!) : 1;

function drawControl(shape: Shape, w: number, h: number, { kind, state }: GenParams): ResolvedGeom {
  const control = new Control(shape, String(kind), w, h, state);
  const draw = KINDS.get(control.kind);
  if (!draw) control.face(rect(0, 0, w, h), undefined, control.border);
  const text = draw?.(control) ?? textRect(0, 0, w, h);
  // Nothing to see, but a control is taken hold of anywhere in its box.
  const area = P(rect(0, 0, w, h), 'none', true, false);
  const drawn = drawing([...control.paths, area], text, undefined, control.items);
  const ink = control.typedInk;
  return ink ? { ...drawn, ink } : drawn;
}

ADAPTABLE.add('wfCtl');
GENERATORS.wfCtl = (shape, w, h, params) => {
  const kind = String(params.kind);
  const [leastW, leastH] = (Object.hasOwn(LEAST, kind) && LEAST[kind]) || [0, 0];
  const letters = lettersOf(shape, kind);
  const scale = Math.max(0.01, leastW ? Math.min(letters, w / leastW, h / leastH) : letters);
  return enlarged((w, h) => drawControl(shape, w, h, params), scale, w, h);
};
