import { arcSegments } from '../../core/geometry/curves.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';

const { ellipse } = PATH_KIT;

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const sin = (degrees: number) => Math.sin(radians(degrees));
const cos = (degrees: number) => Math.cos(radians(degrees));

/**
 * The moment of a phase of the moon as a Julian Ephemeris Day, after Meeus, Astronomical Algorithms, chapter 49. `k`
 * counts the new moons since the first one of 2000; phase 0 new, 1 first quarter, 2 full, 3 last quarter.
 */
function moonPhaseJde(k: number, phase: number): number {
  const K = k + phase / 4;
  const T = K / 1236.85;
  const mean = 2451550.09766 + 29.530588861 * K + 0.00015437 * T ** 2 - 0.00000015 * T ** 3 + 0.00000000073 * T ** 4;
  const E = 1 - 0.002516 * T - 0.0000074 * T ** 2;
  /** Mean anomalies of the sun and the moon, argument of latitude and the ascending node. */
  const M = 2.5534 + 29.1053567 * K - 0.0000014 * T ** 2;
  const L = 201.5643 + 385.81693528 * K + 0.0107582 * T ** 2 + 0.00001238 * T ** 3;
  const F = 160.7108 + 390.67050284 * K - 0.0016118 * T ** 2;
  const N = 124.7746 - 1.56375588 * K + 0.0020672 * T ** 2;

  if (phase % 2 === 0) {
    const [c1, c2, c3, c4, c5, c6, c7] =
      phase === 0
        ? [-0.4072, 0.17241, 0.01608, 0.01039, 0.00739, -0.00514, 0.00208]
        : [-0.40614, 0.17302, 0.01614, 0.01043, 0.00734, -0.00515, 0.00209];
    return (
      mean +
      c1! * sin(L) +
      c2! * E * sin(M) +
      c3! * sin(2 * L) +
      c4! * sin(2 * F) +
      c5! * E * sin(L - M) +
      c6! * E * sin(L + M) +
      c7! * E ** 2 * sin(2 * M) -
      0.00111 * sin(L - 2 * F) -
      0.00057 * sin(L + 2 * F) +
      0.00056 * E * sin(2 * L + M) -
      0.00042 * sin(3 * L) +
      0.00042 * E * sin(M + 2 * F) +
      0.00038 * E * sin(M - 2 * F) -
      0.00024 * E * sin(2 * L - M) -
      0.00017 * sin(N)
    );
  }
  const W =
    0.00306 -
    0.00038 * E * cos(M) +
    0.00026 * cos(L) -
    0.00002 * cos(L - M) +
    0.00002 * cos(L + M) +
    0.00002 * cos(2 * F);
  return (
    mean -
    0.62801 * sin(L) +
    0.17172 * E * sin(M) -
    0.01183 * E * sin(L + M) +
    0.00862 * sin(2 * L) +
    0.00804 * sin(2 * F) +
    0.00454 * E * sin(L - M) +
    0.00204 * E ** 2 * sin(2 * M) -
    0.0018 * sin(L - 2 * F) -
    0.0007 * sin(L + 2 * F) -
    0.0004 * sin(3 * L) -
    0.00034 * E * sin(2 * L - M) +
    0.00032 * E * sin(M + 2 * F) +
    0.00032 * E * sin(M - 2 * F) -
    0.00028 * E ** 2 * sin(L + 2 * M) +
    0.00027 * E * sin(2 * L + M) -
    0.00017 * sin(N) +
    (phase === 1 ? W : -W)
  );
}

const UNIX_EPOCH = 2440587.5;
/** Dynamical time is so far ahead of the clocks, in milliseconds. */
const AHEAD = 69_000;

/** The phases in a month of the local calendar, by day; months from 0, phases as in `moonPhaseJde`. */
export function moonPhases(year: number, month: number): { day: number; phase: number }[] {
  const first = Math.floor((year + month / 12 - 2000) * 12.3685) - 1;
  const found: { day: number; phase: number }[] = [];
  for (let k = first; k <= first + 3; k++) {
    for (let phase = 0; phase < 4; phase++) {
      const moment = new Date((moonPhaseJde(k, phase) - UNIX_EPOCH) * 86_400_000 - AHEAD);
      if (moment.getFullYear() === year && moment.getMonth() === month) found.push({ day: moment.getDate(), phase });
    }
  }
  return found.sort((a, b) => a.day - b.day);
}

const LIT = '#fff7d6';
const DARK = '#d9d9d9';

/** The moon from 0 new over 4 full to 7 waning crescent; other numbers go round. */
export function moonPhasePaths(cx: number, cy: number, r: number, phase: number): ResolvedPath[] {
  const at = ((Math.trunc(phase) % 8) + 8) % 8 || 0;
  const disc = ellipse(cx, cy, r, r);
  const outline = strokePath(disc, '#595959', 0.5);
  if (at === 0 || at === 4) return [fillPath(disc, at ? LIT : '#404040'), outline];
  const half = arcSegments(cx, cy, r, r, -Math.PI / 2, at < 4 ? Math.PI : -Math.PI);
  const paths = [fillPath(disc, DARK), fillPath([[0, cx, cy - r], ...half, [3]], LIT)];
  if (at % 2) {
    const edge = ellipse(cx, cy, Math.abs(cos(45 * at)) * r, r);
    paths.push(fillPath(edge, at === 3 || at === 5 ? LIT : DARK));
  }
  return [...paths, outline];
}

GENERATORS.moonPhase = (_shape, w, h, { phase = 0 }) =>
  onPaper(
    drawing(moonPhasePaths(w / 2, h / 2, Math.min(w, h) / 2, Number(phase)), textRect(-0.3, h, w + 0.3, h + 0.25)),
  );
