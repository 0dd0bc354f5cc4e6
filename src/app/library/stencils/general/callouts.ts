/*
 * Builds the callout masters and adds the callout flag to the shared solution data type. One
 * helper sets that flag on each master, so other code can recognise a callout by its data instead
 * of by its geometry or id.
 */
import { genGeom, type MasterOptions, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';

/**
 * Module augmentation merges this field into the existing SolutionData interface, so the sol
 * object in the helper below type-checks. The path must keep resolving to the module that declares
 * the interface; if that file moves, this has to follow.
 */
declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** The shape is a callout: it can point at a target. */
    callout?: boolean;
  }
}

/**
 * The options are spread after sol, so an entry that passes its own sol must repeat callout: true
 * or it loses the flag. No entry below passes one.
 */
const callout = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions) =>
  makeMaster(`callout.${key}`, name, geom, w, h, { sol: { callout: true }, ...options });

/**
 * Some entries share a preset and differ in size or options: orbit is the oval balloon at 1 by 1
 * with another quick style. The side brace starts its text at 0.18 of the width, 0.288 of 1.6.
 */
export const callouts = (): Master[] => [
  callout('rect', 'Rectangular Callout', presetGeom('wedgeRectCallout'), 1.5, 0.75, { kw: 'speech balloon' }),
  callout('roundRect', 'Rounded Rectangular Callout', presetGeom('wedgeRoundRectCallout'), 1.5, 0.75, {
    kw: 'speech balloon',
  }),
  callout('oval', 'Oval Callout', presetGeom('wedgeEllipseCallout'), 1.5, 0.85, { kw: 'speech balloon' }),
  callout('cloud', 'Thought Bubble', presetGeom('cloudCallout'), 1.5, 0.9, { kw: 'cloud think' }),
  callout('line1', 'Line Callout 1', presetGeom('borderCallout1'), 1.5, 0.6),
  callout('line2', 'Line Callout 2', presetGeom('borderCallout2'), 1.5, 0.6),
  callout('line3', 'Line Callout 3', presetGeom('borderCallout3'), 1.5, 0.6),
  callout('noBorder1', 'Line Callout (No Border)', presetGeom('callout1'), 1.5, 0.6),
  callout('accent1', 'Accent Bar Callout', presetGeom('accentCallout1'), 1.5, 0.6),
  callout('accentBorder', 'Accent Bar and Border Callout', presetGeom('accentBorderCallout1'), 1.5, 0.6),
  callout('sideBrace', 'Side Brace', genGeom('sideBrace'), 1.6, 0.8, {
    textRect: [0.18, 0, 1, 1],
    style: { fill: { type: 'none' }, para: { align: 'left' } },
  }),
  callout('textBlock', 'Text Callout', genGeom('textCallout'), 1.5, 0.5, {
    style: { fill: { type: 'none' } },
  }),
  callout('word', 'Word Balloon', presetGeom('wedgeRoundRectCallout'), 1.5, 0.8, {
    textRect: 'preset',
    quick: { c: 0, s: 0 },
  }),
  callout('orbit', 'Orbit', presetGeom('wedgeEllipseCallout'), 1, 1, { quick: { c: 2, s: 3 } }),
  callout('accent2', 'Accent Bar Callout 2', presetGeom('accentCallout2'), 1.5, 0.6),
  callout('accentBorder2', 'Accent Bar and Border Callout 2', presetGeom('accentBorderCallout2'), 1.5, 0.6),
  callout('noBorder2', 'Line Callout 2 (No Border)', presetGeom('callout2'), 1.5, 0.6),
  callout('arrowDown', 'Down Arrow Callout', presetGeom('downArrowCallout'), 1.4, 1),
  callout('arrowRight', 'Right Arrow Callout', presetGeom('rightArrowCallout'), 1.6, 0.8),
];
