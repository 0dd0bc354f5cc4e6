import { notBuilt } from '../../lib/not-built.ts';

export interface Slide {
  title: string;
  png: Uint8Array;
  /** The picture's size in inches. */
  wIn: number;
  hIn: number;
}

/** The bytes of a presentation with one slide for each entry. */
export function makePptx(_title: string, _slides: readonly Slide[]): Uint8Array {
  return notBuilt('make presentations');
}
