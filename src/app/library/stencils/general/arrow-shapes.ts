/*
 * Builds the arrow masters, each from a preset geometry through one small helper. The table gives
 * only key, name, preset, size and optional extra search words; no entry sets a style, a text area
 * or behaviour, so those are left to makeMaster.
 */
import { makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

/**
 * The name is not added to the keywords here, unlike in the block helpers, so a further search
 * term has to be passed in words. There is no options argument either; an arrow that needs a
 * textRect or a style would have to call makeMaster itself.
 */
const arrow = (key: string, name: string, preset: string, w: number, h: number, words = '') =>
  makeMaster(`arrow.${key}`, name, presetGeom(preset), w, h, { kw: `arrow ${words}` });

/**
 * Sizes follow the direction: sideways arrows are mostly 1 by 0.5 and upright ones swap the two,
 * so a new pair should do the same. The Pentagon Arrow uses homePlate, since the preset called
 * pentagon is the regular five-sided figure. The callout arrows here carry no callout flag;
 * callouts.ts builds its own masters from two of the same presets and does set it.
 */
export const arrowShapes = (): Master[] => [
  arrow('right', 'Right Arrow', 'rightArrow', 1, 0.5),
  arrow('left', 'Left Arrow', 'leftArrow', 1, 0.5),
  arrow('up', 'Up Arrow', 'upArrow', 0.5, 1),
  arrow('down', 'Down Arrow', 'downArrow', 0.5, 1),
  arrow('leftRight', 'Left-Right Arrow', 'leftRightArrow', 1.2, 0.5, 'double'),
  arrow('upDown', 'Up-Down Arrow', 'upDownArrow', 0.5, 1.2, 'double'),
  arrow('quad', 'Quad Arrow', 'quadArrow', 1, 1),
  arrow('leftRightUp', 'Left-Right-Up Arrow', 'leftRightUpArrow', 1, 0.75),
  arrow('leftUp', 'Left-Up Arrow', 'leftUpArrow', 1, 1),
  arrow('bentUp', 'Bent-Up Arrow', 'bentUpArrow', 1, 1),
  arrow('bent', 'Bent Arrow', 'bentArrow', 1, 1),
  arrow('uturn', 'U-Turn Arrow', 'uturnArrow', 1, 1),
  arrow('curvedRight', 'Curved Right Arrow', 'curvedRightArrow', 0.5, 1),
  arrow('curvedLeft', 'Curved Left Arrow', 'curvedLeftArrow', 0.5, 1),
  arrow('curvedUp', 'Curved Up Arrow', 'curvedUpArrow', 1, 0.5),
  arrow('curvedDown', 'Curved Down Arrow', 'curvedDownArrow', 1, 0.5),
  arrow('striped', 'Striped Right Arrow', 'stripedRightArrow', 1, 0.5),
  arrow('notched', 'Notched Right Arrow', 'notchedRightArrow', 1, 0.5),
  arrow('pentagon', 'Pentagon Arrow', 'homePlate', 1, 0.5, 'home plate process step'),
  arrow('chevron', 'Chevron Arrow', 'chevron', 1, 0.5, 'process step'),
  arrow('circular', 'Circular Arrow', 'circularArrow', 1, 1),
  arrow('leftCircular', 'Left Circular Arrow', 'leftCircularArrow', 1, 1),
  arrow('leftRightCircular', 'Left-Right Circular Arrow', 'leftRightCircularArrow', 1, 1),
  arrow('swoosh', 'Swoosh Arrow', 'swooshArrow', 1, 0.6),
  arrow('rightCallout', 'Right Arrow Callout', 'rightArrowCallout', 1.2, 0.75),
  arrow('leftCallout', 'Left Arrow Callout', 'leftArrowCallout', 1.2, 0.75),
  arrow('upCallout', 'Up Arrow Callout', 'upArrowCallout', 0.75, 1.2),
  arrow('downCallout', 'Down Arrow Callout', 'downArrowCallout', 0.75, 1.2),
  arrow('leftRightCallout', 'Left-Right Arrow Callout', 'leftRightArrowCallout', 1.5, 0.75),
  arrow('upDownCallout', 'Up-Down Arrow Callout', 'upDownArrowCallout', 0.75, 1.5),
  arrow('quadCallout', 'Quad Arrow Callout', 'quadArrowCallout', 1.2, 1.2),
];
