/*
 * Lists cubicle panels, whole workstations and their furniture. A workstation is one master made
 * of several paths: the panels around it, 2 thick, then the desk surfaces set inside them and a
 * rounded seat. `onDesk` gives it a text box over the rear desk, so its label keeps clear of the
 * seat.
 */
import type { MasterOptions } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { outlineOnly, planRect, planRoundRect } from './figures.ts';
import { DASHED_CABINET_STYLE, planMasterFactory, planStyle } from './recipes.ts';

const cubicle = planMasterFactory('cube', 'cubicle office workstation panel furniture space planning');

/** Text stands on the desk along the back, which is so deep. */
const onDesk = (size: number, depth: number): MasterOptions => ({
  textRect: [2 / size, 2 / size, 1 - 2 / size, depth / size],
});

/**
 * Shared by the three panels; the post has a darker gray of its own.
 */
const PANEL_STYLE = planStyle('#d9d9d9');

/**
 * The second argument of `onDesk` is where the rear desk ends, panel included, not the desk's own
 * depth: 2 + 28 gives 30 for the straight workstation and 2 + 26 gives 28 for the others. With 72
 * and 30 the text box runs from 0.028 to 0.972 across and from 0.028 to 0.417 down.
 */
export const cubicles = (): Master[] => [
  cubicle('panel', 'Panel', 60, 2, [planRect(0, 0, 60, 2)], { style: PANEL_STYLE }),
  cubicle('panel48', 'Panel, 48 in', 48, 2, [planRect(0, 0, 48, 2)], { style: PANEL_STYLE }),
  cubicle('cornerPanel', 'Corner Panel', 30, 30, ['M0 0H30V2H2V30H0Z'], { style: PANEL_STYLE }),
  cubicle('post', 'Panel Post', 2, 2, [planRect(0, 0, 2, 2)], { style: planStyle('#7f7f7f') }),
  cubicle(
    'straight',
    'Straight Workstation',
    72,
    72,
    ['M0 0H72V2H2V72H0Z', 'M70 0H72V40H70Z', planRect(2, 2, 68, 28), planRoundRect(26, 40, 22, 22, 6)],
    onDesk(72, 30),
  ),
  cubicle(
    'lShape',
    'L-Shaped Workstation',
    72,
    72,
    ['M0 0H72V2H2V72H0Z', planRect(2, 2, 68, 26), planRect(2, 28, 26, 42), planRoundRect(36, 38, 22, 22, 6)],
    onDesk(72, 28),
  ),
  cubicle(
    'uShape',
    'U-Shaped Workstation',
    96,
    96,
    [
      'M0 0H96V96H94V2H2V96H0Z',
      planRect(2, 2, 92, 26),
      planRect(2, 28, 26, 66),
      planRect(68, 28, 26, 66),
      planRoundRect(38, 50, 22, 22, 6),
    ],
    onDesk(96, 28),
  ),
  cubicle('pedestal', 'Pedestal', 15, 22, [planRect(0, 0, 15, 22), 'M0 7H15M0 14H15']),
  cubicle('overhead', 'Overhead Storage', 60, 15, [outlineOnly(planRect(0, 0, 60, 15))], {
    style: DASHED_CABINET_STYLE,
  }),
  cubicle('lateral', 'Lateral File', 36, 18, [planRect(0, 0, 36, 18), 'M0 4H36']),
  cubicle('benching', 'Benching Desk', 120, 60, [planRect(0, 0, 120, 60), 'M0 30H120M60 0V60']),
  cubicle('hoteling', 'Hoteling Desk', 60, 48, [planRect(0, 0, 60, 30), planRoundRect(20, 30, 20, 18, 5)]),
];
