import type { Shape } from '../../core/types/index.ts';

/** Symbols of circuits: each of their connection points is a pin, and means something else. */
export const isSymbol = ({ master = '' }: Shape): boolean =>
  /^(el|fluid|ic|logic|rot|semi|sw|term|xfmr)\./.test(master);

/** What lies in the pipes of a process, or of a building. */
const IN_PIPE =
  /^(pidv\.|plumb\.(gate|globe|check|ball|butterfly|pressure|backflow|reducer|union|elbow|tee|cross|cap)$)/;

/** Symbols and valves: a line that is let go at one of their ends means that end. */
export const hasPins = (shape: Shape): boolean => isSymbol(shape) || IN_PIPE.test(shape.master ?? '');
