import type { Macro } from '../../core/types/index.ts';
import { isNamesake, macroByName } from '../../shell/macros/recorder.ts';
import { ask } from '../../ui/message.ts';

export const validMacroName = (name: string): boolean => /^[a-z]\w*$/i.test(name);

export const BAD_NAME = 'A macro name starts with a letter and has only letters, digits and underscores.';

export function newMacroName(macros: readonly Macro[] = []): string {
  let number = 1;
  while (macros.some(({ name }) => isNamesake(name, `Macro${number}`))) number++;
  return `Macro${number}`;
}

/** Whether a macro may be kept under this name; asks when that replaces one of the drawing, other than `own`. */
export async function mayTakeName(name: string, own?: string): Promise<boolean> {
  const other = macroByName(name);
  if (!other || other.name === own) return true;
  return (await ask(`There is already a macro named "${other.name}". Do you want to replace it?`, '', REPLACE)) === 0;
}

const REPLACE = ['Replace', 'Cancel'];
