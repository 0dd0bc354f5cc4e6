/*
 * Makes the symbols of geometric tolerancing: feature control frames, single characteristics in a
 * box, and datum and dimension marks. Frames take their geometry from a generator that is fed a
 * string of cells, while the rest are figures on a grid with a character or short text inside.
 * Because these give their own text, the kit leaves it in the figure and looks for no label place
 * beside it.
 */
import { genGeom, makeDataField, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { FRAME_CELLS } from '../../../generators/engineering/control-frame.ts';
import { keywords } from '../master-parts.ts';
import { circleD, inkPath, rectD, stencilMasterMaker, WHITE_STYLE, withLetters } from './kit.ts';

const symbol = stencilMasterMaker('gdt', 'gd&t gdt geometric dimensioning tolerancing symbol', WHITE_STYLE);

const FRAME_PROMPT = 'Symbol, tolerance and datums, with | between them.';

/**
 * The same cells go into the geometry, the editable data field and the solution data, so a new
 * frame starts with all three in agreement.
 */
function frame(key: string, name: string, cells: string): Master {
  // Each cell adds 0.35 inches to a base of 0.2, with one inch as the least. Five cells give 1.95;
  // two would give 0.9 and are raised to 1.
  const w = Math.max(1, 0.35 * cells.split('|').length + 0.2);
  // The block is spread again inside the style, since replacing it whole would lose the zero
  // margins of the white style.
  return makeMaster(`gdt.${key}`, name, genGeom('fcf', { cells }), w, 0.3, {
    kw: keywords('gd&t gdt feature control frame tolerance', name),
    data: [{ ...makeDataField(FRAME_CELLS, 'Frame', 'string', cells), prompt: FRAME_PROMPT }],
    sol: { fcf: cells },
    style: { ...WHITE_STYLE, block: { ...WHITE_STYLE.block, vAlign: 'top' } },
  });
}

/**
 * The size overrides the maker's scale, which would make 20 units 0.4 inches. A single character
 * also counts as short in the kit, so it stays upright when the symbol is turned.
 */
const characteristic = (key: string, name: string, text: string): Master =>
  symbol(key, name, [20, 20], 'T10 R10 B10 L10', [rectD(0, 0, 20, 20)], {
    size: [0.3, 0.3],
    text,
    style: withLetters(WHITE_STYLE, { size: 12 }),
  });

/**
 * The datum's text area ends at 0.53 because its box is 18 of 34 units high, which keeps the
 * letter off the stem and triangle. The target's text fills the lower half, below the line. The
 * text 25.0 has four characters, one too many for the kit to keep it upright.
 */
export const geometricTolerances = (): Master[] => [
  frame('fcfPosition', 'Position Frame', '⌖|⌀0.1 Ⓜ|A|B|C'),
  frame('fcfFlatness', 'Flatness Frame', '⏥|0.05'),
  frame('fcfPerp', 'Perpendicularity Frame', '⟂|0.1|A'),
  frame('fcfParallel', 'Parallelism Frame', '∥|0.1|A'),
  frame('fcfProfile', 'Profile Frame', '⌓|0.2|A|B'),
  frame('fcfRunout', 'Runout Frame', '↗|0.05|A'),
  characteristic('straightness', 'Straightness', '⏤'),
  characteristic('flatness', 'Flatness', '⏥'),
  characteristic('circularity', 'Circularity', '○'),
  characteristic('cylindricity', 'Cylindricity', '⌭'),
  characteristic('profileLine', 'Profile of a Line', '⌒'),
  characteristic('profileSurface', 'Profile of a Surface', '⌓'),
  characteristic('angularity', 'Angularity', '∠'),
  characteristic('perpendicularity', 'Perpendicularity', '⟂'),
  characteristic('parallelism', 'Parallelism', '∥'),
  characteristic('position', 'Position', '⌖'),
  characteristic('concentricity', 'Concentricity', '◎'),
  characteristic('symmetry', 'Symmetry', '⌯'),
  characteristic('runout', 'Circular Runout', '↗'),
  characteristic('totalRunout', 'Total Runout', '⌰'),
  characteristic('mmc', 'Maximum Material Condition', 'Ⓜ'),
  characteristic('lmc', 'Least Material Condition', 'Ⓛ'),
  characteristic('diameter', 'Diameter', '⌀'),
  // The triangle stands on the datum with its base.
  symbol(
    'datum',
    'Datum Feature',
    [20, 34],
    'T10 R9 B10 L9',
    [rectD(0, 0, 20, 18), 'M10 18V28', inkPath('M10 27L16 34H4Z')],
    {
      size: [0.3, 0.5],
      kw: 'gd&t datum feature symbol',
      text: 'A',
      textRect: [0, 0, 1, 0.53],
      style: withLetters(WHITE_STYLE, { size: 11 }),
    },
  ),
  symbol('basic', 'Basic Dimension', [40, 16], 'T20 R8 B20 L8', [rectD(0, 0, 40, 16)], {
    size: [0.6, 0.24],
    kw: 'gd&t basic dimension box',
    text: '25.0',
    style: withLetters(WHITE_STYLE, { size: 9 }),
  }),
  // Above the line there is room for the size of the target's area.
  symbol('target', 'Datum Target', [24, 24], 'T12 R12 B12 L12', [circleD(12, 12, 12), 'M0 12H24'], {
    size: [0.4, 0.4],
    kw: 'gd&t datum target',
    text: 'A1',
    textRect: [0, 0.5, 1, 0.95],
    style: withLetters(WHITE_STYLE, { size: 7 }),
  }),
];
