import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { Segments } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

/** Scallops around the box, clockwise from the top-left corner. */
GENERATORS.revCloud = (_shape, w, h) => {
  const bump = Math.min(0.2, Math.max(0.06, Math.min(w, h) / 6));
  const edges = [
    { x: 0, y: 0, dx: w, dy: 0 },
    { x: w, y: 0, dx: 0, dy: h },
    { x: w, y: h, dx: -w, dy: 0 },
    { x: 0, y: h, dx: 0, dy: -h },
  ];
  const segs: Segments = [[0, 0, 0]];
  for (const { x, y, dx, dy } of edges) {
    const length = Math.hypot(dx, dy);
    const count = Math.max(1, Math.round(length / (2 * bump)));
    // The outward normal of a clockwise edge, as long as the scallop is high.
    const outX = (0.55 * dy) / count;
    const outY = (-0.55 * dx) / count;
    for (let j = 0; j < count; j++) {
      const [ax, ay] = [x + (dx * j) / count, y + (dy * j) / count];
      const [bx, by] = [x + (dx * (j + 1)) / count, y + (dy * (j + 1)) / count];
      segs.push([2, ax + outX, ay + outY, bx + outX, by + outY, bx, by]);
    }
  }
  return drawing([PATH_KIT.P([...segs, [3]], 'none')], textRect(0, 0, w, h));
};
