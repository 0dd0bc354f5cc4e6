import type { FormulaUnit } from '../../core/formula/types.ts';
import { toBase } from '../../core/formula/units.ts';

/** A number with or without a unit, such as "2 mm", as cells hold it; nothing for other texts. */
export function measureCell(text: string): { value: number; unit?: string } | undefined {
  const [, number, unit] = /^(-?(?:\d+\.?\d*|\.\d+))\s*(in|mm|cm|pt|deg|ft)?$/i.exec(text.trim()) ?? [];
  if (number === undefined) return undefined;
  const value = toBase(Number(number), (unit?.toLowerCase() ?? '') as FormulaUnit);
  return { value, ...(unit && { unit: unit.toUpperCase() }) };
}
