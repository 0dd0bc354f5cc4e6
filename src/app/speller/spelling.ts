/** Spell checking as functions, for scripts. */
export { paraText, replaceText } from '../core/model/rich-text.ts';
export { proofLanguage } from '../core/store/proof-language.ts';
export { canvasMarkAt } from './canvas-marks.ts';
export { checking } from './checked-texts.ts';
export { spellMenuItems } from './spell-menu.ts';
export { spellingOn, spellOptions } from './spell-options.ts';
export { spellStops } from './spell-stops.ts';
export { speller } from './speller.ts';
