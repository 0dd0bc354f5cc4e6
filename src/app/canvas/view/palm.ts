/** Milliseconds after the pen was last seen, also above the screen, in which a touch is from the hand that holds it. */
const PEN_REST = 1000;

let penSeen = -Infinity;

/** Whether an event comes from the hand that writes with a pen. Asked about every event, since it learns of the pen so. */
export function isPalm({ pointerType, timeStamp }: PointerEvent): boolean {
  if (pointerType === 'pen') penSeen = timeStamp;
  return pointerType === 'touch' && timeStamp - penSeen < PEN_REST;
}
