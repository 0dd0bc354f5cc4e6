import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, Point, ResolvedPath } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';

const { rect, line, ellipse, P } = PATH_KIT;

/** In inches from the top: only the line grows with a lifeline, and messages on it keep their places. */
interface Lifeline {
  /** Where the line begins. */
  from: number;
  /** The first connection point on it, and how far the next ones are apart. */
  first: number;
  step: number;
  /** As many as there are at least; a longer line has further ones. */
  count: number;
}

const SPACED = (4.5 - 0.3375) / 19;

const KINDS: Record<string, Lifeline> = {
  object: { from: 0.3375, first: 0.3375 + SPACED, step: SPACED, count: 18 },
  // Below the name, and level with those of the objects.
  actor: { from: 1.076, first: 0.3375 + 4 * SPACED, step: SPACED, count: 15 },
  plain: { from: 0.4, first: 0.8, step: 0.6, count: 6 },
};

const TOP: ConnPoint = { x: 0.5, y: 0, dir: { x: 0, y: -1 } };

function pointsOn({ first, step, count }: Lifeline, h: number): ConnPoint[] {
  const fitting = Math.ceil((h - first) / step - 1e-6);
  return Array.from({ length: Math.max(count, fitting) }, (_, i) => ({
    x: 0.5,
    y: h > 0 ? Math.min(1, (first + step * i) / h) : 0,
  }));
}

function stickFigure(x: number): ResolvedPath[] {
  const at = (dx: number, y: number): Point => ({ x: x + dx, y });
  const limbs = [
    ...line(at(0, 0.235), at(0, 0.587)),
    ...line(at(-0.18, 0.352), at(0.18, 0.352)),
    ...line(at(-0.15, 0.841), at(0, 0.587), at(0.15, 0.841)),
  ];
  return [P(ellipse(x, 0.127, 0.108, 0.108)), P(limbs, 'norm', false)];
}

ADAPTABLE.add('umlLifeline');
GENERATORS.umlLifeline = (_shape, w, h, { kind }) => {
  const lifeline = kind === 'actor' || kind === 'plain' ? KINDS[kind]! : KINDS.object!;
  const from = Math.min(lifeline.from, h);
  const down = P(line({ x: w / 2, y: from }, { x: w / 2, y: h }), 'line', false);
  const points = pointsOn(lifeline, h);
  if (kind === 'actor') {
    return drawing([...stickFigure(w / 2), down], textRect(-0.3 * w, 0.855, 1.3 * w, 1.0575), [TOP, ...points]);
  }
  const cxn = kind === 'plain' ? points : [TOP, ...points];
  return drawing([P(rect(0, 0, w, from)), down], textRect(0, 0, w, from), cxn);
};
