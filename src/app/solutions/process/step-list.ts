import { plainTextOf } from '../../core/model/rich-text.ts';
import { laneAround, processOf } from '../../core/process/steps.ts';
import { masterOf } from '../../core/style/master.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { dataValue } from '../../data/fields.ts';

/** A step of a process as documents and tables describe it. */
export interface ProcessStep {
  shape: Shape;
  /** From 1. */
  number: number;
  text: string;
  type: string;
  /** Where its connectors lead; those that end at no step stand last and have no number. */
  next: { number?: number; label: string }[];
  /** The name of the swimlane that it is in, if it is in one. */
  lane: string;
}

const lineOf = (shape: Shape | undefined): string =>
  plainTextOf(shape)
    .replace(/\s*\n\s*/g, ' ')
    .trim();

/** The steps of a plain page. */
export function processSteps(doc: Doc, page: Page): ProcessStep[] {
  const { steps, outgoing, at } = processOf(page);
  const numbers = new Map(steps.map(({ id }, i) => [id, i + 1]));
  return steps.map((shape, i) => {
    const next = (outgoing.get(shape.id) ?? []).map(line => {
      const number = numbers.get(at(line.conn!.end)?.id ?? '');
      return { ...(number && { number }), label: lineOf(line) };
    });
    return {
      shape,
      number: i + 1,
      text: lineOf(shape),
      type: masterOf(doc, shape)?.name || shape.name || '',
      next: [...next.filter(({ number }) => number), ...next.filter(({ number }) => !number)],
      lane: lineOf(laneAround(page, shape)),
    };
  });
}

const HEADER = [
  'Process Step ID',
  'Process Step Description',
  'Shape Type',
  'Next Step ID',
  'Connector Label',
  'Function',
  'Owner',
  'Cost',
];

/** The steps as a table with a header, from which the Data Visualizer can draw them again. */
export function stepTable(steps: readonly ProcessStep[]): string[][] {
  const rows = steps.map(({ shape, number, text, type, next, lane }) => [
    String(number),
    text,
    type,
    next.flatMap(({ number }) => number ?? []).join(','),
    next.some(({ label }) => label) ? next.map(({ label }) => label).join(',') : '',
    lane,
    dataValue(shape, 'Owner') ?? '',
    dataValue(shape, 'Cost') ?? '',
  ]);
  return [HEADER, ...rows];
}
