/*
 * Makes the topics, the note and the legend of a brainstorming diagram. `topic` puts the shared
 * parts together, and the `bs` value in `sol` tells main topics, topics and subtopics apart.
 */
import { type MasterOptions, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** A topic of a brainstorming diagram: "main", "topic" or "subtopic". */
    bs?: string;
    /** The legend of a brainstorming diagram. */
    bsLegend?: boolean;
  }
}

/**
 * The options are spread last and replace whole keys: Cloud Topic shows "Idea" instead of its
 * name.
 */
const topic = (
  key: string,
  name: string,
  preset: string,
  w: number,
  h: number,
  c: number,
  s: number,
  options?: MasterOptions,
): Master => makeMaster(`bs.${key}`, name, presetGeom(preset), w, h, { text: name, quick: { c, s }, ...options });

/**
 * Cloud Topic carries the same `bs` value as Topic, so the two differ in looks and not in kind.
 * The note has no `bs` at all.
 */
export const brainstorming = (): Master[] => [
  topic('main', 'Main Topic', 'ellipse', 2, 1, 0, 4, {
    style: { char: { size: 14, bold: true } },
    sol: { bs: 'main' },
  }),
  topic('topic', 'Topic', 'roundRect', 1.4, 0.55, 0, 2, { adj: { adj: 30000 }, sol: { bs: 'topic' } }),
  topic('subtopic', 'Subtopic', 'roundRect', 1.2, 0.45, 0, 1, { adj: { adj: 30000 }, sol: { bs: 'subtopic' } }),
  topic('cloud', 'Cloud Topic', 'cloud', 1.6, 1, 2, 1, { text: 'Idea', sol: { bs: 'topic' } }),
  topic('note', 'Note', 'foldedCorner', 1.3, 0.9, 4, 0, {
    style: { para: { align: 'left' }, block: { vAlign: 'top' } },
  }),
  makeMaster('bs.legend', 'Legend', presetGeom('rect'), 1.9, 0.76, {
    text: 'Legend',
    style: { fill: { type: 'none' }, para: { align: 'left' }, block: { vAlign: 'top' } },
    sol: { bsLegend: true },
  }),
];
