/*
 * Defines the contextual tabs for timelines, Gantt charts and calendars. All three share one
 * pattern: the tab shows when the document lists the solution or when the page holds its mark, and
 * its items pass command ids on. The calendar's Insert menu departs from this, as its entries open
 * a dialog through the store directly. None of the items has a key letter; only the tabs
 * themselves do.
 */
import { store } from '../../../core/store/store.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, choices, largeButton, menuButton, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

/**
 * The position in the list is the value passed, so Block is 0, Arrow is 1 and Divided is 5.
 * Reordering the names or inserting one in the middle would change what the later entries mean, so
 * a new type belongs at the end.
 */
const timelineTypeMenu = (): MenuItem[] =>
  choices(
    'timelineType',
    ['Block', 'Arrow', 'Cylindrical', 'Line', 'Ruler', 'Divided'].map((name, i) => [name, i]),
  );

/**
 * The Type menu is built by a function without a comparison of its own, so nothing here tells
 * which type the timeline has at present.
 */
export const timeline: RibbonTab = {
  id: 'timeline',
  label: 'Timeline',
  kt: 'JT',
  contextual: 'Timeline',
  ctxColor: '#bf8f00',
  // The list of solutions belongs to the document and the mark to the page, so a listed solution
  // shows the tab on every page, even one without a timeline.
  visible: () => store.doc.solutions.includes('timeline') || pageHolds('timeline'),
  groups: [
    {
      id: 'tl',
      label: 'Timeline',
      items: [
        largeButton('timelineConfigure', undefined, { label: 'Configure', icon: 'settings' }),
        menuButton('Type', 'timeline', timelineTypeMenu, { size: 'large' }),
      ],
    },
    {
      id: 'markers',
      label: 'Markers',
      items: [
        largeButton('timelineAddMilestone', undefined, { label: 'Milestone', icon: 'flag' }),
        largeButton('timelineAddInterval', undefined, { label: 'Interval', icon: 'moveH' }),
        stackColumn(
          smallButton('timelineAddToday', undefined, { label: 'Today Marker', icon: 'calendarClock' }),
          smallButton('timelineAddElapsed', undefined, { label: 'Elapsed Time', icon: 'calendarRange' }),
          smallButton('timelineShowDate', undefined, { label: 'Show Date', icon: 'calendar' }),
        ),
      ],
    },
    {
      id: 'expand',
      label: 'Expand',
      items: [
        largeButton('timelineExpand', undefined, { label: 'Expand Timeline', icon: 'expand' }),
        largeButton('timelineSync', undefined, { label: 'Synchronize', icon: 'sync' }),
      ],
    },
    {
      id: 'data',
      label: 'Timeline Data',
      items: [
        largeButton('timelineImport', undefined, { label: 'Import Data', icon: 'fileInput' }),
        largeButton('timelineExport', undefined, { label: 'Export Data', icon: 'export' }),
      ],
    },
  ],
};

/**
 * Small buttons are stacked in opposite pairs, such as Indent with Outdent and Link with Unlink,
 * while commands without a counterpart are large buttons. The group ids only need to differ within
 * this tab; 'data' is used by the timeline and calendar tabs too.
 */
export const gantt: RibbonTab = {
  id: 'gantt',
  label: 'Gantt Chart',
  kt: 'JG',
  contextual: 'Gantt Chart',
  ctxColor: '#7030a0',
  // The document lists 'gantt' but the page mark is 'ganttDef', so the two strings must be kept
  // apart when either is changed.
  visible: () => store.doc.solutions.includes('gantt') || pageHolds('ganttDef'),
  groups: [
    {
      id: 'manage',
      label: 'Manage',
      items: [
        largeButton('ganttOptions', undefined, { label: 'Chart Options', icon: 'settings' }),
        largeButton('ganttWorkingTime', undefined, { label: 'Configure Working Time', icon: 'clock' }),
      ],
    },
    {
      id: 'tasks',
      label: 'Tasks',
      items: [
        largeButton('ganttNewTask', undefined, { label: 'New', icon: 'plus' }),
        largeButton('ganttDeleteTask', undefined, { label: 'Delete', icon: 'trash' }),
        stackColumn(
          smallButton('ganttIndent', undefined, { label: 'Indent', icon: 'indent' }),
          smallButton('ganttOutdent', undefined, { label: 'Outdent', icon: 'outdent' }),
        ),
        stackColumn(
          smallButton('ganttLink', undefined, { label: 'Link', icon: 'link' }),
          smallButton('ganttUnlink', undefined, { label: 'Unlink', icon: 'unlink' }),
        ),
      ],
    },
    {
      id: 'columns',
      label: 'Columns',
      items: [
        largeButton('ganttInsertColumn', undefined, { label: 'Insert', icon: 'insertColumn' }),
        largeButton('ganttHideColumn', undefined, { label: 'Hide', icon: 'eyeOff' }),
      ],
    },
    {
      id: 'navigate',
      label: 'Navigate',
      items: [
        stackColumn(
          smallButton('ganttGoToStart', undefined, { label: 'Go to Start', icon: 'chevronsLeft' }),
          smallButton('ganttGoToFinish', undefined, { label: 'Go to Finish', icon: 'chevronsRight' }),
        ),
        stackColumn(
          smallButton('ganttPrevious', undefined, { label: 'Previous', icon: 'chevronLeft' }),
          smallButton('ganttNext', undefined, { label: 'Next', icon: 'chevronRight' }),
        ),
        largeButton('ganttScrollToTask', undefined, { label: 'Scroll to Task', icon: 'crosshair' }),
      ],
    },
    {
      id: 'data',
      label: 'Data',
      items: [
        largeButton('ganttImport', undefined, { label: 'Import', icon: 'fileInput' }),
        largeButton('ganttExport', undefined, { label: 'Export', icon: 'export' }),
      ],
    },
  ],
};

/**
 * Each entry is turned into an item with an action instead of a command id. Choosing Week, for
 * example, calls openDialog('calendar', { kind: 'week' }), so the same dialog serves all five
 * kinds and learns from kind which one was asked for. Every kind passed here must be one the
 * dialog knows.
 */
const insertCalendarMenu = (): MenuItem[] =>
  [
    ['Day', 'day'],
    ['Week', 'week'],
    ['Month', 'month'],
    ['Year', 'year'],
    ['Thumbnail Month', 'thumb'],
  ].map(([label, kind]) => ({ label, action: () => store.openDialog('calendar', { kind }) }));

/**
 * The Show group has an icon of its own because it holds only check boxes, which bring none here.
 * Both check boxes pass undefined for the key letter so that the label lands in the third place.
 */
export const calendar: RibbonTab = {
  id: 'calendar',
  label: 'Calendar',
  kt: 'JK',
  contextual: 'Calendar',
  ctxColor: '#c55a11',
  // The page mark is the short 'cal', while the solution is listed under the full word 'calendar'.
  visible: () => store.doc.solutions.includes('calendar') || pageHolds('cal'),
  groups: [
    {
      id: 'calendar',
      label: 'Calendar',
      items: [
        menuButton('Insert', 'calendar', insertCalendarMenu, { size: 'large' }),
        largeButton('calConfigure', undefined, { label: 'Configure', icon: 'settings' }),
      ],
    },
    {
      id: 'add',
      label: 'Add',
      items: [
        largeButton('calAddAppointment', undefined, { label: 'Appointment', icon: 'calendarClock' }),
        largeButton('calAddEvent', undefined, { label: 'Multi-Day Event', icon: 'calendarRange' }),
      ],
    },
    {
      id: 'show',
      label: 'Show',
      icon: 'eye',
      items: [
        stackColumn(
          checkBox('calMoonPhases', undefined, 'Moon Phases'),
          checkBox('calWeekends', undefined, 'Shade Weekends'),
        ),
      ],
    },
    {
      id: 'data',
      label: 'Calendar Data',
      items: [
        largeButton('calImportIcs', undefined, { label: 'Import Calendar', icon: 'fileInput' }),
        largeButton('calExportIcs', undefined, { label: 'Export Calendar', icon: 'export' }),
      ],
    },
  ],
};
