type Mirror = 'flipX' | 'flipY';

interface OneWay {
  /** The connection point where things come in. */
  into: number;
  /** What mirrors the part between its two ends, before it is turned. */
  mirror: Mirror;
}

const TO_THE_RIGHT: OneWay = { into: 0, mirror: 'flipX' };
const UPWARDS: OneWay = { into: 1, mirror: 'flipY' };

/** Parts with two ends that let things through one way only, and show it. */
const ONE_WAY = new Map([
  ['pidv.check', TO_THE_RIGHT],
  ['pidv.strainer', TO_THE_RIGHT],
  ['fluid.check', UPWARDS],
  ['fluid.relief', UPWARDS],
]);

/** How a part must be mirrored to let through what comes in at one of its two ends; nothing where it does. */
export function mirrorForFlow(master: string | undefined, into: number): Mirror | undefined {
  const oneWay = ONE_WAY.get(master ?? '');
  return oneWay && oneWay.into !== into ? oneWay.mirror : undefined;
}
