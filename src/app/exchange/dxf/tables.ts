import { rgbHex } from '../../lib/color.ts';
import { aciColor } from './colors.ts';
import type { DxfObject, Groups } from './groups.ts';
import type { DxfLayer } from './model.ts';
import { unescaped } from './text-codes.ts';

/** The sections of a file by name, each with the groups from one up to another. */
export function sectionsOf(groups: Groups): Map<string, { from: number; to: number }> {
  const sections = new Map<string, { from: number; to: number }>();
  const { codes, count } = groups;
  for (let i = 0; i < count; i++) {
    if (codes[i] !== 0 || !groups.is(i, 0, 'SECTION')) continue;
    const name = i + 1 < count ? groups.string(i + 1) : '';
    const from = i + 2;
    for (i = from; i < count && !(codes[i] === 0 && groups.is(i, 0, 'ENDSEC')); ) i++;
    sections.set(name, { from, to: Math.min(i, count) });
  }
  return sections;
}

/** The settings in the header: the value of a code of a variable. */
export function headerOf(groups: Groups, { from, to } = { from: 0, to: 0 }) {
  const places = new Map<string, number>();
  for (let i = from; i < to; i++) if (groups.codes[i] === 9) places.set(groups.string(i), i + 1);
  const find = (name: string, code: number) => {
    for (let i = places.get(name) ?? to; i < to && groups.codes[i] !== 9; i++) if (groups.codes[i] === code) return i;
    return -1;
  };
  return {
    num(name: string, code: number, missing: number): number {
      const i = find(name, code);
      const value = i < 0 ? missing : groups.number(i);
      return Number.isFinite(value) ? value : missing;
    },
    first(name: string): string {
      const i = places.get(name);
      return i !== undefined && i < to ? groups.string(i) : '';
    },
  };
}

/** Red, green and blue in one number, red in the highest byte. */
export const trueColor = (value: number): string => rgbHex((value >> 16) & 255, (value >> 8) & 255, value & 255);

const FONTS: readonly (readonly [start: string, family: string])[] = [
  ['times', 'Times New Roman'],
  ['cour', 'Courier New'],
  ['calibri', 'Calibri'],
  ['verdana', 'Verdana'],
  ['tahoma', 'Tahoma'],
  ['segoe', 'Segoe UI'],
  ['consol', 'Consolas'],
];

function fontOf(file: string): string {
  const name = file.toLowerCase().replace(/^.*[\\/]/, '');
  return FONTS.find(([start]) => name.startsWith(start))?.[1] ?? 'Arial';
}

/** The layers, linetypes and text styles of a drawing, each found by its name in any letters. */
export class Tables {
  readonly ltypes = new Map<string, number[]>();
  private readonly fonts = new Map<string, string>();
  private readonly byName = new Map<string, DxfLayer>();
  /** By the name as it was written, which saves the change of letters for every entity. */
  private readonly asWritten = new Map<string, DxfLayer>();

  constructor(entries: Iterable<DxfObject>) {
    for (const entry of entries) {
      if (entry.type === 'LAYER') this.addLayer(entry);
      else if (entry.type === 'LTYPE') this.ltypes.set(entry.text(2).toUpperCase(), entry.numbers(49));
      else if (entry.type === 'STYLE') this.fonts.set(entry.text(2).toUpperCase(), fontOf(entry.text(3)));
    }
    this.layer('0');
  }

  get layers(): DxfLayer[] {
    return [...this.byName.values()];
  }

  font(style: string): string | undefined {
    return this.fonts.get(style.toUpperCase());
  }

  /** The layer of a name, which is made when the tables lack it. */
  layer(written: string): DxfLayer {
    const known = this.asWritten.get(written);
    if (known) return known;
    const name = unescaped(written);
    const layer = this.byName.get(name.toUpperCase()) ?? {
      name,
      color: '#000000',
      on: true,
      frozen: false,
      locked: false,
      lt: 'CONTINUOUS',
      lw: -3,
      plot: true,
    };
    this.byName.set(name.toUpperCase(), layer);
    this.asWritten.set(written, layer);
    return layer;
  }

  private addLayer(entry: DxfObject): void {
    const name = unescaped(entry.text(2, '0'));
    const index = entry.num(62, 7);
    const flags = entry.num(70);
    this.byName.set(name.toUpperCase(), {
      name,
      color: entry.has(420) ? trueColor(entry.num(420)) : aciColor(index),
      on: index >= 0,
      frozen: Boolean(flags & 1),
      locked: Boolean(flags & 4),
      lt: entry.text(6, 'CONTINUOUS').toUpperCase(),
      lw: entry.num(370, -3),
      plot: entry.num(290, 1) !== 0,
    });
  }
}
