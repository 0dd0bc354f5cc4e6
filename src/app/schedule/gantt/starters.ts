/*
 * Registers a starter that builds the sample chart, widens the page if the chart needs it, and
 * adds a title.
 */
import { addStarters } from '../../library/templates/template.ts';
import { addGanttChart, sampleGanttDef } from './gantt.ts';

addStarters('gantt', [
  {
    name: 'Starter diagram',
    build: b => {
      const { w } = addGanttChart(b.doc, b.page, sampleGanttDef(), { x: 0.5, y: 1.2 });
      if (w > b.page.w - 1) b.page.w = Math.ceil(w + 1);
      b.text(b.page.w / 2, 0.65, 'Project Schedule', 24, 6, true);
    },
  },
]);
