/** The Data Visualizer as functions, for scripts. */
export { dvTemplate } from './commands.ts';
export { DV_COLUMNS, rowsOf } from './process-link.ts';
export { refreshDiagram } from './refresh.ts';
export { masterForType } from './step-types.ts';
export { diagramRows, updateSourceData } from './update-source.ts';
