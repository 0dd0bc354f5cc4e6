/** The tags of piping and instrumentation diagrams as functions, for scripts. */
export { componentRows } from './commands.ts';
export { renumberPid } from './renumber.ts';
export { DEFAULT_FORMATS, makeTag, pidKind } from './tags.ts';
