/*
 * Builds two lists of flowchart masters, a basic set and a larger miscellaneous one. Most entries
 * go through one helper that adds the id prefix, a search word and the flowchart shape data.
 * Shapes that need their own path, a generated geometry or other defaults call makeMaster directly
 * and state everything themselves. Both lists use the same id prefix, so a key must be unique
 * across the two.
 */
import {
  FLOWCHART_DATA,
  genGeom,
  type MasterOptions,
  makeMaster,
  pathGeom,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { BRACKET_CONNECTION } from '../general/text-and-annotations.ts';

/**
 * Wraps a preset as a master with the id flow.key. The options are spread last, so a kw or data
 * given there replaces the default instead of adding to it. Size and words come before the
 * options, so an entry with options must spell them out even when they equal the defaults, as
 * storedData does with 1, 0.75 and an empty string.
 */
const flow = (
  key: string,
  name: string,
  preset: string,
  w = 1,
  h = 0.75,
  words = '',
  options?: MasterOptions,
): Master =>
  makeMaster(`flow.${key}`, name, presetGeom(preset), w, h, {
    kw: `flowchart ${words}`,
    data: FLOWCHART_DATA(),
    ...options,
  });

/** Light text would vanish in the hollow side of a drum. */
const LEFT_OF_HOLLOW: MasterOptions = { textRect: [0.02, 0, 0.85, 1] };

/**
 * Text areas keep text clear of the drawn details: the document stops at 0.8 of its height, above
 * the wavy edge, and the database starts at 0.3, below the lid. Custom 1 to 3 use the same presets
 * as manualOperation, preparation and manualInput in the other list, so only their keys and words
 * tell them apart.
 */
export const basicFlowchartShapes = (): Master[] => [
  flow('process', 'Process', 'flowChartProcess', 1, 0.75, 'step action task rectangle', {
    prompt: 'Represents a step in a process.',
  }),
  flow('decision', 'Decision', 'flowChartDecision', 1, 0.75, 'diamond branch question if', {
    prompt: 'Represents a decision point in a process.',
  }),
  flow('subprocess', 'Subprocess', 'flowChartPredefinedProcess', 1, 0.75, 'predefined process', {
    prompt: 'A set of steps that is defined elsewhere.',
  }),
  flow('startEnd', 'Start/End', 'flowChartTerminator', 1, 0.45, 'terminator begin finish oval', {
    prompt: 'The start or end of a process.',
  }),
  flow('document', 'Document', 'flowChartDocument', 1, 0.75, 'report paper', { textRect: [0, 0, 1, 0.8] }),
  flow('data', 'Data', 'flowChartInputOutput', 1, 0.75, 'input output parallelogram'),
  flow('database', 'Database', 'flowChartMagneticDisk', 0.75, 0.9, 'cylinder storage disk', {
    textRect: [0, 0.3, 1, 1],
  }),
  flow('externalData', 'External Data', 'flowChartOnlineStorage', 1, 0.75, 'stored data', LEFT_OF_HOLLOW),
  flow('onPageRef', 'On-page reference', 'flowChartConnector', 0.5, 0.5, 'circle connector'),
  flow('offPageRef', 'Off-page reference', 'flowChartOffpageConnector', 0.6, 0.6, 'pentagon connector'),
  flow('custom1', 'Custom 1', 'flowChartManualOperation', 1, 0.75, 'manual operation trapezoid'),
  flow('custom2', 'Custom 2', 'flowChartPreparation', 1, 0.75, 'preparation hexagon'),
  flow('custom3', 'Custom 3', 'flowChartManualInput', 1, 0.75, 'manual input'),
  flow('custom4', 'Custom 4', 'flowChartAlternateProcess', 1, 0.75, 'alternate process rounded'),
];

/**
 * Path coordinates are in the box given first to pathGeom, and the text areas follow from them.
 * The lined process has its rule at x 1.5 of 10, so text starts at 0.15; the divided process has
 * its rule at y 2 of 7.5, about 0.267, so text starts at 0.27. Move a rule and its textRect must
 * move too. Loop end is loop limit flipped top to bottom. Entries built with makeMaster carry no
 * FLOWCHART_DATA, so flow.terminator differs in this from flow.startEnd, which has the same preset
 * and size.
 */
export const miscellaneousFlowchartShapes = (): Master[] => [
  flow('manualInput', 'Manual input', 'flowChartManualInput'),
  flow('manualOperation', 'Manual operation', 'flowChartManualOperation'),
  flow('preparation', 'Preparation', 'flowChartPreparation'),
  flow('paperTape', 'Paper tape', 'flowChartPunchedTape'),
  flow('card', 'Card', 'flowChartPunchedCard'),
  flow('display', 'Display', 'flowChartDisplay'),
  flow('storedData', 'Stored data', 'flowChartOnlineStorage', 1, 0.75, '', LEFT_OF_HOLLOW),
  flow('internalStorage', 'Internal storage', 'flowChartInternalStorage'),
  flow('sequentialData', 'Sequential data', 'flowChartMagneticTape', 0.75, 0.75),
  flow('directData', 'Direct data', 'flowChartMagneticDrum', 1, 0.6),
  flow('multipleDocs', 'Multiple documents', 'flowChartMultidocument', 1, 0.8, 'documents', {
    textRect: [0, 0.15, 0.85, 0.8],
  }),
  flow('offlineStorage', 'Off-line storage', 'flowChartOfflineStorage', 0.8, 0.7),
  flow('merge', 'Merge', 'flowChartMerge', 0.8, 0.6),
  flow('extract', 'Extract', 'flowChartExtract', 0.8, 0.6),
  flow('collate', 'Collate', 'flowChartCollate', 0.6, 0.75),
  flow('sort', 'Sort', 'flowChartSort', 0.6, 0.75),
  flow('or', 'Or', 'flowChartOr', 0.5, 0.5),
  flow('summingJunction', 'Summing junction', 'flowChartSummingJunction', 0.5, 0.5),
  flow('delay', 'Delay', 'flowChartDelay', 1, 0.6),
  makeMaster('flow.loopLimit', 'Loop limit', pathGeom(10, 6, 'M2 0 L8 0 L10 2 L10 6 L0 6 L0 2 Z'), 1, 0.6, {
    kw: 'flowchart loop',
  }),
  makeMaster('flow.loopEnd', 'Loop end', pathGeom(10, 6, 'M0 0 L10 0 L10 4 L8 6 L2 6 L0 4 Z'), 1, 0.6, {
    kw: 'flowchart loop',
  }),
  makeMaster(
    'flow.dividedProcess',
    'Divided process',
    pathGeom(10, 7.5, 'M0 0 L10 0 L10 7.5 L0 7.5 Z', 'M0 2 L10 2'),
    1,
    0.75,
    { kw: 'flowchart', textRect: [0, 0.27, 1, 1] },
  ),
  makeMaster(
    'flow.linedProcess',
    'Lined/Shaded process',
    pathGeom(10, 7.5, 'M0 0 L10 0 L10 7.5 L0 7.5 Z', 'M1.5 0 L1.5 7.5'),
    1,
    0.75,
    { kw: 'flowchart', textRect: [0.15, 0, 1, 1] },
  ),
  makeMaster('flow.annotation', 'Annotation', genGeom('annotation'), 1.4, 0.75, {
    kw: 'flowchart comment',
    style: { fill: { type: 'none' }, para: { align: 'left' } },
    textRect: [0.12, 0, 1, 1],
    conns: BRACKET_CONNECTION,
  }),
  makeMaster('flow.autoHeight', 'Auto-height box', presetGeom('flowChartProcess'), 1.25, 0.4, {
    kw: 'flowchart text grow',
    beh: { textAutoHeight: true },
    text: 'Type text here',
  }),
  makeMaster('flow.terminator', 'Terminator', presetGeom('flowChartTerminator'), 1, 0.45, { kw: 'start end' }),
  makeMaster('flow.transfer', 'Control transfer', pathGeom(10, 6, 'M0 3 L7 3 L7 1 L10 3 L7 5 L7 3'), 1, 0.6, {
    kw: 'flowchart arrow',
    style: { fill: { type: 'none' } },
  }),
];
