import type { Glue2D, Master, Point } from '../../core/types/index.ts';

/** A line that shows what was snapped to, in page inches. */
export interface FeedbackLine {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  kind: 'align' | 'guide' | 'space';
}

export interface RubberBand {
  kind: 'marquee' | 'lasso' | 'rect' | 'ellipse' | 'line' | 'poly' | 'ink';
  pts: readonly Point[];
}

/** What a gesture shows over the page while it goes on; all in page inches. */
export interface Feedback {
  guides?: readonly FeedbackLine[];
  /** A shape that is glued to as a whole, or a point. */
  glue?: { shape?: string; point?: Point };
  rubber?: RubberBand;
  /** The container that would take the shape. */
  container?: string;
  /** Where in a list the shape would go. */
  listBar?: { a: Point; b: Point };
  /** The connector that a drop would split. */
  dropConnector?: string;
  /** A master on its way from a stencil, how far it is turned and how mirrored there, and what it would be glued to. */
  ghost?: { master: Master; at: Point; turn?: number; mirror?: 'flipX' | 'flipY'; glue?: Glue2D };
  /** Degrees, as the user reads them elsewhere. */
  angle?: number;
  size?: { w: number; h: number };
  /** What else a gesture says beside the pointer. */
  tip?: string;
  /** The point snapped to, and what it is. */
  snap?: { p: Point; label?: string };
}

export const overlay: Feedback = {};

export function clearOverlay(): void {
  for (const key of Object.keys(overlay)) delete overlay[key as keyof Feedback];
}
