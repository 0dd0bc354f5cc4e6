/*
 * Builds legends and keys: a symbol count, color and line keys, a title block, a revision table
 * and a plain text key. The drawings come mostly from named generators, and each master carries
 * what its generator may need as data fields, `sol` values or a `kind`. The symbol legend has its
 * own exported factory, so other stencils can offer it under another id and other search words.
 */
import { genGeom, makeDataField, makeMaster, presetGeom, TEXT_ONLY_STYLE } from '../../../core/catalogue/master.ts';
import type { DataField, Master, Style } from '../../../core/types/index.ts';
import { COLOR_NAMES, KEY_ENTRIES, LINE_NAMES } from '../../../generators/keys.ts';
import { titleBlockFields } from '../form-fields.ts';
import { revisionText } from '../table-text.ts';

/**
 * Merges one optional flag into the shared interface, so that `sol: { symbolLegend: true }`
 * type-checks. It adds nothing at run time.
 */
declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** The legend counts the symbols of its page. */
    symbolLegend?: boolean;
  }
}

/** That of what is typed in place of its title, too. */
const KEY_STYLE: Style = { line: { color: '@dk1+40', weight: 0.5 }, char: { size: 9, bold: true, color: '@dk1' } };

/**
 * Packs the names into one string field, so A and B become "A|B"; a name must therefore not
 * contain the separator. The field's key is imported from the generators' module, which keeps one
 * spelling for both sides. The prompt is added to a copy of the made field.
 */
const entries = (names: string[]): DataField[] => [
  { ...makeDataField(KEY_ENTRIES, 'Entries', 'string', names.join('|')), prompt: 'With | between them.' },
];

/**
 * Common look of the title block and the revision table; their character styles differ and are
 * added on top.
 */
const FORM_STYLE: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: { color: '@dk1', weight: 0.75 },
};

/** Counts the symbols of its page. What is typed takes the place of its title, and looks like that. */
export const symbolLegend = (id: string, kw: string): Master =>
  makeMaster(id, 'Legend', genGeom('dgLegend'), 2.4, 1.2, {
    kw,
    style: { char: { size: 9, bold: true, color: '@dk1' }, para: { align: 'left' }, block: { marginL: 5.76 } },
    sol: { symbolLegend: true, rows: [] },
  });

/**
 * The revision table passes its own width, 3.5, to revisionText as well, so a resize has to change
 * both numbers. That result is spread last and wins over the form style and `char` where keys
 * coincide. In the key text, `para` and `block` likewise follow the text-only style to take
 * precedence.
 */
export const legends = (): Master[] => [
  symbolLegend('legend.symbols', 'legend symbols count key list'),
  makeMaster('legend.colors', 'Color Key', genGeom('colorKey'), 2, 1.4, {
    kw: 'legend color key categories swatches',
    data: entries(COLOR_NAMES),
    style: KEY_STYLE,
  }),
  makeMaster('legend.lines', 'Line Key', genGeom('lineKey'), 2, 1.4, {
    kw: 'legend line key styles',
    data: entries(LINE_NAMES),
    style: KEY_STYLE,
  }),
  makeMaster('legend.title', 'Title Block', genGeom('formGrid', { kind: 'title' }), 4, 1.6, {
    kw: 'title block drawing sheet border legend',
    text: 'Drawing Title',
    data: titleBlockFields(),
    style: { ...FORM_STYLE, char: { size: 12, bold: true, color: '@dk1' } },
  }),
  makeMaster('legend.revision', 'Revision Table', genGeom('formGrid', { kind: 'revision' }), 3.5, 1.2, {
    kw: 'revision table history',
    style: { ...FORM_STYLE, char: { size: 7, color: '@dk1' }, ...revisionText(3.5) },
  }),
  makeMaster('legend.key', 'Key Text', presetGeom('rect'), 2, 1, {
    kw: 'legend key notes text',
    text: 'Key\n\u25A0 Item one\n\u25A0 Item two',
    style: { ...TEXT_ONLY_STYLE, para: { align: 'left' }, block: { vAlign: 'top' } },
    beh: { isTextBox: true },
  }),
];
