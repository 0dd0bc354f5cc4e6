import { NumberField } from '../../ui/fields.tsx';
import './export-options.css';

export interface PageRangeProps {
  from: number;
  to: number;
  /** How many pages there are. */
  count: number;
  onChange: (range: { from: number; to: number }) => void;
}

/** Two numbers of pages. */
export function PageRange({ from, to, count, onChange }: PageRangeProps) {
  const shared = { min: 1, max: count, whole: true, width: 64 };
  return (
    <div class="field-line">
      <span>From</span>
      <NumberField
        {...shared}
        label="From"
        value={from}
        onChange={from => onChange({ from, to: Math.max(from, to) })}
      />
      <span>to</span>
      <NumberField {...shared} min={from} label="To" value={to} onChange={to => onChange({ from, to })} />
    </div>
  );
}
