import { parsePath } from '../geometry/path.ts';
import type {
  DataField,
  DataType,
  GenGeom,
  GenParams,
  Geom,
  Master,
  PathGeom,
  PathSpec,
  PresetGeom,
  Segment,
  Style,
} from '../types/index.ts';

export { SIDE_CONNECTIONS } from '../presets/path-kit.ts';

/** Every field of a master, and `kw` for its search words. */
export type MasterOptions = Partial<Master> & { kw?: string };

/** The options come last: a recipe for a family of masters may pass anything that one of them changes. */
export function makeMaster(
  id: string,
  name: string,
  geom: Geom,
  w: number,
  h: number,
  { kw, ...options }: MasterOptions = {},
): Master {
  return { id, name, kind: 'shape', w, h, geom, ...(kw === undefined ? {} : { keywords: kw }), ...options };
}

/** A line or connector from left to right; dynamic connectors are routed again when something moves. */
export const makeLineMaster = (id: string, name: string, length: number, options: MasterOptions): Master =>
  makeMaster(id, name, { t: 'none' }, length, 0, {
    kind: 'line',
    begin: { x: 0, y: 0 },
    end: { x: 1, y: 0 },
    ...options,
  });

export const presetGeom = (name: string): PresetGeom => ({ t: 'preset', p: name });

export const genGeom = (name: string, params?: GenParams): GenGeom => ({
  t: 'gen',
  g: name,
  ...(params && { p: params }),
});

export type PathSource = string | { d: string; fill?: boolean; stroke?: boolean; tone?: PathSpec['tone'] };

/** Path geometry from SVG path data drawn on a grid. A path that ends with a close is filled unless it says otherwise. */
export function pathGeom(gridW: number, gridH: number, ...sources: PathSource[]): PathGeom {
  const toBox = (segment: Segment): Segment =>
    segment.map((value, i) => (i === 0 ? value : value / (i % 2 ? gridW : gridH))) as Segment;
  return {
    t: 'path',
    paths: sources.map(source => {
      const { d, fill, ...rest } = typeof source === 'string' ? { d: source } : source;
      return { segs: parsePath(d).map(toBox), fill: fill ?? /z\s*$/i.test(d), ...rest };
    }),
  };
}

export const makeDataField = (
  key: string,
  label: string,
  type: DataType = 'string',
  value = '',
  format?: string,
): DataField => ({ key, label, type, value, ...(format === undefined ? {} : { format }) });

export const TEXT_ONLY_STYLE: Style = {
  fill: { type: 'none' },
  line: { pattern: 0 },
  char: { color: '@dk1' },
};

/** The shape data of a flowchart step, a fresh list for each master. */
export const FLOWCHART_DATA = (): DataField[] => [
  makeDataField('Cost', 'Cost', 'currency'),
  makeDataField('ProcessNumber', 'Process Number', 'number'),
  makeDataField('Owner', 'Owner'),
  makeDataField('Function', 'Function'),
  makeDataField('StartDate', 'Start Date', 'date'),
  makeDataField('EndDate', 'End Date', 'date'),
  makeDataField('Status', 'Status', 'list', '', 'Not Started;In Progress;Completed;Deferred;Waiting on Input'),
];
