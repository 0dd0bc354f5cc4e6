import type { Page } from '../types/index.ts';

const SMALLEST = 0.5;
const USUAL = 0.75;

/** Inches between one step and the next where the program places them. */
export const stepGap = ({ layout }: Page): number => Math.max(SMALLEST, layout.spacing ?? USUAL);
