import type { MacroStep } from '../../core/types/index.ts';
import { C } from '../../ui/commands.ts';

/** One step a line: the command's id, and its argument as JSON. */
export const macroText = (steps: readonly MacroStep[]): string =>
  steps.map(({ cmd, arg }) => (arg === undefined ? cmd : `${cmd} ${JSON.stringify(arg)}`)).join('\n');

function argument(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/**
 * Reads a macro as people type it: an argument may be plain text, and lines that are blank or begin with "#" or "'" are
 * passed over. An error says where reading stopped; the steps are those before it.
 */
export function parseMacro(text: string): { steps: MacroStep[]; error?: string } {
  const steps: MacroStep[] = [];
  for (const [i, line] of text.split(/\r?\n/).entries()) {
    const words = line.trim();
    if (!words || /^[#']/.test(words)) continue;
    const [, cmd, arg] = /^([\w.]+)(?:\s+(.*))?$/.exec(words) ?? [];
    if (!cmd) return { steps, error: `Line ${i + 1} doesn't start with a command name.` };
    if (!Object.hasOwn(C, cmd)) return { steps, error: `Line ${i + 1}: there is no command ${cmd}.` };
    steps.push(arg ? { cmd, arg: argument(arg) } : { cmd });
  }
  return { steps };
}
