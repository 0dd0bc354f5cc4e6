import { useStoreValue } from '../core/store/use-store.ts';
import { type Measured, unitOf } from '../core/view/units.ts';
import { LengthInput, type LengthInputProps } from './length-input.tsx';

/** Units too large for what is measured on paper, with those that people use there. */
const ON_PAPER: Readonly<Record<string, string>> = { ft: 'in', yd: 'in', mi: 'in', m: 'cm', km: 'cm' };

/** How lengths of the paper are measured on a page: in its unit, and never in its drawing scale. */
export function paperMeasure(page: Measured): Measured {
  const { id } = unitOf(page);
  return { units: ON_PAPER[id] ?? id };
}

/** A length of the paper, such as an indent, in the unit of the page; a drawing scale doesn't change it. */
export function PaperLength(props: Omit<LengthInputProps, 'measure'>) {
  const units = useStoreValue(store => paperMeasure(store.docPage).units);
  return <LengthInput {...props} measure={{ units }} />;
}
