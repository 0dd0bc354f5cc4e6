import type { ThemeColors } from '../core/types/index.ts';
import './swatches.css';

/** The colours of a theme side by side. */
export const Swatches = ({ colors: { dk2, lt2, accents } }: { colors: ThemeColors }) => (
  <span class="swatches" aria-hidden="true">
    {[dk2, lt2, ...accents].map((color, at) => (
      <i key={at} style={{ background: color }} />
    ))}
  </span>
);
