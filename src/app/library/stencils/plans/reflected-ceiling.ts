/*
 * Builds the symbols of a ceiling seen in plan: the grid, lights, air outlets, detectors and
 * openings. They share one scale, so a fixture fits the cells of the grid it is laid on. Entries
 * with text get their letters drawn into the geometry by the factory, and the others are plain
 * paths.
 */
import type { Master } from '../../../core/types/index.ts';
import { darkerTone, outlineOnly, planCircle, planRect, repeated } from './figures.ts';
import { planMasterFactory, SYMBOL_STYLE } from './recipes.ts';
import { DIFFUSER } from './shared-figures.ts';

/**
 * At 48 inches to one on the page, the 24 by 48 troffer measures 0.5 by 1 inch and the whole 192
 * inch grid 4 inches.
 */
const symbol = planMasterFactory('rcp', 'reflected ceiling plan rcp light fixture', 48, SYMBOL_STYLE);

export const reflectedCeiling = (): Master[] => [
  symbol(
    'grid',
    'Ceiling Grid',
    192,
    192,
    [planRect(0, 0, 192, 192), repeated(24, 168, 24, x => `M${x} 0V192`), repeated(48, 144, 48, y => `M0 ${y}H192`)],
    { style: { ...SYMBOL_STYLE, fill: { type: 'none' }, line: { color: '#7f7f7f', weight: 0.5 } } },
  ),
  symbol('troffer24', '2x4 Troffer', 24, 48, [planRect(0, 0, 24, 48), 'M0 0L24 48M24 0L0 48']),
  symbol('troffer22', '2x2 Troffer', 24, 24, [planRect(0, 0, 24, 24), 'M0 0L24 24M24 0L0 24']),
  symbol('downlight', 'Downlight', 8, 8, [planCircle(4, 4, 4), darkerTone(planCircle(4, 4, 1.8))]),
  symbol('wallWasher', 'Wall Washer', 10, 10, [planCircle(5, 5, 5), darkerTone('M0 5A5 5 0 0 1 10 5Z')]),
  symbol('sprinkler', 'Sprinkler Head', 6, 6, [planCircle(3, 3, 3), 'M0 3H6M3 0V6']),
  symbol('smoke', 'Smoke Detector', 10, 10, [planCircle(5, 5, 5)], { text: 'SD' }),
  symbol('speaker', 'Ceiling Speaker', 10, 10, [planCircle(5, 5, 5), outlineOnly(planCircle(5, 5, 2.5))]),
  symbol('supply', 'Supply Diffuser', 24, 24, DIFFUSER),
  symbol('return', 'Return Grille', 24, 24, [planRect(0, 0, 24, 24), repeated(4, 20, 4, y => `M0 ${y}H24`)]),
  symbol('access', 'Access Panel', 24, 24, [planRect(0, 0, 24, 24), 'M0 0L24 24'], { text: 'AP' }),
  symbol('exitSign', 'Exit Sign', 16, 8, [planRect(0, 0, 16, 8), 'M4 4H12']),
  symbol('soffit', 'Soffit', 96, 24, [outlineOnly(planRect(0, 0, 96, 24))], {
    style: { ...SYMBOL_STYLE, line: { ...SYMBOL_STYLE.line, pattern: 2 } },
  }),
  symbol('skylight', 'Skylight', 48, 48, [planRect(0, 0, 48, 48), planRect(4, 4, 40, 40), 'M4 4L44 44M44 4L4 44']),
];
