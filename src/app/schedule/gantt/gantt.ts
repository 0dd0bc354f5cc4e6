/** Gantt charts as functions, for other kinds of schedules and for scripts. */

export { addGanttChart } from './chart-shape.ts';
export { taskCellText } from './column-text.ts';
export { upgradeSimpleGantt } from './commands/insert.ts';
export { fmtDate, parseDate } from './date-text.ts';
export { COLS, defaultCols } from './definition.ts';
export { durDays, fmtDur, moveTask, parseDur, setTaskDur } from './duration.ts';
export { projectXml } from './exchange/project-xml.ts';
export { tasksFromProjectXml } from './exchange/read-project-xml.ts';
export { parseLinkText, tasksFromTable } from './exchange/read-table.ts';
export { linkText, tasksTable } from './exchange/tasks-table.ts';
export { frameData } from './frame.ts';
export { barGeometry, dayAt, layoutOf, xOf } from './layout.ts';
export { linkRoute } from './link-ways.ts';
export { linksReach } from './links.ts';
export { defaultOpts, fitTimescale, newGanttDef, sampleGanttDef } from './new-chart.ts';
export { rebuildGantt } from './rebuild.ts';
export { rollUpSummaries, schedule } from './schedule.ts';
export { selectedChart } from './selected-chart.ts';
export { ganttDef } from './sound-definition.ts';
export { syncGanttEdits } from './sync.ts';
export {
  dnToYmd,
  labelWidth,
  MINOR_UNIT_W,
  nextUnit,
  prevUnit,
  TIMESCALE_RANK,
  TIMESCALE_UNITS,
  timescaleLabel,
  unitStart,
  ymdToDn,
} from './timescale.ts';
export {
  countWorkDays,
  ganttDn,
  ganttIso,
  hoursPerDay,
  isIsoDate,
  isWorkDay,
  nextWorkDay,
  prevWorkDay,
  todayDn,
  weekdayOf,
  workDaysEnd,
} from './work-days.ts';
