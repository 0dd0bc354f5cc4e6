import { slots } from '../../core/slots.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { childTopics, rootTopics } from './topics.ts';

interface DiagramStyle {
  name: string;
  /** Preset shapes of the main topic, its subtopics, and what is below them. */
  main: string;
  topic: string;
  sub: string;
  /** Every branch has its own colour. */
  colorful?: boolean;
  outline?: boolean;
}

export const DIAGRAM_STYLES: readonly DiagramStyle[] = [
  { name: 'Classic', main: 'ellipse', topic: 'roundRect', sub: 'roundRect' },
  { name: 'Bubbles', main: 'ellipse', topic: 'ellipse', sub: 'ellipse', colorful: true },
  { name: 'Clouds', main: 'cloud', topic: 'cloud', sub: 'roundRect' },
  { name: 'Boxes', main: 'rect', topic: 'rect', sub: 'rect' },
  { name: 'Colorful', main: 'roundRect', topic: 'roundRect', sub: 'roundRect', colorful: true },
  { name: 'Outline', main: 'roundRect', topic: 'roundRect', sub: 'roundRect', outline: true },
  { name: 'Hexagons', main: 'hexagon', topic: 'hexagon', sub: 'roundRect', colorful: true },
];

slots.brainstormStyles = () => DIAGRAM_STYLES;

/** How round the corners of rounded topics are. */
const ROUND = { adj: 30000 };

function dress(page: Page, id: string, style: DiagramStyle, level: number, branch: number): void {
  const shape = page.shapes[id]!;
  const preset = [style.main, style.topic][level] ?? style.sub;
  shape.geom = { t: 'preset', p: preset };
  if (preset === 'roundRect') shape.adj = { ...ROUND };
  else if (shape.adj) delete shape.adj;
  const effect = style.outline ? 0 : ([4, 2][level] ?? 1);
  shape.quick = { c: style.colorful && level > 0 ? (branch % 6) + 1 : 0, s: effect };
  if (shape.style?.fill) delete shape.style.fill;
}

/** Gives the topics of a draft page, or some of them, the look of the page's diagram style, if it has one. */
export function dressTopics(page: Page, only?: ReadonlySet<string>): void {
  const style = DIAGRAM_STYLES[page.layout.bsStyle as number];
  if (!style) return;
  const now = plain(page);
  const seen = new Set<string>();
  const waiting = rootTopics(now).map(id => ({ id, level: 0, branch: 0 }));
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { id, level, branch } = next;
    if (seen.has(id)) continue;
    seen.add(id);
    if (!only || only.has(id)) dress(page, id, style, level, branch);
    for (const [i, child] of childTopics(now, id).entries()) {
      waiting.push({ id: child, level: level + 1, branch: level === 0 ? i : branch });
    }
  }
}
