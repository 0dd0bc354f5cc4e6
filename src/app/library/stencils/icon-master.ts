import { iconGeometry } from '../../core/catalogue/icon.ts';
import { makeMaster } from '../../core/catalogue/master.ts';
import type { DataField, Master } from '../../core/types/index.ts';

/**
 * Makes masters that draw one line icon with their text below: gives a function of the icon's name, the master's name
 * and further search words.
 */
export const iconMasters =
  (prefix: string, words: string, data?: () => DataField[]) =>
  (icon: string, name: string, further = ''): Master =>
    makeMaster(`${prefix}.${icon}`, name, iconGeometry(icon), 0.75, 0.75, {
      kw: [words, further, name.toLowerCase()].filter(Boolean).join(' '),
      style: {
        fill: { type: 'none' },
        line: { color: '@var', weight: 1 },
        char: { size: 9 },
        block: { vAlign: 'top' },
      },
      conns: 'sides',
      beh: { keepAspect: true },
      ...(data && { data: data() }),
    });
