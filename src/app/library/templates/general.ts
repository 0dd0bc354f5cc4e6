/*
 * Describes two templates as data. Their order counts: the gallery's list starts with this array,
 * and `templateById` falls back on that list's first entry.
 */
import type { Template } from './template.ts';

/** The blank drawing comes first. */
export const GENERAL_TEMPLATES: readonly Template[] = [
  {
    id: 'blank',
    name: 'Blank Drawing',
    category: 'General',
    desc: 'An empty page with Basic Shapes open.',
    stencils: ['basic', 'arrows'],
    featured: true,
  },
  {
    id: 'basic',
    name: 'Basic Diagram',
    category: 'General',
    desc: 'Basic shapes, arrows, callouts and containers for simple diagrams.',
    stencils: ['basic', 'arrows', 'callouts', 'containers', 'decorative'],
    featured: true,
    // Shapes are added before they are connected, because `connect` glues by the ids of finished
    // shapes.
    starter: b => {
      const idea = b.add('basic.roundRect', 2.5, 2.5, 'Idea');
      const plan = b.add('basic.ellipse', 5.5, 2.5, 'Plan', { quick: { c: 2, s: 3 } });
      const build = b.add('basic.hexagon', 8.5, 2.5, 'Build', { quick: { c: 3, s: 3 } });
      const launch = b.add('basic.star5', 5.5, 5.5, 'Launch', { w: 1.4, h: 1.33, quick: { c: 4, s: 3 } });
      b.connect(idea, plan);
      b.connect(plan, build);
      b.connect(build, launch);
      // At 24 points the text's box is 24 / 40 + 0.2 = 0.8 inches high.
      b.text(5.5, 0.8, 'Basic Diagram', 24, 5, true);
    },
  },
];
