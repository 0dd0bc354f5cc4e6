import { useEffect, useReducer } from 'preact/hooks';
import { onFound } from '../../speller/checked-texts.ts';
import { speller } from '../../speller/speller.ts';

/** Draws the view again whenever words are judged otherwise or were found. */
export function useSpeller(): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const stops = [speller.onChange(() => redraw(undefined)), onFound(() => redraw(undefined))];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}
