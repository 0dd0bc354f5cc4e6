/*
 * Builds the masters for instrument balloons and for the lines that join things in a process
 * diagram. Balloons get a generated geometry and take their tag data from one sample tag. Lines
 * come in two sorts: signal makes a bare line, and pipe builds on it and adds shape data and the
 * kind 'line'. Only balloons and pipes therefore carry a kind and tag fields here.
 */
import { genGeom, makeDataField, makeMaster } from '../../../core/catalogue/master.ts';
import type { LineStyle, Master } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { engineeringLine, WHITE_STYLE, withLetters } from './kit.ts';
import { pidFields } from './process-data.ts';

/**
 * `kind` and `loc` only go on to the geometry generator; the tag only fills the data, so neither
 * side checks that they agree.
 */
function instrument(key: string, name: string, kind: string, loc: string, tag: string): Master {
  // 'PIC-100' becomes the prefix 'PIC' and the loop '100'. A tag without a hyphen leaves the loop
  // empty, and whatever follows a second hyphen is dropped.
  const [prefix = '', loop = ''] = tag.split('-');
  // `block` is replaced as a whole, so the values of WHITE_STYLE.block are spread in first; with
  // vAlign alone the others would be lost.
  return makeMaster(`pidi.${key}`, name, genGeom('isaBubble', { kind, loc }), 0.45, 0.45, {
    kw: keywords('process p&id instrument isa tag balloon', name),
    style: { ...withLetters(WHITE_STYLE, { size: 7 }), block: { ...WHITE_STYLE.block, vAlign: 'top' } },
    data: [
      ...pidFields(prefix, tag),
      makeDataField('Range', 'Range'),
      makeDataField('LoopNumber', 'Loop Number', 'string', loop),
    ],
    sol: { pidKind: 'instrument' },
  });
}

/**
 * Several entries, such as the field instrument and the flow transmitter, share kind and location
 * and differ just in key, name and tag. The sample tags are all different, though many share the
 * loop 100.
 */
export const instruments = (): Master[] => [
  instrument('field', 'Field Instrument', 'discrete', 'field', 'PI-100'),
  instrument('panel', 'Panel Instrument', 'discrete', 'panel', 'PIC-100'),
  instrument('rear', 'Behind-Panel Instrument', 'discrete', 'rear', 'PY-100'),
  instrument('aux', 'Auxiliary Instrument', 'discrete', 'aux', 'PT-100'),
  instrument('shared', 'Shared Display', 'shared', 'field', 'FIC-100'),
  instrument('sharedPanel', 'Shared Display, Panel', 'shared', 'panel', 'FIC-101'),
  instrument('computer', 'Computer Function', 'computer', 'field', 'FY-100'),
  instrument('computerPanel', 'Computer Function, Panel', 'computer', 'panel', 'FY-101'),
  instrument('plc', 'PLC', 'plc', 'field', 'HS-100'),
  instrument('plcPanel', 'PLC, Panel', 'plc', 'panel', 'HS-101'),
  instrument('flow', 'Flow Transmitter', 'discrete', 'field', 'FT-100'),
  instrument('level', 'Level Transmitter', 'discrete', 'field', 'LT-100'),
  instrument('temp', 'Temperature Element', 'discrete', 'field', 'TE-100'),
  instrument('analyzer', 'Analyzer', 'discrete', 'field', 'AT-100'),
];

/**
 * Pipes pass through here too, so a key must be unique among both sorts: they share the prefix
 * 'pidl.'.
 */
const signal = (key: string, name: string, words: string, line: LineStyle): Master =>
  engineeringLine(`pidl.${key}`, name, `process p&id pipeline line signal ${words}`, line);

/**
 * Data and kind follow the spread so that they win over anything the line master brings. The
 * fields use the names Tag and TagPrefix like pidFields, but Tag is shown as 'Line Number' and
 * Spec is added.
 */
const pipe = (key: string, name: string, words: string, line: LineStyle): Master => ({
  ...signal(key, name, words, line),
  data: [
    makeDataField('Tag', 'Line Number'),
    makeDataField('Size', 'Size'),
    makeDataField('Spec', 'Pipe Spec'),
    makeDataField('Service', 'Service'),
    makeDataField('TagPrefix', 'Tag Prefix', 'string', 'L'),
  ],
  sol: { pidKind: 'line' },
});

/**
 * A pattern does not tell the sorts apart: the future line and the electric signal both use 2, yet
 * only the first has pipe data. What counts is whether an entry calls pipe or signal.
 */
export const pipelines = (): Master[] => [
  pipe('major', 'Major Process Line', 'major process primary flow', { weight: 1.75, endArrow: 4 }),
  pipe('minor', 'Minor Process Line', 'minor process secondary', { endArrow: 4 }),
  pipe('utility', 'Utility Line', 'utility steam water air', { weight: 1 }),
  pipe('future', 'Future Line', 'future proposed', { weight: 1, pattern: 2 }),
  pipe('jacketed', 'Jacketed Line', 'jacketed heat traced', { weight: 2.25, compound: 'double' }),
  signal('electric', 'Electric Signal', 'electrical signal instrument', { pattern: 2 }),
  signal('pneumatic', 'Pneumatic Signal', 'pneumatic air signal instrument', { pattern: 16 }),
  signal('hydraulic', 'Hydraulic Signal', 'hydraulic signal', { pattern: 9 }),
  signal('capillary', 'Capillary Tube', 'capillary tube filled system', { pattern: 10 }),
  signal('software', 'Software Link', 'software data link communication', { pattern: 3 }),
  signal('mechanical', 'Mechanical Link', 'mechanical link', { pattern: 4 }),
];
