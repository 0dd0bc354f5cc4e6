/*
 * Builds the parts of a transit map: coloured lines, stations to put on them, and badges or icons
 * for other services. Lines and stations each have a helper that holds the common look and lets an
 * entry replace parts of it. Station names stand below the shape, whereas badges carry their text
 * inside. The shared styles are spread into new objects and never changed in place.
 */
import { iconGeometry } from '../../../core/catalogue/icon.ts';
import {
  type MasterOptions,
  makeLineMaster,
  makeMaster,
  pathGeom,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Geom, LineStyle, Master, Style } from '../../../core/types/index.ts';
import { iconStyle, keywords } from '../master-parts.ts';
import { planRoundRect } from './figures.ts';

/**
 * `line` is merged into the defaults field by field, so the rail line can set weight and pattern
 * and keep its colour and round caps. `options` replaces whole entries instead: a `style` passed
 * there would drop the colour. The curved line passes an empty `line` just to reach `options`.
 */
const transitLine = (key: string, name: string, color: string, line?: LineStyle, options?: MasterOptions): Master =>
  makeLineMaster(`transit.${key}`, name, 2, {
    kw: keywords('metro transit subway line map route', name),
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color, weight: 4, cap: 'round', beginArrow: 0, endArrow: 0, rounding: 0.12, ...line } },
    ...options,
  });

/** Names stand below and grow downwards. */
const BELOW: Style['block'] = { vAlign: 'top', marginT: 0 };

/**
 * Variants spread this and replace whole parts, so a new `line` or `char` must repeat the values
 * it wants to keep.
 */
const STATION_STYLE: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: { color: '#1f1f1f', weight: 1.5 },
  char: { size: 8, color: '@dk1' },
  block: BELOW,
};

/**
 * The text box is given in fractions of the shape. It starts at 1.1, just below the lower edge,
 * and runs from -1 to 2 across, three widths centred on the shape: 0.6 inches for a station of
 * 0.2, which leaves room for a name.
 */
const transitStation = (key: string, name: string, geom: Geom, w: number, h: number, options: MasterOptions): Master =>
  makeMaster(`transit.${key}`, name, geom, w, h, {
    kw: keywords('metro transit station stop map', name),
    style: STATION_STYLE,
    textRect: [-1, 1.1, 2, 2.2],
    ...options,
  });

/**
 * White letters on a filled ground without outline. The accessible station takes the fill and
 * margins from here but replaces `line` and `char`, so its sign isn't set bold.
 */
const badge = (color: string, size: number): Style => ({
  fill: { type: 'solid', color },
  line: { pattern: 0 },
  char: { size, bold: true, color: '#ffffff' },
  block: { marginL: 0, marginR: 0, marginT: 0, marginB: 0 },
});

/**
 * Made once and shared by the bus stop and the park and ride badge. The corner is a fifth of the
 * side, so 0.06 inches at their size of 0.3.
 */
const BADGE = pathGeom(20, 20, planRoundRect(0, 0, 20, 20, 4));

/**
 * An `adj` of 50000 rounds the corners by half the shorter side, which makes the interchange and
 * the line label pills: the interchange, 0.2 high, gets ends of radius 0.1. The accessible station
 * sets its text box back to the whole shape, because its sign belongs inside and not below like a
 * name.
 */
export const metroAndTransportation = (): Master[] => [
  transitLine('red', 'Red Line', '#d63b2f'),
  transitLine('blue', 'Blue Line', '#2f6fd6'),
  transitLine('green', 'Green Line', '#2e9e48'),
  transitLine('orange', 'Orange Line', '#f08a24'),
  transitLine('purple', 'Purple Line', '#7a3fb1'),
  transitLine('yellow', 'Yellow Line', '#e6b800'),
  transitLine('rail', 'Rail Line', '#404040', { weight: 2, pattern: 9 }),
  transitLine('ferry', 'Ferry Route', '#2f6fd6', { weight: 1.5, pattern: 2 }),
  transitLine('curved', 'Curved Line', '#0e8a8f', {}, { conn: { route: 'curved', dynamic: true } }),
  transitLine('transfer', 'Walking Transfer', '#7f7f7f', { weight: 1.5, pattern: 3 }),
  transitStation('station', 'Station', presetGeom('ellipse'), 0.2, 0.2, { text: 'Station' }),
  transitStation('interchange', 'Interchange', presetGeom('roundRect'), 0.45, 0.2, {
    text: 'Interchange',
    adj: { adj: 50000 },
  }),
  transitStation('terminus', 'Terminus', presetGeom('rect'), 0.12, 0.3, {
    text: 'End',
    style: { ...STATION_STYLE, fill: { type: 'solid', color: '#1f1f1f' }, line: { color: '#1f1f1f', weight: 1 } },
  }),
  transitStation('closed', 'Closed Station', presetGeom('ellipse'), 0.2, 0.2, {
    text: 'Closed',
    style: {
      ...STATION_STYLE,
      line: { color: '#7f7f7f', weight: 1.5, pattern: 2 },
      char: { size: 8, color: '#7f7f7f', italic: true },
    },
  }),
  transitStation('accessible', 'Accessible Station', presetGeom('ellipse'), 0.24, 0.24, {
    text: '♿',
    textRect: [0, 0, 1, 1],
    style: { ...badge('#2f6fd6', 8), line: { color: '#ffffff', weight: 1 }, char: { size: 8, color: '#ffffff' } },
  }),
  makeMaster('transit.label', 'Line Label', presetGeom('roundRect'), 0.6, 0.22, {
    kw: 'metro line name label badge',
    adj: { adj: 50000 },
    text: 'Line 1',
    style: badge('#d63b2f', 8),
  }),
  makeMaster('transit.bus', 'Bus Stop', BADGE, 0.3, 0.3, {
    kw: 'bus stop transit',
    text: 'BUS',
    style: badge('#2e9e48', 6),
  }),
  makeMaster('transit.airport', 'Airport', iconGeometry('Plane'), 0.4, 0.4, {
    kw: 'airport flights transit',
    style: iconStyle('@dk1', 8),
  }),
  makeMaster('transit.parkRide', 'Park and Ride', BADGE, 0.3, 0.3, {
    kw: 'park and ride parking transit',
    text: 'P+R',
    style: badge('#2f6fd6', 6),
  }),
  makeMaster('transit.bike', 'Bike Share', iconGeometry('Bike'), 0.4, 0.4, {
    kw: 'bike share bicycle transit',
    style: iconStyle('#2e9e48', 8),
  }),
];
