import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { Point } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { line, P } = PATH_KIT;

/** A regular polygon of 3 to 24 sides in the ellipse of the box, with a connection point at each corner. */
GENERATORS.multigon = (_shape, w, h, params) => {
  const n = Math.min(24, Math.max(3, Math.round(Number(params.n)) || 6));
  const corners = Array.from({ length: n }, (_, k): Point => {
    const angle = ((-90 + (360 * k) / n) * Math.PI) / 180;
    return { x: 0.5 + 0.5 * Math.cos(angle), y: 0.5 + 0.5 * Math.sin(angle) };
  });
  const outline = line(...corners.map(({ x, y }) => ({ x: x * w, y: y * h })));
  const cxn = [...corners, { x: 0.5, y: 0.5 }];
  return drawing([P([...outline, [3]])], textRect(0.15 * w, 0.15 * h, 0.85 * w, 0.85 * h), cxn);
};
