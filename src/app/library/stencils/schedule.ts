import { calendars } from './business/calendars.ts';
import { ganttShapes } from './business/gantt.ts';
import { timelines } from './business/timelines.ts';
import type { StencilMasters } from './order.ts';

/** Timeline, Calendar and Gantt Chart. */
export const scheduleStencils: StencilMasters = { timeline: timelines, calendar: calendars, gantt: ganttShapes };
