/*
 * Builds the symbols for heating and ventilation plans: air outlets, dampers, machines, controls
 * and pieces of duct. One factory carries the prefix, words, scale and symbol style, so an entry
 * gives its size in inches, its paths and at most a few options. Besides the figure, an entry may
 * carry a short text such as "AHU", its own connection points, and a `passes` flag, which the
 * heating equipment shares through one constant.
 */
import type { Master } from '../../../core/types/index.ts';
import { point } from '../master-parts.ts';
import { outlineOnly, planCircle, planRect, planRoundRect, repeated } from './figures.ts';
import { planMasterFactory, SYMBOL_STYLE } from './recipes.ts';
import { DIFFUSER } from './shared-figures.ts';

/**
 * The scale is written out because the style follows it in the argument list. At 1:48 a diffuser
 * of 24 inches takes half an inch on the page.
 */
const symbol = planMasterFactory(
  'hvac',
  'hvac heating ventilation air conditioning duct plan symbol',
  48,
  SYMBOL_STYLE,
);

/** They use up heat, or make it. */
const HEATING = { passes: false };

/**
 * `HEATING` is one object handed to several entries, so it must not be changed in place; furnace
 * and boiler spread it into a new object to add their text. The dampers set `passes` to true
 * instead, and entries without the flag leave it to the factory. The elbow's arcs share the centre
 * (8, 24) with radii 24 and 8, which keeps the duct 16 wide round the bend, the same as the
 * rectangular duct. In the flex duct, `T` mirrors the previous control point, so the eight curves
 * swing up and down in turn.
 */
export const hvacEquipment = (): Master[] => [
  symbol('supply', 'Supply Diffuser', 24, 24, DIFFUSER),
  symbol('return', 'Return Grille', 24, 24, [
    planRect(0, 0, 24, 24),
    repeated(4, 20, 4, y => `M0 ${y}H24`),
    'M0 0L24 24',
  ]),
  symbol('exhaust', 'Exhaust Grille', 24, 24, [planRect(0, 0, 24, 24), repeated(4, 20, 4, x => `M${x} 0V24`)]),
  symbol('register', 'Floor Register', 12, 24, [planRect(0, 0, 12, 24), repeated(4, 20, 4, y => `M2 ${y}H10`)]),
  symbol('round', 'Round Diffuser', 24, 24, [
    planCircle(12, 12, 12),
    outlineOnly(planCircle(12, 12, 8)),
    outlineOnly(planCircle(12, 12, 4)),
  ]),
  symbol('linear', 'Linear Diffuser', 48, 8, [planRect(0, 0, 48, 8), 'M2 4H46']),
  symbol('damper', 'Volume Damper', 24, 12, ['M0 0V12M24 0V12M4 10L20 2', planCircle(12, 6, 1.5)], { passes: true }),
  symbol('fireDamper', 'Fire Damper', 24, 12, ['M0 0V12M24 0V12M0 0L24 12M24 0L0 12'], {
    passes: true,
    text: 'FD',
    conns: [point(0, 0.5, 'left'), point(1, 0.5, 'right')],
  }),
  symbol(
    'ahu',
    'Air Handling Unit',
    96,
    48,
    [planRect(0, 0, 96, 48), 'M24 0V48M60 0V48', planCircle(78, 24, 14), 'M4 8L20 40M20 8L4 40'],
    { text: 'AHU' },
  ),
  symbol('fan', 'Fan', 24, 24, [
    planCircle(12, 12, 12),
    'M12 12L12 2A10 10 0 0 1 20 8Z',
    'M12 12L22 12A10 10 0 0 1 16 20Z',
    'M12 12L12 22A10 10 0 0 1 4 16Z',
    'M12 12L2 12A10 10 0 0 1 8 4Z',
  ]),
  symbol('vav', 'VAV Box', 36, 18, [planRect(0, 0, 36, 18), 'M0 0L36 18'], { text: 'VAV' }),
  symbol(
    'heatPump',
    'Heat Pump',
    36,
    36,
    [planRect(0, 0, 36, 36), planCircle(18, 18, 13), 'M18 5V31M5 18H31'],
    HEATING,
  ),
  symbol(
    'condenser',
    'Condensing Unit',
    36,
    36,
    [
      planRect(0, 0, 36, 36),
      planCircle(18, 18, 14),
      outlineOnly(planCircle(18, 18, 9)),
      outlineOnly(planCircle(18, 18, 4)),
    ],
    HEATING,
  ),
  symbol('furnace', 'Furnace', 30, 30, [planRect(0, 0, 30, 30), 'M0 6H30'], { ...HEATING, text: 'F' }),
  symbol('boiler', 'Boiler', 36, 30, [planRoundRect(0, 0, 36, 30, 6)], { ...HEATING, text: 'B' }),
  symbol('radiator', 'Radiator', 36, 8, [planRect(0, 0, 36, 8), repeated(4, 32, 4, x => `M${x} 0V8`)], HEATING),
  symbol(
    'baseboard',
    'Baseboard Heater',
    48,
    4,
    [planRect(0, 0, 48, 4), repeated(4, 44, 4, x => `M${x} 0V4`)],
    HEATING,
  ),
  symbol('unitHeater', 'Unit Heater', 24, 18, [planRect(0, 0, 24, 18), 'M4 4H20M4 9H20M4 14H20'], HEATING),
  symbol('exhaustFan', 'Exhaust Fan', 16, 16, [planRect(0, 0, 16, 16), planCircle(8, 8, 6), 'M3 3L13 13M13 3L3 13']),
  symbol('thermostat', 'Thermostat', 10, 10, [planCircle(5, 5, 5)], { text: 'T' }),
  symbol('humidistat', 'Humidistat', 10, 10, [planCircle(5, 5, 5)], { text: 'H' }),
  symbol('sensor', 'Temperature Sensor', 10, 10, [planRect(0, 0, 10, 10)], { text: 'TS' }),
  symbol('splitHead', 'Ductless Wall Unit', 36, 9, [planRoundRect(0, 0, 36, 9, 3), 'M4 6H32'], HEATING),
  symbol('ductRect', 'Rectangular Duct', 96, 16, [planRect(0, 0, 96, 16), 'M0 0L96 16'], {
    kw: 'duct rectangular supply',
  }),
  symbol('ductRound', 'Round Duct', 96, 12, [planRect(0, 0, 96, 12), 'M0 6H96'], { kw: 'duct round spiral' }),
  symbol('ductElbow', 'Duct Elbow', 32, 32, ['M0 0H8A24 24 0 0 1 32 24V32H16V24A8 8 0 0 0 8 16H0Z'], {
    kw: 'duct elbow turn',
  }),
  symbol('flex', 'Flex Duct', 96, 12, [outlineOnly('M0 6Q6 0 12 6T24 6T36 6T48 6T60 6T72 6T84 6T96 6')], {
    kw: 'flex duct flexible',
  }),
];
