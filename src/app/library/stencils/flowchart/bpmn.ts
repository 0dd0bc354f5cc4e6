/*
 * Builds the BPMN masters: tasks and sub-processes, events, gateways, data symbols, pools and
 * flows. Small helpers add the id prefix, default search words and common sizes, and then hand
 * over to the shape or line maker. Small symbols have text areas that start at their lower edge
 * and are wider than they are, whereas tasks are written on inside. The pool takes its options
 * from the cross-functional lane, so changes there reach it too.
 */
import {
  genGeom,
  type MasterOptions,
  makeDataField,
  makeLineMaster,
  makeMaster,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Geom, Master, Style } from '../../../core/types/index.ts';
import { LANE } from './cross-functional.ts';

/**
 * The default kw comes before the options, so the pool can replace it with its own words.
 */
const bpmn = (key: string, name: string, geom: Geom, w: number, h: number, options: MasterOptions): Master =>
  makeMaster(`bpmn.${key}`, name, geom, w, h, { kw: 'bpmn business process', ...options });

/** Events and gateways have their text below, wider than the symbol. */
const event = (key: string, name: string, geom: Geom, c: number, style?: Style): Master =>
  bpmn(key, name, geom, 0.4, 0.4, {
    quick: { c, s: 0 },
    textRect: [-0.5, 1, 1.5, 1.7],
    ...(style && { style }),
  });

/**
 * The text area runs from -0.6 to 1.6 of the width, so a gateway 0.55 wide has 2.2 × 0.55 = 1.21
 * for its words.
 */
const gateway = (key: string, name: string, geom: Geom): Master =>
  bpmn(key, name, geom, 0.55, 0.55, { quick: { c: 4, s: 0 }, textRect: [-0.6, 1, 1.6, 1.6] });

/**
 * These ids matter beyond this list: the relation rule in flowchart.ts matches bpmn.messageFlow
 * and bpmn.association by name, so renaming one of them drops it from that rule.
 */
const flow = (key: string, name: string, options: MasterOptions): Master =>
  makeLineMaster(`bpmn.${key}`, name, 1, { kw: 'bpmn connector', ...options });

/**
 * The choices are separated by semicolons, and the task's default value, 'None', has to be one of
 * them.
 */
const TASK_TYPES = 'None;Send;Receive;User;Manual;Business Rule;Service;Script';

const TOP_LEFT: Style = { para: { align: 'left' }, block: { vAlign: 'top' } };

/**
 * The adj values of rounded rectangles are parts of 100000 of the shorter side, so larger shapes
 * get smaller ones to keep their corners alike: 10000 of 0.75 gives 0.075 for a task, and 4000 of
 * 2 gives 0.08 for the expanded sub-process. Start and end events are the same ellipse and differ
 * in line weight. The group only looks like a frame; of the two shapes with TOP_LEFT, just the
 * expanded sub-process is set up as a container. The pool spreads LANE first so that its own kw
 * and text win.
 */
export const bpmnShapes = (): Master[] => [
  bpmn('task', 'Task', presetGeom('roundRect'), 1, 0.75, {
    adj: { adj: 10000 },
    quick: { c: 0, s: 1 },
    data: [makeDataField('TaskType', 'Task Type', 'list', 'None', TASK_TYPES)],
  }),
  bpmn('collapsedSub', 'Collapsed Sub-Process', genGeom('bpmnSub'), 1, 0.75, {
    quick: { c: 0, s: 1 },
    textRect: [0, 0, 1, 0.78],
  }),
  bpmn('expandedSub', 'Expanded Sub-Process', presetGeom('roundRect'), 3, 2, {
    adj: { adj: 4000 },
    quick: { c: 0, s: 1 },
    style: TOP_LEFT,
    cont: { kind: 'container', heading: 'top', headingSize: 0.3, margin: 0.2, autoResize: 'expand' },
  }),
  event('start', 'Start Event', presetGeom('ellipse'), 6, { line: { weight: 1.25 } }),
  event('intermediate', 'Intermediate Event', genGeom('bpmnEvent', { ring: 'double' }), 4),
  event('end', 'End Event', presetGeom('ellipse'), 2, { line: { weight: 3 } }),
  event('timer', 'Timer Event', genGeom('bpmnEvent', { ring: 'double', marker: 'timer' }), 4),
  event('messageEvent', 'Message Event', genGeom('bpmnEvent', { ring: 'double', marker: 'message' }), 4),
  gateway('gateway', 'Gateway', presetGeom('diamond')),
  gateway('exclusive', 'Exclusive Gateway', genGeom('bpmnGateway', { marker: 'x' })),
  gateway('parallel', 'Parallel Gateway', genGeom('bpmnGateway', { marker: '+' })),
  gateway('inclusive', 'Inclusive Gateway', genGeom('bpmnGateway', { marker: 'o' })),
  bpmn('dataObject', 'Data Object', presetGeom('foldedCorner'), 0.5, 0.65, {
    adj: { adj: 25000 },
    quick: { c: 0, s: 1 },
    textRect: [-0.6, 1, 1.6, 1.5],
  }),
  bpmn('dataStore', 'Data Store', presetGeom('can'), 0.6, 0.6, {
    quick: { c: 0, s: 1 },
    textRect: [-0.5, 1, 1.5, 1.5],
  }),
  bpmn('message', 'Message', genGeom('envelope'), 0.6, 0.4, {
    quick: { c: 0, s: 1 },
    textRect: [-0.5, 1, 1.5, 1.6],
  }),
  bpmn('group', 'Group', presetGeom('roundRect'), 2.5, 1.75, {
    adj: { adj: 5000 },
    style: { ...TOP_LEFT, fill: { type: 'none' }, line: { pattern: 4, color: '@dk1+40' } },
  }),
  bpmn('annotation', 'Text Annotation', genGeom('annotation'), 1.4, 0.6, {
    style: { fill: { type: 'none' }, para: { align: 'left' } },
    textRect: [0.12, 0, 1, 1],
  }),
  bpmn('pool', 'Pool / Lane', genGeom('swimlane'), 8, 1.75, { ...LANE, kw: 'bpmn swimlane', text: 'Pool' }),
  flow('sequence', 'Sequence Flow', {
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { endArrow: 4 } },
  }),
  flow('messageFlow', 'Message Flow', {
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { pattern: 2, beginArrow: 20, endArrow: 14 } },
  }),
  flow('association', 'Association', {
    conn: { route: 'straight', dynamic: true },
    style: { line: { pattern: 3, endArrow: 0 } },
  }),
];
