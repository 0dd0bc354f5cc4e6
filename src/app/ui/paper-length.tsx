import { useStoreValue } from '../core/store/use-store.ts';
import { LengthInput, type LengthInputProps } from './length-input.tsx';

/** Units too large for what is measured on paper, with those that people use there. */
const ON_PAPER: Readonly<Record<string, string>> = { ft: 'in', m: 'cm' };

/** How lengths of the paper are measured on a page with those units. */
export const paperMeasure = (units: string): { units: string } => ({ units: ON_PAPER[units] ?? units });

/** A length of the paper, such as an indent, in the unit of the page; a drawing scale doesn't change it. */
export function PaperLength(props: Omit<LengthInputProps, 'measure'>) {
  const units = useStoreValue(store => store.docPage.units);
  return <LengthInput {...props} measure={paperMeasure(units)} />;
}
