import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { stepGap } from '../../core/process/step-gap.ts';
import { masterIdOf, processOf } from '../../core/process/steps.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/** What a process begins and ends with, and what joins its steps. */
const NOTATIONS = {
  flow: { start: 'flow.startEnd', end: 'flow.startEnd', line: 'conn.dynamic', texts: ['Start', 'End'] },
  bpmn: { start: 'bpmn.start', end: 'bpmn.end', line: 'bpmn.sequence', texts: ['', ''] },
} as const;

const IS_START_OR_END = /^flow\.(?:startEnd|terminator)$/;
/** What a flow may leave out. */
const IS_BESIDE = /\.(?:document|multiDoc|data|database|dataObject|dataStore|message)$/;

/** A connector that was cut when its steps came to a page of their own. */
export interface CutFlow {
  /** The step that it begins or ends at there. */
  step: string;
  isIncoming: boolean;
  /** What its other step is called. */
  name: string;
  /** Where its other end would be on the page, were it there. */
  other: Point;
  line: Shape;
}

/**
 * Gives the steps that came to a draft page of their own a start and an end, if they have none. `runsAcross` says that the
 * process runs across the page, or doesn't; else its flows tell.
 */
export function addStartAndEnd(doc: Doc, page: Page, cut: readonly CutFlow[], runsAcross?: boolean): void {
  const now = plain(page);
  const { steps, incoming, outgoing } = processOf(now);
  const isOf = (family: string) => steps.some(step => masterIdOf(step).startsWith(`${family}.`));
  const notation = isOf('bpmn') ? NOTATIONS.bpmn : isOf('flow') ? NOTATIONS.flow : undefined;
  // A start beside a chart of lanes would be in none.
  const hasLanes = Object.values(now.shapes).some(({ cont, sol }) => cont?.kind === 'swimlane' || sol?.cff);
  if (!notation || hasLanes) return;
  const into = (step: Shape) => incoming.get(step.id)?.length ?? 0;
  const out = (step: Shape) => outgoing.get(step.id)?.length ?? 0;
  const isStart = (step: Shape) =>
    masterIdOf(step) === 'bpmn.start' || (IS_START_OR_END.test(masterIdOf(step)) && into(step) === 0);
  const isEnd = (step: Shape) =>
    masterIdOf(step) === 'bpmn.end' || (IS_START_OR_END.test(masterIdOf(step)) && into(step) > 0);

  const among = (isIncoming: boolean) => cut.filter(flow => flow.isIncoming === isIncoming);
  const firsts = firstsOf(among(true), steps, step => into(step) === 0 && !isEnd(step));
  const lasts = firstsOf(among(false), steps, step => out(step) === 0 && !isStart(step));
  const start = steps.some(isStart) || firsts.length === 0 ? undefined : notation.start;
  const end = steps.some(isEnd) || lasts.length === 0 ? undefined : notation.end;
  if (!start && !end) return;

  const isLevel = runsAcross ?? runsLevel(now, cut, firsts, lasts);
  const side = isLevel ? 'w' : 'h';
  const gap = stepGap(now);
  // The lines to several steps turn aside before they say which way in they are.
  const ahead = stepsAt(firsts).length > 1 ? 2 * gap : gap;
  const move = start ? builtinMaster(start)![side] + ahead : 0;
  moveShapes(page, now.root, isLevel ? move : 0, isLevel ? 0 : move, { withMembers: false });
  const placed = plain(page);
  const all = boundsOfIds(placed, placed.root)!;
  const put = (master: string, beside: readonly Joint[], text: string, isFirst: boolean) => {
    const { x, y } = centerOf(boundsOfIds(placed, isFirst ? stepsAt(beside) : [beside[0]!.step])!);
    const half = builtinMaster(master)![side] / 2;
    const [from, length] = isLevel ? [all.x, all.w] : [all.y, all.h];
    const at = isFirst ? from - ahead - half : from + length + gap + half;
    const more = text ? { text } : {};
    return placeMaster(doc, page, builtinMaster(master)!, isLevel ? at : x, isLevel ? y : at, more).id;
  };
  const join = (from: string, to: string, text = '') => {
    const line = placeMaster(doc, page, builtinMaster(notation.line)!, 0, 0);
    line.conn = { ...line.conn!, begin: { shape: from }, end: { shape: to } };
    if (text) line.text = textOf(text);
  };
  if (start) {
    const id = put(start, firsts, notation.texts[0], true);
    for (const { step, text } of firsts) join(id, step, text);
  }
  if (end) {
    const id = put(end, lasts, notation.texts[1], false);
    for (const { step, text } of lasts) join(step, id, text);
  }
}

interface Joint {
  step: string;
  text?: string;
}

const stepsAt = (joints: readonly Joint[]): string[] => [...new Set(joints.map(({ step }) => step))];

/**
 * The steps at which the process went on elsewhere, each once for every answer that leads on; else those at which it begins or
 * ends. Of several ways in, each says where it comes from: the question with its answer, or the step before.
 */
function firstsOf(cut: readonly CutFlow[], steps: readonly Shape[], isOuter: (step: Shape) => boolean): Joint[] {
  const isOneWay = new Set(cut.map(({ step }) => step)).size === 1;
  const joints = new Map<string, Joint>();
  for (const { step, line, isIncoming, name } of cut) {
    const answer = plainTextOf(line);
    const from = answer ? `${name} ${answer}` : `after ${name}`;
    const text = !isIncoming ? answer : isOneWay || !name ? '' : from.replace(/\s+/g, ' ').trim();
    joints.set(`${step} ${text}`, { step, text });
  }
  if (joints.size > 0) return [...joints.values()];
  return steps.filter(step => isOuter(step) && !IS_BESIDE.test(masterIdOf(step))).map(({ id }) => ({ step: id }));
}

/** Whether a process runs across the page: to the side on which several of its steps can be begun with; else from what came before it to what came behind, or from its first step to its last. */
function runsLevel(page: Page, cut: readonly CutFlow[], firsts: readonly Joint[], lasts: readonly Joint[]): boolean {
  const begun = stepsAt(firsts);
  if (begun.length > 1) {
    const middles = begun.map(id => centerOf(shapeBounds(page, page.shapes[id]!)));
    const spread = (axis: 'x' | 'y') =>
      Math.max(...middles.map(at => at[axis])) - Math.min(...middles.map(at => at[axis]));
    return spread('y') >= spread('x');
  }
  const middle = (joint: Joint | undefined) => joint && centerOf(shapeBounds(page, page.shapes[joint.step]!));
  const from = cut.find(({ isIncoming }) => isIncoming)?.other ?? middle(firsts[0]);
  const to = cut.find(({ isIncoming }) => !isIncoming)?.other ?? middle(lasts.at(-1));
  if (!from || !to) return true;
  return Math.abs(to.x - from.x) >= Math.abs(to.y - from.y);
}
