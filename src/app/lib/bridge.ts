import type { Bridge } from '../../../host/bridge.ts';

declare global {
  /** Put there by the host before the page loads. */
  var orvandel: Bridge | undefined;
}

/** The way to the host; undefined when the page is shown outside it. Not to be read while modules load. */
export let bridge: Bridge | undefined = globalThis.orvandel;

/** Puts another host in place, such as the part of one that a test needs; gives a function that puts the old one back. */
export function setBridge(next: Partial<Bridge> | undefined): () => void {
  const old = bridge;
  bridge = next as Bridge | undefined;
  return () => {
    bridge = old;
  };
}
