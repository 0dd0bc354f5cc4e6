/*
 * Builds small preset shapes: explosions, ribbons, scrolls, arithmetic signs and action buttons.
 * Every row goes through one helper that prefixes the id with `deco.` and passes the preset's name
 * on, with no text, style or data of its own. The stencil overlaps with others in what it draws,
 * and the prefix is what keeps the ids apart.
 */
import { makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

/**
 * The key becomes part of the id, while the preset alone decides the outline, and the two need not
 * match: `chartPlus` draws mathPlus. Without `kw` the option is passed as undefined.
 */
const banner = (key: string, name: string, preset: string, w: number, h: number, kw?: string) =>
  makeMaster(`deco.${key}`, name, presetGeom(preset), w, h, { kw });

/**
 * Don't carry presets over from the embellishments by key: `deco.ribbon` draws the preset ribbon,
 * but `emb.ribbon` draws ribbon2. The arithmetic signs also exist as `math.` masters, there 0.4
 * wide with their text below, here 0.8 wide with makeMaster's defaults.
 */
export const starsAndBanners = (): Master[] => [
  banner('seal1', 'Explosion 1', 'irregularSeal1', 1.2, 1),
  banner('seal2', 'Explosion 2', 'irregularSeal2', 1.2, 1),
  banner('ribbon', 'Ribbon: Tilted Down', 'ribbon', 1.6, 0.5, 'banner'),
  banner('ribbon2', 'Ribbon: Tilted Up', 'ribbon2', 1.6, 0.5, 'banner'),
  banner('ellipseRibbon', 'Ribbon: Curved and Tilted Down', 'ellipseRibbon', 1.6, 0.6, 'banner'),
  banner('ellipseRibbon2', 'Ribbon: Curved and Tilted Up', 'ellipseRibbon2', 1.6, 0.6, 'banner'),
  banner('lrRibbon', 'Ribbon: Left-Right', 'leftRightRibbon', 1.6, 0.6, 'banner'),
  banner('vScroll', 'Scroll: Vertical', 'verticalScroll', 0.9, 1.2),
  banner('hScroll', 'Scroll: Horizontal', 'horizontalScroll', 1.2, 0.9),
  banner('chartPlus', 'Plus Sign', 'mathPlus', 0.8, 0.8, 'math'),
  banner('minus', 'Minus Sign', 'mathMinus', 0.8, 0.8, 'math'),
  banner('multiply', 'Multiplication Sign', 'mathMultiply', 0.8, 0.8, 'math times'),
  banner('divide', 'Division Sign', 'mathDivide', 0.8, 0.8, 'math'),
  banner('equal', 'Equal Sign', 'mathEqual', 0.8, 0.8, 'math'),
  banner('notEqual', 'Not Equal Sign', 'mathNotEqual', 0.8, 0.8, 'math'),
  banner('btnHome', 'Button: Home', 'actionButtonHome', 0.6, 0.6),
  banner('btnHelp', 'Button: Help', 'actionButtonHelp', 0.6, 0.6),
  banner('btnInfo', 'Button: Information', 'actionButtonInformation', 0.6, 0.6),
  banner('btnBack', 'Button: Back', 'actionButtonBackPrevious', 0.6, 0.6),
  banner('btnNext', 'Button: Forward', 'actionButtonForwardNext', 0.6, 0.6),
  banner('btnStart', 'Button: Beginning', 'actionButtonBeginning', 0.6, 0.6),
  banner('btnEnd', 'Button: End', 'actionButtonEnd', 0.6, 0.6),
  banner('btnReturn', 'Button: Return', 'actionButtonReturn', 0.6, 0.6),
  banner('btnDoc', 'Button: Document', 'actionButtonDocument', 0.6, 0.6),
  banner('btnSound', 'Button: Sound', 'actionButtonSound', 0.6, 0.6),
  banner('btnMovie', 'Button: Video', 'actionButtonMovie', 0.6, 0.6),
];
