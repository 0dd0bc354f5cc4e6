import { clamp } from '../../core/geometry/rect.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** Layouts of a map, with their names. */
export const LAYOUTS = [
  ['compact', 'Compact tree'],
  ['tree-tb', 'Tree, top to bottom'],
  ['tree-lr', 'Tree, left to right'],
  ['radial', 'Radial'],
] as const;

export interface SiteMapOptions {
  url: string;
  /** How many links lead from the first page to the furthest, at most. */
  levels: number;
  maxLinks: number;
  /** Also show other sites and email addresses. */
  external: boolean;
  /** Also show what is no page. */
  files: boolean;
  layout: (typeof LAYOUTS)[number][0];
}

const SITE_MAP_DEFAULTS: Readonly<SiteMapOptions> = {
  url: '',
  levels: 3,
  maxLinks: 300,
  external: false,
  files: true,
  layout: 'compact',
};

const whole = (value: unknown, from: number, to: number, otherwise: number): number => {
  const number = Math.round(Number(value ?? Number.NaN));
  return Number.isNaN(number) ? otherwise : clamp(number, from, to);
};

/** Options from a drawing or a macro, within their bounds. */
export function siteMapOptions(value: unknown): SiteMapOptions {
  const given = isRecord(value) ? value : {};
  const { url, external, files, layout } = { ...SITE_MAP_DEFAULTS, ...given };
  return {
    url: typeof url === 'string' ? url.trim() : '',
    levels: whole(given.levels ?? SITE_MAP_DEFAULTS.levels, 1, 10, 1),
    maxLinks: whole(given.maxLinks, 1, 5000, SITE_MAP_DEFAULTS.maxLinks),
    external: external === true,
    files: files !== false,
    layout: LAYOUTS.find(([id]) => id === layout)?.[0] ?? SITE_MAP_DEFAULTS.layout,
  };
}
