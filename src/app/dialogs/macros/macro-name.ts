import type { Macro } from '../../core/types/index.ts';
import { isNamesake } from '../../shell/macros/recorder.ts';

export const validMacroName = (name: string): boolean => /^[a-z]\w*$/i.test(name);

export const BAD_NAME = 'A macro name starts with a letter and has only letters, digits and underscores.';

export function newMacroName(macros: readonly Macro[] = []): string {
  let number = 1;
  while (macros.some(({ name }) => isNamesake(name, `Macro${number}`))) number++;
  return `Macro${number}`;
}
