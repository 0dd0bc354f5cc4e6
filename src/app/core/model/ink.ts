import type { Shape } from '../types/index.ts';

declare module '../types/solution.ts' {
  interface SolutionData {
    /** The shape was drawn by hand: with which pen, and where on the page. */
    ink?: { pen: string; pts: [x: number, y: number][] };
  }
}

type Ink = Shape & { sol: { ink: object } };

/** Whether a shape was drawn by hand: it says something of what it lies on, and is no part of a diagram itself. */
export const isInk = (shape: Shape | undefined): shape is Ink => Boolean(shape?.sol?.ink);

export const isHighlighter = ({ sol }: Shape): boolean => Boolean(sol?.ink?.pen.startsWith('hl'));
