/*
 * Draws the card of a person in an organization chart in one of ten looks. The generator works out
 * the room for a picture, picks a look by its number and lets it return paths and, where needed,
 * its own text area. Looks marked `isLight` pass through `onPaper`, the others are returned as
 * drawn.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath, TextRect } from '../../core/types/index.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The look of an organization card or a timeline, in the order of its gallery. */
    style?: number;
    /** False hides the picture of an organization card. */
    showPicture?: boolean;
  }
}

const { rect, rrect, line, ellipse, P } = PATH_KIT;

/** `left` is where text may begin beside the picture. */
type Card = (w: number, h: number, left: number) => { paths: ResolvedPath[]; text?: TextRect; isLight?: boolean };

/** An area that takes the shape's colour or is outlined only, as a part of a card. */
const plain = (x: number, y: number, w: number, h: number) => P(rect(x, y, w, h), 'norm', true, false);

const classic: Card = (w, h) => ({ paths: [P(rect(0, 0, w, h))] });

/**
 * The strip is at most 0.12 wide, so text that starts 0.12 after `left` clears it.
 */
const belt: Card = (w, h, left) => ({
  paths: [P(rect(0, 0, w, h), 'lighter'), plain(0, 0, Math.min(0.12, 0.06 * w), h)],
  text: textRect(left + 0.12, 0, w, h),
  isLight: true,
});

const card: Card = (w, h, left) => ({
  paths: [P(rect(0, 0, w, h), 'white'), plain(0, 0, w, 0.28 * h)],
  text: textRect(left, 0.28 * h, w, h),
  isLight: true,
});

const bubble: Card = (w, h) => ({ paths: [P(rrect(0, 0, w, h, h / 2))] });

const tab: Card = (w, h, left) => ({
  paths: [P(rect(0, 0.18 * h, w, 0.82 * h), 'lighter'), P(rrect(0.08 * w, 0, 0.4 * w, 0.3 * h, 0.04))],
  text: textRect(left, 0.25 * h, w, h),
  isLight: true,
});

const outline: Card = (w, h) => ({ paths: [P(rect(0, 0, w, h), 'none')], isLight: true });

const shaded: Card = (w, h, left) => ({
  paths: [P(rect(0, 0, w, h), 'lighter'), plain(0, 0.78 * h, w, 0.22 * h)],
  text: textRect(left, 0, w, 0.8 * h),
  isLight: true,
});

const notched: Card = (w, h) => {
  // The cut corner: a card of 2 by 1 gives 0.35, so the slope runs from (1.65, 0) to (2, 0.35).
  const d = Math.min(0.35 * h, 0.2 * w);
  const corners = line({ x: 0, y: 0 }, { x: w - d, y: 0 }, { x: w, y: d }, { x: w, y: h }, { x: 0, y: h });
  return { paths: [P([...corners, [3]])] };
};

const underline: Card = (w, h) => ({
  paths: [P(rect(0, 0, w, h), 'none', true, false), plain(0, h - 0.06, w, 0.06)],
  isLight: true,
});

const badge: Card = (w, h, left) => {
  // `d` is a radius. On a card of 2 by 1 it is 0.4, the circle ends at 0.86 and text without a
  // picture starts at 0.92.
  const d = Math.min(0.42 * h, 0.2 * w);
  return {
    paths: [P(rrect(0, 0, w, h, Math.min(0.12, h / 4)), 'lighter'), P(ellipse(d + 0.06, h / 2, d, d))],
    text: textRect(left || 2 * d + 0.12, 0, w, h),
    isLight: true,
  };
};

/**
 * The place in this list is the style number, so a new look belongs at the end.
 */
const CARDS = [classic, belt, card, bubble, tab, outline, shaded, notched, underline, badge];

GENERATORS.orgCard = ({ sol, image }, w, h, params) => {
  // Only an explicit false hides the picture. On a card of 2 by 1 it reserves 0.6 plus a gap of
  // 0.08; without a picture, text may start at 0.
  const left = image && sol?.showPicture !== false ? Math.min(0.8 * h, 0.3 * w) + 0.08 : 0;
  // A style that is missing, not a number or out of range finds no entry and gives the classic
  // card.
  const { paths, text, isLight } = (CARDS[Number(sol?.style ?? params.style)] ?? classic)(w, h, left);
  const geometry = drawing(paths, text ?? textRect(left, 0, w, h));
  return isLight ? onPaper(geometry) : geometry;
};
