/*
 * Lists the add-on commands as menu entries under one header, each with its own caption, icon and
 * command id. Every call builds a new array, so a caller may change its copy. The header has no
 * command, so a search by command id passes over it.
 */
import type { MenuItem } from '../../../core/types/index.ts';

export const addOnsMenu = (): MenuItem[] => [
  { header: 'Visio Extras' },
  { label: 'Move Shapes...', icon: 'moveShapes', cmd: 'moveShapes' },
  { label: 'Shape Area and Perimeter...', icon: 'area', cmd: 'shapeAreaPerimeter' },
  { label: 'Measure Distance', icon: 'measure', cmd: 'measureDistance' },
  { label: 'Number Shapes...', icon: 'hash', cmd: 'numberShapes' },
  { label: 'Array Shapes...', icon: 'grid', cmd: 'arrayShapes' },
  { label: 'Organization Chart Wizard...', icon: 'orgchart', cmd: 'orgImport' },
  { label: 'Data Visualizer Wizard...', icon: 'workflow', cmd: 'createFromData' },
  { label: 'Shape Reports...', icon: 'report', cmd: 'shapeReports' },
  { label: 'Calendar...', icon: 'calendar', cmd: 'insertCalendar' },
  { label: 'Timeline...', icon: 'timeline', cmd: 'insertTimeline' },
];
