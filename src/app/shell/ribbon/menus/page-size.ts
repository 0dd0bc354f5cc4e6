import { PAPER } from '../../../core/model/paper.ts';
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { SEP } from '../controls.ts';

const OFFERED = new Set(
  'Letter,Legal,Tabloid,Ledger,Executive,Statement,ANSI C,ANSI D,Arch C,Arch D,A5,A4,A3,B5,B4'.split(','),
);

const sizeText = ([w, h]: readonly [number, number]): string =>
  store.docPage.units === 'mm' ? `${Math.round(w * 25.4)} mm x ${Math.round(h * 25.4)} mm` : `${w}" x ${h}"`;

export const pageSizeMenu = (): MenuItem[] => [
  ...Object.entries(PAPER)
    .filter(([name]) => OFFERED.has(name))
    .map(([name, size]) => ({ label: name, icon: '', keys: sizeText(size), cmd: 'pageSize', arg: name })),
  SEP,
  { label: 'Fit to Drawing', icon: 'scan', cmd: 'fitToDrawing' },
  { label: 'More Page Sizes...', cmd: 'pageSetup', arg: 'size' },
];
