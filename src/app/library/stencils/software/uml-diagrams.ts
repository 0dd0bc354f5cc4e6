/*
 * Builds the masters of seven UML stencils, one function per kind of diagram, and gathers these
 * functions by stencil id in the table at the end. Shapes go through `uml`, which sets the id
 * prefix and the search words, and lines go through `connector`. Masters of the `uml` stencil are
 * borrowed as they are by `shared`, or get a new id and name from `copied`. Both look in the
 * catalogue when they are called, so the lists are made on demand and not while the module loads.
 */
import { stencilById } from '../../../core/catalogue/catalogue.ts';
import {
  genGeom,
  type MasterOptions,
  makeLineMaster,
  makeMaster,
  pathGeom,
  presetGeom,
  SIDE_CONNECTIONS,
} from '../../../core/catalogue/master.ts';
import type { ConnPoint, Container, Geom, Master, QuickStyle, RouteStyle, Style } from '../../../core/types/index.ts';
import { point } from '../master-parts.ts';
import type { StencilMasters } from '../order.ts';
import { BELOW, labelled } from './uml-class.ts';

const WHITE: QuickStyle = { c: 0, s: 1 };

const LIGHT: Style = { fill: { type: 'solid', color: '@lt1' }, line: { color: '@dk1' } };
const DARK: Style = { fill: { type: 'solid', color: '@dk1' }, line: { color: '@dk1' } };
const OUTLINE: Style = { fill: { type: 'none' }, line: { color: '@dk1' } };
/**
 * Takes fill and line from `LIGHT`, so a change there shows in the history states too.
 */
const HISTORY: Style = { ...LIGHT, char: { size: 10, bold: true, color: '@dk1' } };
const SMALL = { size: 9, color: '@dk1' };

/**
 * Two half circles, from (0, 5) to (10, 5) and back, because an arc needs two different ends and
 * one alone can't close on itself. The Z at the end is what makes `pathGeom` fill it.
 */
const CIRCLE = 'M0 5A5 5 0 1 1 10 5A5 5 0 1 1 0 5Z';
/**
 * The strokes end at 1.5 and 8.5, which is 3.5 from the centre both ways and thus about 4.95 along
 * the diagonal. With a radius of 5 they just reach the circle without crossing it.
 */
const CROSSED = pathGeom(10, 10, CIRCLE, { d: 'M1.5 1.5L8.5 8.5M8.5 1.5L1.5 8.5', fill: false });
const CROSS = pathGeom(10, 10, { d: 'M0 0L10 10M10 0L0 10', fill: false });

/**
 * The options are spread last, so a `kw` among them replaces the words made here. The id
 * `seq.note` becomes `uml.seq.note`.
 */
const uml = (id: string, name: string, geom: Geom, w: number, h: number, kw: string, options?: MasterOptions): Master =>
  makeMaster(`uml.${id}`, name, geom, w, h, { kw: `uml ${kw}`, ...options });

/** A master of the stencil for classes and use cases, which goes on belonging to that. */
function shared(id: string): Master {
  // The catalogue hands out the same object that the `uml` stencil holds, so whoever gets it must
  // not change it. An unknown id throws, as otherwise a hole in the list would show up only much
  // later.
  const master = stencilById('uml')?.masters.find(master => master.id === id);
  if (!master) throw new Error(`There is no master ${id}`);
  return master;
}

/** The same under another id and name. */
const copied = (of: string, id: string, name: string): Master => ({ ...shared(of), id, name, stencil: undefined });

/**
 * What sets one line apart from another. With nothing given it is solid and straight, with neither
 * text nor arrowhead.
 */
interface Line {
  text?: string;
  /**
   * Only the end can get an arrowhead, as the start is fixed at 0.
   */
  endArrow?: number;
  isDashed?: boolean;
  route?: RouteStyle;
  /** Whether the text stands above the line, as that of messages between lifelines does. */
  isMessage?: boolean;
}

/**
 * The length grows by 0.08 for each character: `message()` has 9, which gives 1 + 0.72 = 1.72, and
 * a line without text is 1 long. Conditional spreads leave out `text` and `textOffset` altogether
 * where they don't apply, instead of setting them to undefined. A message has its text moved by
 * -0.12, which is upwards.
 */
const connector = (
  id: string,
  name: string,
  { text, endArrow = 0, isDashed, route = 'straight', isMessage }: Line = {},
): Master =>
  // Long enough that one sees it on both sides of its text.
  makeLineMaster(`uml.${id}`, name, text ? 1 + 0.08 * text.length : 1, {
    kw: `uml ${name.toLowerCase()}`,
    conn: { route, dynamic: true, ...(isMessage && { textOffset: { x: 0, y: -0.12 } }) },
    style: { line: { pattern: isDashed ? 2 : 1, beginArrow: 0, endArrow, endArrowSize: 2 } },
    ...(text && { text }),
  });

/**
 * Each diagram that wants a note gets its own under its own prefix, such as `uml.seq.note` and
 * `uml.act.note`, because different masters must not share an id.
 */
const note = (diagram: string): Master =>
  uml(`${diagram}.note`, 'Note', presetGeom('foldedCorner'), 1.5, 0.7, 'note comment', {
    text: 'Note',
    quick: { c: 4, s: 0 },
    style: { para: { align: 'left' } },
  });

/**
 * `op` goes into the id, the search words and the solution data, so the three agree for a
 * fragment. Having no fill, the frame lets the lifelines and messages behind it show through. A
 * text that is passed replaces the usual condition, as `[for each item]` does for the loop.
 */
function fragment(op: string, name: string, w: number, h: number, text = '[condition]'): Master {
  return uml(`seq.${op}`, name, genGeom('umlFrag'), w, h, `sequence combined fragment ${op} ${name.toLowerCase()}`, {
    sol: { frag: { op } },
    text,
    style: {
      fill: { type: 'none' },
      line: { color: '@dk1', weight: 1 },
      char: SMALL,
      para: { align: 'left' },
      block: { vAlign: 'top', marginT: 1, marginL: 2 },
    },
  });
}

/**
 * Used by both kinds of lifeline, so that they take up activations alike. Neither a heading nor a
 * margin is kept free, and the lifeline keeps its length whatever is put on it.
 */
const HOLDS_ACTIVATIONS: Master['cont'] = { kind: 'container', heading: 'none', margin: 0, autoResize: 'none' };

/**
 * Spreads n points evenly down the left side and then n down the right, facing outwards. The ends
 * are left out: for n = 8 the heights are 1/9 to 8/9, which makes 16 points in all.
 */
const rows = (n: number): ConnPoint[] =>
  [-1, 1].flatMap(side =>
    Array.from({ length: n }, (_, k) => ({ x: side < 0 ? 0 : 1, y: (k + 1) / (n + 1), dir: { x: side, y: 0 } })),
  );

/**
 * Positions are fractions of a shape's size. An activation is only 0.16 wide, so its text starts
 * at 1.2 widths, to the right of the bar, and may run to 9 widths. The connection points of the
 * self message lie at 0.1 and 0.9 because its path starts at 4 and returns at 36 of 40; if the
 * path changes, they have to move along.
 */
const sequence = (): Master[] => [
  uml(
    'seq.lifeline',
    'Object Lifeline',
    genGeom('umlLifeline', { kind: 'object' }),
    1.3,
    4.5,
    'sequence lifeline object participant',
    { text: ':Object', quick: WHITE, cont: HOLDS_ACTIVATIONS },
  ),
  uml(
    'seq.actor',
    'Actor Lifeline',
    genGeom('umlLifeline', { kind: 'actor' }),
    1,
    4.5,
    'sequence actor lifeline user',
    { text: 'Actor', style: { ...OUTLINE, block: { marginT: 0, marginB: 0 } }, cont: HOLDS_ACTIVATIONS },
  ),
  uml(
    'seq.activation',
    'Activation',
    presetGeom('rect'),
    0.16,
    1,
    'sequence activation execution specification focus of control',
    {
      quick: { c: 0, s: 0 },
      conns: [...SIDE_CONNECTIONS, ...rows(8)],
      textRect: [1.2, 0, 9, 1],
      style: { ...LIGHT, char: SMALL, para: { align: 'left' } },
    },
  ),
  connector('seq.sync', 'Message', { text: 'message()', endArrow: 4, isMessage: true }),
  connector('seq.async', 'Asynchronous Message', { text: 'signal', endArrow: 1, isMessage: true }),
  connector('seq.reply', 'Return Message', { text: 'result', endArrow: 1, isDashed: true, isMessage: true }),
  connector('seq.create', 'Create Message', { text: '«create»', endArrow: 1, isDashed: true, isMessage: true }),
  uml(
    'seq.self',
    'Self Message',
    pathGeom(60, 40, { d: 'M0 4H50V36H4', tone: 'line' }, { d: 'M4 36L14 31M4 36L14 41', tone: 'line' }),
    0.55,
    0.4,
    'sequence self message recursive call',
    {
      text: 'self()',
      style: { ...OUTLINE, para: { align: 'left' } },
      conns: [
        { x: 0, y: 0.1 },
        { x: 0, y: 0.9 },
      ],
      // A call in one line.
      textRect: [0.95, 0.2, 6, 0.8],
    },
  ),
  uml('seq.destroy', 'Destruction', CROSS, 0.3, 0.3, 'sequence destroy destruction stop', {
    ...labelled(BELOW, { line: { color: '@dk1', weight: 2 } }),
    conns: [{ x: 0.5, y: 0.5 }],
  }),
  fragment('alt', 'Alternative Fragment', 4, 2.4),
  fragment('opt', 'Option Fragment', 4, 2.4),
  fragment('loop', 'Loop Fragment', 4, 2.4, '[for each item]'),
  fragment('par', 'Parallel Fragment', 4, 2.4),
  fragment('break', 'Break Fragment', 4, 1.5),
  fragment('critical', 'Critical Region', 4, 1.5),
  fragment('ref', 'Interaction Use', 3, 0.8),
  fragment('sd', 'Interaction Frame', 6, 5, ''),
  note('seq'),
];

/**
 * Puts borrowed masters between new ones in the order in which they are listed. Narrow shapes
 * carry their text outside: that of the vertical bar starts at its right edge and that of the
 * hourglass at its lower edge. The text of the accept event starts at 0.14 of the width to make
 * room for the notch, which cuts in to 18 of 100 at half height.
 */
const activity = (): Master[] => [
  shared('uml.initial'),
  uml(
    'act.final',
    'Activity Final',
    pathGeom(10, 10, CIRCLE, { d: 'M2.2 5A2.8 2.8 0 1 1 7.8 5A2.8 2.8 0 1 1 2.2 5Z', tone: 'text' }),
    0.32,
    0.32,
    'activity final end',
    labelled(BELOW, LIGHT),
  ),
  uml('act.flowFinal', 'Flow Final', CROSSED, 0.32, 0.32, 'activity flow final', labelled(BELOW, LIGHT)),
  shared('uml.action'),
  uml(
    'act.call',
    'Call Behavior Action',
    pathGeom(100, 40, 'M8 0H92A8 8 0 0 1 100 8V32A8 8 0 0 1 92 40H8A8 8 0 0 1 0 32V8A8 8 0 0 1 8 0Z', {
      d: 'M88 24V34M83 29H93M83 29V34M93 29V34',
      tone: 'line',
    }),
    1.5,
    0.6,
    'activity call behavior action rake',
    { text: 'Call Activity', quick: WHITE },
  ),
  uml('act.object', 'Object Node', presetGeom('rect'), 1.2, 0.5, 'activity object node pin data', {
    text: 'Object',
    quick: WHITE,
  }),
  shared('uml.decision'),
  shared('uml.fork'),
  uml('act.forkV', 'Fork/Join (vertical)', presetGeom('rect'), 0.08, 1.6, 'activity fork join bar vertical', {
    textRect: [1, 0, 16, 1],
    style: { ...DARK, char: SMALL, para: { align: 'left' } },
  }),
  uml(
    'act.send',
    'Send Signal',
    pathGeom(100, 40, 'M0 0H82L100 20L82 40H0Z'),
    1.4,
    0.5,
    'activity send signal action',
    {
      text: 'Send',
      quick: WHITE,
    },
  ),
  uml(
    'act.accept',
    'Accept Event',
    pathGeom(100, 40, 'M0 0H100V40H0L18 20Z'),
    1.4,
    0.5,
    'activity accept event receive',
    { text: 'Accept', quick: WHITE, textRect: [0.14, 0, 1, 1] },
  ),
  uml(
    'act.time',
    'Accept Time Event',
    pathGeom(10, 14, 'M0 0H10L0 14H10Z'),
    0.3,
    0.42,
    'activity time event wait hourglass timer',
    { text: '', style: { ...LIGHT, char: SMALL, block: { vAlign: 'top' } }, textRect: [-1, 1, 2, 1.6] },
  ),
  uml(
    'act.partition',
    'Partition (Swimlane)',
    genGeom('container', { style: 1 }),
    2.5,
    5,
    'activity partition swimlane',
    {
      text: 'Partition',
      style: OUTLINE,
      cont: { kind: 'container', heading: 'top', headingSize: 0.35, margin: 0.15, autoResize: 'expand' },
    },
  ),
  connector('act.flow', 'Control Flow', { endArrow: 1, route: 'rightAngle' }),
  connector('act.objectFlow', 'Object Flow', { endArrow: 1, isDashed: true, route: 'rightAngle' }),
  note('act'),
];

/**
 * `members` is left out of the type so that none have to be listed here. Unlike a lifeline, a
 * composite state has a heading and grows with what is put into it.
 */
const COMPOSITE: Omit<Container, 'members'> = {
  kind: 'container',
  heading: 'top',
  headingSize: 0.32,
  margin: 0.2,
  autoResize: 'expand',
};

/**
 * One size serves as width and height, which keeps circles round. A symbol with a text, such as H,
 * shows it inside; one without gets the style for a label below, since there is no room within.
 */
const pseudostate = (
  id: string,
  name: string,
  geom: Geom,
  size: number,
  kw: string,
  style: Style,
  text?: string,
): Master =>
  uml(`st.${id}`, name, geom, size, size, `state machine ${kw}`, text ? { style, text } : labelled(BELOW, style));

/**
 * The same geometry for the history states, the junction and the entry point, which differ by size
 * and style alone.
 */
const ELLIPSE = presetGeom('ellipse');

/**
 * The initial state is the very master of the `uml` stencil, while the final state and the fork
 * are copies because they bear other names. A copy comes without a `stencil`, so it can belong to
 * this one. The transition is 2.76 long, from the 22 characters of its text.
 */
const stateMachine = (): Master[] => [
  uml('st.state', 'State', genGeom('umlState'), 1.6, 0.9, 'state machine state', {
    text: 'State',
    quick: WHITE,
    style: { block: { vAlign: 'top', marginT: 3 } },
  }),
  uml('st.composite', 'Composite State', genGeom('umlComposite'), 4, 3, 'state machine composite state substate', {
    text: 'Composite State',
    quick: WHITE,
    style: { para: { align: 'left' } },
    cont: COMPOSITE,
  }),
  shared('uml.initial'),
  copied('uml.final', 'uml.st.final', 'Final State'),
  pseudostate('history', 'Shallow History', ELLIPSE, 0.36, 'shallow history', HISTORY, 'H'),
  pseudostate('deepHistory', 'Deep History', ELLIPSE, 0.36, 'deep history', HISTORY, 'H*'),
  pseudostate('choice', 'Choice', presetGeom('diamond'), 0.4, 'choice decision', LIGHT),
  pseudostate('junction', 'Junction', ELLIPSE, 0.18, 'junction merge', DARK),
  copied('uml.fork', 'uml.st.fork', 'Fork/Join'),
  pseudostate('entry', 'Entry Point', ELLIPSE, 0.22, 'entry point', LIGHT),
  pseudostate('exit', 'Exit Point', CROSSED, 0.22, 'exit point', LIGHT),
  pseudostate('terminate', 'Terminate', CROSS, 0.3, 'terminate', { line: { color: '@dk1', weight: 1.5 } }),
  connector('st.transition', 'Transition', { text: 'event [guard] / action', endArrow: 1 }),
  note('st'),
];

/**
 * `kind` serves as the end of the id and also tells the generator which symbol to draw. Without a
 * text, as for the assembly, the `text` option is not set at all.
 */
const interfaceSymbol = (kind: string, name: string, w: number, h: number, kw: string, fill: Style, text?: string) =>
  uml(`cmp.${kind}`, name, genGeom('umlInterface', { kind }), w, h, `component ${kw}`, {
    style: { ...fill, char: SMALL, block: { vAlign: 'top' } },
    ...(text && { text }),
  });

/**
 * Takes the id with its diagram prefix, since both the component and the deployment stencil use
 * it.
 */
const artifact = (id: string, name: string, w: number, h: number, kw: string, text: string, quick = WHITE): Master =>
  uml(id, name, genGeom('umlBoxIcon', { icon: 'artifact' }), w, h, kw, { text, quick });

/**
 * The borrowed package, interface, dependency and realization still belong to `uml`, so editing
 * them there changes them here.
 */
const component = (): Master[] => [
  uml(
    'cmp.component',
    'Component',
    genGeom('umlBoxIcon', { icon: 'component' }),
    1.9,
    1.1,
    'component module subsystem',
    { text: '«component»\nComponent', quick: WHITE },
  ),
  uml('cmp.port', 'Port', presetGeom('rect'), 0.18, 0.18, 'component port', labelled(BELOW, LIGHT)),
  interfaceSymbol('provided', 'Provided Interface', 0.7, 0.24, 'provided interface lollipop ball', LIGHT, 'IService'),
  interfaceSymbol('required', 'Required Interface', 0.7, 0.34, 'required interface socket', OUTLINE, 'IService'),
  interfaceSymbol('assembly', 'Assembly Connector', 0.9, 0.34, 'assembly ball and socket', LIGHT),
  artifact('cmp.artifact', 'Artifact', 1.6, 0.8, 'artifact file jar executable', '«artifact»\napp.jar'),
  shared('uml.package'),
  shared('uml.interface'),
  shared('uml.dependency'),
  shared('uml.realization'),
  note('cmp'),
];

const NODE: Style = { para: { align: 'left' }, block: { vAlign: 'top' } };

/**
 * The node and the execution environment are drawn by the same generator and told apart by their
 * quick style and text. Only the node is a container. The communication path takes all defaults of
 * `connector`: a plain solid line of length 1.
 */
const deployment = (): Master[] => [
  uml('dep.node', 'Node', genGeom('umlNode'), 2.4, 1.6, 'deployment node server machine', {
    text: '«device»\nServer',
    quick: WHITE,
    style: NODE,
    cont: { kind: 'container', heading: 'none', margin: 0.2, autoResize: 'none' },
  }),
  uml(
    'dep.env',
    'Execution Environment',
    genGeom('umlNode'),
    2,
    1.2,
    'deployment execution environment container runtime',
    { text: '«executionEnvironment»\nRuntime', quick: { c: 1, s: 1 }, style: NODE },
  ),
  artifact('dep.artifact', 'Artifact', 1.6, 0.7, 'deployment artifact file', '«artifact»\napp.war'),
  artifact(
    'dep.spec',
    'Deployment Specification',
    1.8,
    0.8,
    'deployment specification descriptor',
    '«deployment spec»\nsettings.xml',
    { c: 4, s: 1 },
  ),
  connector('dep.path', 'Communication Path'),
  connector('dep.deploy', 'Deployment', { text: '«deploy»', endArrow: 1, isDashed: true }),
  shared('uml.dependency'),
];

/**
 * The message is a shape and not a connector, so it can lie beside a link and be turned by itself.
 * Its shaft stops at 36, under the head that runs from 32 to 40, so that the blunt end doesn't
 * show at the tip. The text box reaches from 1.6 heights above up to the top edge, which is 0.256
 * at a height of 0.16.
 */
const communication = (): Master[] => [
  uml('com.object', 'Object', presetGeom('rect'), 1.4, 0.5, 'communication object instance', {
    text: 'object : Class',
    quick: WHITE,
    style: { char: { underline: true } },
  }),
  shared('uml.actor'),
  connector('com.link', 'Link'),
  uml(
    'com.message',
    'Message',
    pathGeom(40, 10, { d: 'M0 5H36', tone: 'line' }, 'M32 1L40 5L32 9Z'),
    0.7,
    0.16,
    'communication message arrow',
    {
      text: '1: message()',
      style: { ...DARK, char: SMALL },
      textRect: [-0.5, -1.6, 1.5, 0],
      conns: [point(0, 0.5, 'left'), point(1, 0.5, 'right')],
    },
  ),
  note('com'),
];

/**
 * A test expects the four masters shared here in just this order. The generalization is a copy, as
 * it is the inheritance line under another name.
 */
const useCase = (): Master[] => [
  shared('uml.actor'),
  shared('uml.useCase'),
  shared('uml.system'),
  shared('uml.association'),
  connector('uc.include', 'Include', { text: '«include»', endArrow: 1, isDashed: true }),
  connector('uc.extend', 'Extend', { text: '«extend»', endArrow: 1, isDashed: true }),
  copied('uml.inheritance', 'uml.uc.generalization', 'Generalization'),
  note('uc'),
];

/**
 * The values are the functions themselves. Calling them here would look for the `uml` stencil
 * while modules are still loading, and `shared` would throw if it weren't registered yet.
 */
export const umlDiagrams: StencilMasters = {
  umlSeq: sequence,
  umlAct: activity,
  umlState: stateMachine,
  umlComp: component,
  umlDeploy: deployment,
  umlComm: communication,
  umlUseCase: useCase,
};
