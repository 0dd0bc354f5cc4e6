import { notBuilt } from '../../lib/not-built.ts';
import type { Field, FieldContext } from '../types/index.ts';

export function fieldText(_field: Field, _context: FieldContext): string {
  return notBuilt('fieldText');
}
