/*
 * Builds the masters of site plans and maps from four sources: paths on a grid, preset shapes, the
 * parking generator and icons. Unlike masters from a factory with a divisor, these state their
 * size on the page directly, apart from the grid the figure is drawn on. The helpers add the
 * `site.` prefix and the search words; entries that call `makeMaster` themselves must do both on
 * their own.
 */
import { iconGeometry } from '../../../core/catalogue/icon.ts';
import {
  genGeom,
  type MasterOptions,
  makeMaster,
  type PathSource,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { ColorRef, Master, Style } from '../../../core/types/index.ts';
import { iconStyle, keywords } from '../master-parts.ts';
import { planCircle, planRect, planRoundRect, repeated, whiteMark } from './figures.ts';
import { planMaster, type Size } from './recipes.ts';
import { scallopPath } from './shared-figures.ts';

const words = (name: string, further: string) => keywords('site plan map landscape', name, further);

/**
 * Gives a complete style with a solid fill and no margins. Letters are dark grey unless told
 * otherwise, so a dark ground needs a lighter colour as third argument.
 */
const siteStyle = (fill: ColorRef, line: Style['line'], char: ColorRef = '#404040'): Style => ({
  fill: { type: 'solid', color: fill },
  line,
  char: { size: 8, color: char },
  block: { marginL: 0, marginR: 0, marginT: 0, marginB: 0 },
});

const ASPHALT = '#7f7f7f';
/**
 * Leaves out the outline, so a shape with it is told from the page by its fill alone.
 */
const NO_LINE = { pattern: 0 };
/**
 * White letters, because the default dark grey would hardly show on asphalt.
 */
const PAVEMENT = siteStyle(ASPHALT, NO_LINE, '#ffffff');

/**
 * `grid` holds the units of the paths and `size` the inches on the page: the road is drawn on 100
 * by 24 and placed at 10 by 2.4, ten units to the inch. Options are spread last and can replace
 * the words and the style.
 */
const item = (
  key: string,
  name: string,
  grid: Size,
  size: Size,
  further: string,
  style: Style,
  paths: PathSource[],
  options?: MasterOptions,
): Master => planMaster(`site.${key}`, name, grid, size, paths, { kw: words(name, further), style, ...options });

/**
 * One `size` serves for width and height, and `keepAspect` is set so that the picture keeps its
 * proportions when resized.
 */
const icon = (key: string, name: string, picture: string, size: number, further: string, style: Style): Master =>
  makeMaster(`site.${key}`, name, iconGeometry(picture), size, size, {
    kw: words(name, further),
    style,
    beh: { keepAspect: true },
  });

/**
 * The tree has radius 8.8 because lobes swell about 9.5 percent beyond it, to 9.63, which still
 * fits the 10 units from centre to edge. The dashes of the road are 6.5 long and 12.5 apart: eight
 * of them run from 3 to 97, so two roads laid end to end keep the gap of 6. The river is 4 to 16
 * at both ends, so pieces meet. The ring of the roundabout needs both circles in one path, or the
 * inner one could not be a hole. The parking width of 2.7 is three stalls of 0.9.
 */
export const sitePlanAndMaps = (): Master[] => [
  item('tree', 'Tree', [20, 20], [1, 1], 'plant', siteStyle('#a8d08d', { color: '#4e7d3a', weight: 0.75 }), [
    scallopPath(10, 10, 8.8),
    'M10 8V12M8 10H12',
  ]),
  makeMaster('site.shrub', 'Shrub', presetGeom('ellipse'), 0.5, 0.5, {
    kw: words('Shrub', 'bush plant'),
    style: siteStyle('#c5e0b4', { color: '#4e7d3a', weight: 0.5 }),
  }),
  item(
    'car',
    'Car',
    [20, 44],
    [0.6, 1.4],
    'vehicle auto',
    siteStyle('@accent1+40', { color: '#404040', weight: 0.5 }),
    [
      planRoundRect(0, 0, 20, 44, 5),
      { d: 'M2.5 15C6 12.5 14 12.5 17.5 15L16 20H4Z', tone: 'white' },
      { d: 'M4 34H16L17 38C13 39.5 7 39.5 3 38Z', tone: 'white' },
    ],
  ),
  // White lines need a ground to be seen on.
  makeMaster('site.parking', 'Parking Spaces', genGeom('parking', { paved: true }), 2.7, 1.8, {
    kw: words('Parking Spaces', 'car park lot stall'),
    style: siteStyle(ASPHALT, { color: '#ffffff', weight: 1.5 }, '#ffffff'),
    sol: { stall: 0.9 },
  }),
  item(
    'road',
    'Road',
    [100, 24],
    [10, 2.4],
    'street highway',
    siteStyle(ASPHALT, { color: '#ffffff', weight: 1 }, '#ffffff'),
    [planRect(0, 0, 100, 24), whiteMark(repeated(3, 94, 12.5, x => planRect(x, 11.5, 6.5, 1)))],
  ),
  item('intersection', 'Intersection', [30, 30], [4.5, 4.5], 'crossroads street road', PAVEMENT, [
    'M7 0H23V7H30V23H23V30H7V23H0V7H7Z',
  ]),
  item('roundabout', 'Roundabout', [30, 30], [4.8, 4.8], 'traffic circle rotary road', siteStyle(ASPHALT, NO_LINE), [
    `${planCircle(15, 15, 15)}M9 15A6 6 0 1 1 21 15A6 6 0 1 1 9 15Z`,
  ]),
  item('river', 'River', [100, 20], [4, 0.8], 'water stream', siteStyle('#9dc3e6', { color: '#5b9bd5', weight: 0.5 }), [
    'M0 4C17 -3 33 -1 50 4C67 9 83 9 100 4V16C83 21 67 21 50 16C33 11 17 9 0 16Z',
  ]),
  item(
    'railroad',
    'Railroad',
    [100, 10],
    [8, 0.8],
    'train track railway',
    { ...siteStyle('#ffffff', { color: '#404040', weight: 1 }), fill: { type: 'none' } },
    ['M0 2.5H100M0 7.5H100', repeated(2, 98, 8, x => `M${x} 0V10`)],
  ),
  makeMaster('site.building', 'Building', presetGeom('rect'), 1.5, 1, {
    kw: words('Building', 'house'),
    text: 'Building',
    quick: { c: 0, s: 2 },
  }),
  item(
    'north',
    'North Arrow',
    [20, 30],
    [0.5, 0.75],
    'compass direction',
    siteStyle('@dk1', { color: '@dk1', weight: 0.75 }, '@dk1'),
    ['M10 0L18 26L10 20L2 26Z', 'M8 30V24.6L12 30V24.6'],
  ),
  icon('pin', 'Location Pin', 'MapPin', 0.5, 'marker place', iconStyle('#d63b2f', 8)),
  icon('compass', 'Compass Rose', 'Compass', 0.75, 'direction north', {
    ...iconStyle('@dk1', 8),
    line: { color: '@dk1', weight: 1 },
  }),
];
