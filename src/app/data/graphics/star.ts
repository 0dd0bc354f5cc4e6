import { round5 } from '../../render/round.ts';

/** The path of a five-pointed star around a point, its first point up. */
export function starPath(cx: number, cy: number, radius: number): string {
  const points = Array.from({ length: 10 }, (_, i) => {
    const r = i % 2 ? radius * 0.45 : radius;
    const angle = (Math.PI * i) / 5 - Math.PI / 2;
    return `${round5(cx + r * Math.cos(angle))} ${round5(cy + r * Math.sin(angle))}`;
  });
  return `M${points.join('L')}Z`;
}
