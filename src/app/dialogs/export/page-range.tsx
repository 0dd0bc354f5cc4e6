import { NumberField } from '../../ui/fields.tsx';
import './export-options.css';

export interface PageRangeProps {
  from: number;
  to: number;
  /** How many pages there are. */
  count: number;
  onChange: (range: { from: number; to: number }) => void;
}

/** From the earlier of two pages to the later: "from 3 to 1" names the same as "from 1 to 3". */
export const inOrder = ({ from, to }: { from: number; to: number }) => ({
  from: Math.min(from, to),
  to: Math.max(from, to),
});

/** Two numbers of pages, in any order. */
export function PageRange({ from, to, count, onChange }: PageRangeProps) {
  const shared = { min: 1, max: count, whole: true, width: 64 };
  return (
    <div class="field-line">
      <span>From</span>
      <NumberField {...shared} label="From" value={from} onChange={from => onChange({ from, to })} />
      <span>to</span>
      <NumberField {...shared} label="To" value={to} onChange={to => onChange({ from, to })} />
    </div>
  );
}
