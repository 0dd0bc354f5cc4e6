import { type MasterOptions, makeLineMaster } from '../../../core/catalogue/master.ts';
import type { LineStyle, Master } from '../../../core/types/index.ts';

/** Search words of a stencil, those of one of its masters and that master's name. */
export const keywords = (words: string, name: string, further = ''): string =>
  [words, further, name.toLowerCase()].filter(Boolean).join(' ');

/** A connector with the thin dark line and the arrow that process diagrams share, unless `line` says otherwise. */
export const flowLine = (id: string, name: string, kw: string, line?: LineStyle, options?: MasterOptions): Master =>
  makeLineMaster(id, name, 1.5, {
    kw,
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color: '@dk1', weight: 0.75, endArrow: 4, ...line }, char: { size: 8 } },
    ...options,
  });
