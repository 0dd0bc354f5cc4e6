import { pointDistance } from '../../geometry/rect.ts';
import type { Point, Shape } from '../../types/index.ts';
import { type Leg, legAt, legsOf, sharedBy, type Way } from './legs.ts';

/** A connector as a reader follows it. */
export interface Course {
  line: Shape;
  way: Way;
  /** It has no arrowheads: where others branch off it, nothing says which way they lead. */
  isPlain?: boolean;
  /** He follows it from its end. */
  isTurned?: boolean;
}

/** Two shapes that nobody joined, and the connectors that seem to join them. */
export interface FalseJoin {
  from: string;
  to: string;
  lines: readonly Course[];
  /** A line only turns right before a shape, which it would touch if it ended there. */
  isVague?: boolean;
}

/** Legs this close lie on each other, and together for longer than this. */
const [ON, TOGETHER] = [0.03, 0.02];
/** A branch that turns off so close before the shape of another line hides its arrowhead. */
const LATE = 0.21;
/** The same where several turn off at one place, which else are the branches of a tree. */
const TOO_LATE = 0.15;
/** A way is as easy to follow as another that turns less by this. */
const SLIGHT = 0.1;
/** At a shape with more lines nobody follows a single one; he only sees what runs straight on. */
const MAX_AT_SHAPE = 16;

const beginOf = ({ line, isTurned }: Course) => line.conn?.[isTurned ? 'end' : 'begin']?.shape;
const endOf = ({ line, isTurned }: Course) => line.conn?.[isTurned ? 'begin' : 'end']?.shape;

const turnedWays = new WeakMap<Way, Way>();

function turned(course: Course): Course {
  const way = turnedWays.get(course.way) ?? course.way.toReversed();
  turnedWays.set(course.way, way);
  return { ...course, way, isTurned: true };
}

/**
 * The pairs of shapes that a connector seems to join with others which rightly share parts of its way, though no line leads
 * from one to the other. `at` gives the connectors at a shape.
 */
export function falseJoins(own: Course, at: (shape: string) => readonly Course[]): FalseJoin[] {
  const joins = joinsAlong(own, at);
  return own.isPlain ? [...joins, ...joinsAlong(turned(own), shape => at(shape).map(turned))] : joins;
}

function joinsAlong(own: Course, at: (shape: string) => readonly Course[]): FalseJoin[] {
  const few = (shape: string | undefined) => {
    const courses = shape === undefined ? [] : at(shape);
    return courses.length > MAX_AT_SHAPE ? [] : courses;
  };
  const from = (shape: string | undefined) => few(shape).filter(course => beginOf(course) === shape);
  const to = (shape: string | undefined) => few(shape).filter(course => endOf(course) === shape);
  const isBeside = (course: Course) => course.line.id !== own.line.id && sharesWay(own.way, course.way);
  const target = endOf(own);
  const arrivals = (target === undefined ? [] : at(target)).filter(
    course => endOf(course) === target && isBeside(course),
  );
  const beside = new Set([...from(beginOf(own)), ...to(target)].filter(isBeside));
  if (arrivals.length + beside.size === 0) return [];

  const joins: FalseJoin[] = [];
  const add = (one: string | undefined, other: string | undefined, lines: readonly Course[]) => {
    if (one === undefined || other === undefined || one === other) return;
    if (from(one).some(course => endOf(course) === other)) return;
    joins.push({ from: one, to: other, lines });
  };
  // Those that part to both sides are the branches of a tree.
  for (const other of own.isTurned ? [] : arrivals)
    if (meetHeadOn(own.way, other.way)) add(beginOf(own), beginOf(other), [own, other]);
  for (const trunk of [own, ...beside]) {
    const isOwn = trunk === own;
    const leaving = from(beginOf(trunk)).flatMap(course => {
      const off = endOf(course) !== endOf(trunk) && parting(course.way, trunk.way);
      return off ? { course, off } : [];
    });
    const joining = to(endOf(trunk)).flatMap(course => {
      const on = beginOf(course) !== beginOf(trunk) && parting([...course.way].reverse(), trunk.way);
      return on ? { course, on } : [];
    });
    // Who comes from a line that joins this one further on may as well go back to where a branch leaves.
    for (const { course: first, on } of joining) {
      for (const { course: second, off } of leaving) {
        if (!isOwn && first.line.id !== own.line.id && second.line.id !== own.line.id) continue;
        if (isEasier(trunk.way, first.way, on, second.way, off))
          add(beginOf(first), endOf(second), [trunk, first, second]);
      }
    }
    const end = trunk.way.at(-1)!;
    const late = leaving.filter(({ off }) => {
      const passed = pointDistance(off[1]!, trunk.way[0]!);
      const most = Math.max(Math.min(LATE, passed / 1.5), trunk.isPlain ? passed / 2 : 0);
      return pointDistance(off[1]!, end) < most && turnsOf(off.slice(0, 3)) > SLIGHT;
    });
    const [first] = late;
    const isHidden = late.length === 1 || late.some(({ off }) => pointDistance(off[1]!, end) < TOO_LATE);
    if (first && isHidden && (isOwn || late.some(({ course }) => course.line.id === own.line.id)))
      add(endOf(trunk), endOf(first.course), [trunk, ...late.map(({ course }) => course)]);
  }
  return joins;
}

/** Whether two ways that go on as one come to that from opposite sides: they read as one straight line with a branch. */
function meetHeadOn(a: Way, b: Way): boolean {
  const [one, other] = [parting([...a].reverse(), b), parting([...b].reverse(), a)];
  if (!one?.[2] || !other?.[2] || pointDistance(one[1]!, other[1]!) > ON) return false;
  return turnsOf([one[2], one[1]!, other[2]]) < SLIGHT;
}

/** Whether one gets from a line that joins a trunk to one that leaves it as easily as along the trunk, or to its own end. */
function isEasier(trunk: Way, joining: Way, on: Way, leaving: Way, off: Way): boolean {
  const back = parting(trunk, leaving)?.slice(1).reverse();
  const between = back && parting(back, joining)?.slice(1);
  if (!between) return false;
  const [seeming, meant] = [2, 0].map(i => turnsOf([on[i], ...between, off[i]].flatMap(p => p ?? []))) as [
    number,
    number,
  ];
  if (seeming < meant + SLIGHT) return true;
  const [ahead, , behind] = on;
  if (!behind || !off[2]) return false;
  const own = turnsOf([behind, on[1]!, ...joining.slice(joining.indexOf(ahead!))]);
  return turnsOf([behind, ...between, ...off.slice(2)]) < own + SLIGHT;
}

/** Whether two ways lie on each other somewhere. */
const sharesWay = (a: Way, b: Way): boolean => {
  const others = legs(b);
  return legs(a).some(leg => others.some(other => doShare(leg, other)));
};

const NOBODY = {} as Shape;
const known = new WeakMap<Way, readonly Leg[]>();

function legs(way: Way): readonly Leg[] {
  const found = known.get(way) ?? legsOf(NOBODY, way);
  known.set(way, found);
  return found;
}

const doShare = (a: Leg, b: Leg): boolean =>
  a.isLevel === b.isLevel && Math.abs(a.at - b.at) < ON && sharedBy(a, b) > TOGETHER;

/** Where a way leaves another one for good: the corner before, the place itself, and the corners that follow. */
function parting(way: Way, other: Way): Way | undefined {
  const others = legs(other);
  for (let i = way.length - 2; i >= 0; i--) {
    const leg = legAt(NOBODY, way, i);
    const shared = leg && others.find(other => doShare(leg, other));
    if (!shared) continue;
    const [from, to] = [way[i]!, way[i + 1]!];
    const key = leg.isLevel ? 'x' : 'y';
    const isForth = to[key] > from[key];
    const place = { ...to, [key]: isForth ? Math.min(leg.to, shared.to) : Math.max(leg.from, shared.from) };
    return [from, place, ...way.slice(i + 1).filter(p => pointDistance(p, place) > TOGETHER)];
  }
  return undefined;
}

/** How much a way turns, and how far from its first direction it ends: a right angle counts as 1. */
function turnsOf(points: readonly Point[]): number {
  const ways = points.slice(1).flatMap((p, i) => {
    const [x, y] = [p.x - points[i]!.x, p.y - points[i]!.y];
    const length = Math.hypot(x, y);
    return length > TOGETHER ? { x: x / length, y: y / length } : [];
  });
  return ways.reduce((sum, { x, y }, i) => {
    const before = ways.at(i - 1)!;
    return sum + 1 - x * before.x - y * before.y;
  }, 0);
}
