import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../../core/registries/generators.ts';
import { drawing, textRect } from '../../drawing.ts';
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

ADAPTABLE.add('wfCtl');
GENERATORS.wfCtl = (shape, w, h, { kind, state }) => {
  const control = new Control(shape, String(kind), w, h, state);
  const draw = KINDS.get(control.kind);
  if (!draw) control.face(rect(0, 0, w, h), undefined, control.border);
  const text = draw?.(control) ?? textRect(0, 0, w, h);
  // Nothing to see, but a control is taken hold of anywhere in its box.
  const area = P(rect(0, 0, w, h), 'none', true, false);
  return drawing([...control.paths, area], text, undefined, control.items);
};
