/*
 * Draws the mark as inline SVG at any `size`; the view box starts at 16 and spans 480, just like
 * the ground, so no margin is left around it.
 */
import { useId } from 'preact/hooks';

/** The mark of the program, as its icon has it. */
export function ProductMark({ size }: { size: number }) {
  // Ids count for the whole document, so each mark on the page needs its own for its `url(#…)` to
  // find its own gradient.
  const ground = useId();
  return (
    <svg
      class="product-mark"
      width={size}
      height={size}
      viewBox="16 16 480 480"
      role="img"
      aria-label="Orvandel"
      stroke-linejoin="round"
    >
      <linearGradient id={ground} x2="0" y2="1">
        <stop stop-color="#4f73c4" />
        <stop offset="1" stop-color="#2f4a8c" />
      </linearGradient>
      <rect x="16" y="16" width="480" height="480" rx="104" fill={`url(#${ground})`} />
      <path d="M172 176H340V290M172 176V336H250" fill="none" stroke="#b9c9ee" stroke-width="20" />
      <rect x="92" y="116" width="160" height="120" rx="20" fill="#fff" />
      <path d="M340 232L434 336L340 440L246 336Z" fill="#ffc44d" stroke="#ffc44d" stroke-width="14" />
      <circle cx="340" cy="176" r="34" fill="#fff" />
      <circle cx="172" cy="336" r="34" fill="#fff" />
    </svg>
  );
}
