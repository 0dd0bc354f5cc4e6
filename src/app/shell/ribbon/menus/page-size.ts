/*
 * Lists the offered paper sizes with their measures in the units of the page, and marks the one in
 * use. Sizes come from the PAPER table in inches, and two further entries follow them.
 */
import { isSameRect } from '../../../core/geometry/rect.ts';
import { isMetric } from '../../../core/model/page-scale.ts';
import { PAPER, sheetSize } from '../../../core/model/paper.ts';
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { unitOf } from '../../../core/view/units.ts';
import { SEP } from '../controls.ts';

/**
 * This only filters: the order in the menu is that of PAPER, and a name that PAPER lacks does not
 * appear.
 */
const OFFERED = new Set(
  'Letter,Legal,Tabloid,Ledger,Executive,Statement,ANSI C,ANSI D,Arch C,Arch D,A5,A4,A3,B5,B4'.split(','),
);

const sizeText = ([w, h]: readonly [number, number]): string =>
  isMetric(unitOf(store.docPage).id) ? `${Math.round(w * 25.4)} mm x ${Math.round(h * 25.4)} mm` : `${w}" x ${h}"`;

/** The paper of the page, by its name or, where it has none, by its size. */
function isCurrent(name: string, [w, h]: readonly [number, number]): boolean {
  const { print, ...page } = store.docPage;
  if (print?.paper) return print.paper === name;
  // The sheet is compared in the orientation of the page, within 0.01, and only if no paper name
  // is stored.
  return isSameRect({ x: 0, y: 0, ...sheetSize(w, h, page.w > page.h) }, { x: 0, y: 0, w: page.w, h: page.h }, 0.01);
}

export const pageSizeMenu = (): MenuItem[] => [
  ...Object.entries(PAPER)
    .filter(([name]) => OFFERED.has(name))
    .map(([name, size]) => ({
      label: name,
      icon: '',
      keys: sizeText(size),
      cmd: 'pageSize',
      arg: name,
      checked: () => isCurrent(name, size),
    })),
  SEP,
  { label: 'Fit to Drawing', icon: 'scan', cmd: 'fitToDrawing' },
  { label: 'More Page Sizes...', cmd: 'pageSetup', arg: 'size' },
];
