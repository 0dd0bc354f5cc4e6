import type { Page, Shape } from '../../core/types/index.ts';

/** By the symbols that a process begins with, the steps that follow them. */
const AFTER_START: Readonly<Record<string, string>> = {
  'flow.startEnd': 'flow.process',
  'flow.terminator': 'flow.process',
  'tqm.startEnd': 'tqm.process',
  'bpmn.start': 'bpmn.task',
  'uml.initial': 'uml.action',
  'sdl.start': 'sdl.task',
  'sdl.procStart': 'sdl.task',
};

/** The master of the step that usually comes after a shape: the same again, but never a second beginning. */
export function usualNext(page: Page, { master = '' }: Shape): string {
  const next = AFTER_START[master];
  if (next !== 'uml.action') return next ?? master;
  // State machines begin with the same symbol.
  return Object.values(page.shapes).some(shape => shape.master?.startsWith('uml.st.')) ? 'uml.st.state' : next;
}
