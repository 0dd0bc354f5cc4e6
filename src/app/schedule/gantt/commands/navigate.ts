/*
 * Registers the commands that move the timescale of a chart to other days. An entry of `WAYS` only
 * works out the day to begin on; the loop at the end makes a command of it, which keeps the number
 * of units in view. Days are plain numbers while they are reckoned with and ISO dates in the
 * options, so `ganttDn` and `ganttIso` stand at the borders.
 */
import { def } from '../../../ui/commands.ts';
import type { GanttDef } from '../definition.ts';
import { unitBounds } from '../layout.ts';
import { spanOf } from '../new-chart.ts';
import { editGantt, hasChart, hasTasks, selectedTasks } from '../selected-chart.ts';
import { nextUnit, prevUnit, unitStart } from '../timescale.ts';
import { ganttDn, ganttIso } from '../work-days.ts';

/**
 * The bounds include both outer edges, so six of them enclose five units.
 */
const countUnits = (chart: GanttDef) => unitBounds(chart).length - 1;

/** Lets the timescale begin on a day and show as much as before. */
function showFrom({ opts }: GanttDef, day: number, units: number): void {
  // `end` becomes the first day after the last unit, and `to` is the day before it. With days as
  // units, ten of them from day 100 give 110, so `to` is day 109.
  let end = unitStart(day, opts.minor, opts.weekStart);
  for (let i = 0; i < units; i++) end = nextUnit(end, opts.minor);
  Object.assign(opts, { from: ganttIso(day), to: ganttIso(end - 1) });
}

interface Way {
  label: string;
  icon: string;
  tip: string;
  enabled?: () => boolean;
  /** The day to begin on; nothing leaves the timescale as it is. */
  from: (chart: GanttDef, units: number) => number | undefined;
}

const majorStart = ({ opts }: GanttDef, day: number) => unitStart(day, opts.major, opts.weekStart);

const WAYS: Record<string, Way> = {
  ganttGoToStart: {
    label: 'Go to Start',
    icon: 'chevronsLeft',
    tip: 'Show the days of the first task.',
    from: chart => {
      const span = spanOf(chart);
      return span && majorStart(chart, span.from);
    },
  },
  ganttGoToFinish: {
    label: 'Go to Finish',
    icon: 'chevronsRight',
    tip: 'Show the days of the last task.',
    from: (chart, units) => {
      const span = spanOf(chart);
      if (!span) return undefined;
      const { minor, weekStart } = chart.opts;
      let day = unitStart(span.to, minor, weekStart);
      // The unit with the last finish counts as one itself, so ten units take nine steps back and
      // that unit ends up at the right edge.
      for (let i = 1; i < units; i++) day = prevUnit(day, minor, weekStart);
      return day;
    },
  },
  ganttPrevious: {
    label: 'Previous',
    icon: 'chevronLeft',
    tip: 'Show earlier days.',
    from: chart => {
      const from = ganttDn(chart.opts.from);
      const start = majorStart(chart, from);
      // A major unit that is cut off is completed first. With months, 15 March leads to 1 March,
      // and only from there to 1 February.
      return start < from ? start : prevUnit(start, chart.opts.major, chart.opts.weekStart);
    },
  },
  ganttNext: {
    label: 'Next',
    icon: 'chevronRight',
    tip: 'Show later days.',
    // With months, both 1 March and 15 March lead to 1 April.
    from: chart => nextUnit(majorStart(chart, ganttDn(chart.opts.from)), chart.opts.major),
  },
  ganttScrollToTask: {
    label: 'Scroll to Task',
    icon: 'crosshair',
    tip: 'Show the days of the selected task.',
    enabled: hasTasks,
    from: chart => {
      const selected = selectedTasks();
      // Of several selected tasks, the one that comes first in the chart decides.
      const task = chart.tasks.find(({ id }) => selected.has(id));
      return task && majorStart(chart, ganttDn(task.start));
    },
  },
};

for (const [id, { label, icon, tip, enabled = hasChart, from }] of Object.entries(WAYS)) {
  def(id, {
    label,
    icon,
    tip,
    enabled,
    run: () => {
      editGantt(label, chart => {
        // Counted before `showFrom` changes the options, because the count depends on the days
        // shown now.
        const units = countUnits(chart);
        const day = from(chart, units);
        // Without a task to go to, or when the timescale begins on that day already, nothing is
        // changed.
        if (day === undefined || day === ganttDn(chart.opts.from)) return false;
        showFrom(chart, day, units);
      });
    },
  });
}
