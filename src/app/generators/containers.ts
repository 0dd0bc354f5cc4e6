/*
 * Draws containers: a body, usually with a band for the heading along one side, in one of several
 * looks. The generator settles the side and size of the heading, derives the band and the text
 * area from them, and passes all of it as a frame to the look chosen by the style number. A look
 * returns its paths from back to front and may replace the text area.
 */
import { BASE_GENERATORS } from '../core/presets/generator.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { GenParams, ResolvedGeom, ResolvedPath, Segments, Shape, TextRect, Tone } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, rrect, line, P } = PATH_KIT;

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** What the looks of containers are drawn from. */
interface Frame {
  w: number;
  h: number;
  heading: string;
  headingSize: number;
  band?: Box;
  /** Where the text goes unless the look says otherwise. */
  text: TextRect;
}

/**
 * Without a `text` of its own, a look gets the text area of the frame.
 */
type Look = (frame: Frame) => { paths: ResolvedPath[]; text?: TextRect };

const body = ({ w, h }: Frame, tone: Tone, stroke = true) => P(rect(0, 0, w, h), tone, true, stroke);

const outline = (segs: Segments) => P(segs, 'line', false);

/**
 * Without a band this is an empty list, so looks can spread it unconditionally.
 */
const heading = ({ band }: Frame, tone: Tone, stroke = true): ResolvedPath[] =>
  band ? [P(rect(band.x, band.y, band.w, band.h), tone, true, stroke)] : [];

const roundHeading = ({ band }: Frame, radius: (band: Box) => number): ResolvedPath[] =>
  band ? [P(rrect(band.x, band.y, band.w, band.h, radius(band)))] : [];

const plain: Look = frame => ({ paths: [body(frame, 'none')] });

const twoTone =
  (bodyTone: Tone, headingTone: Tone, headingStroke = true): Look =>
  frame => ({ paths: [body(frame, bodyTone), ...heading(frame, headingTone, headingStroke)] });

const corners: Look = frame => {
  const { w, h } = frame;
  // Two arms on one side cover at most half of it: a box 0.8 high gets arms of 0.2.
  const k = Math.min(0.3, w / 4, h / 4);
  const marks = [
    ...line({ x: 0, y: k }, { x: 0, y: 0 }, { x: k, y: 0 }),
    ...line({ x: w - k, y: 0 }, { x: w, y: 0 }, { x: w, y: k }),
    ...line({ x: w, y: h - k }, { x: w, y: h }, { x: w - k, y: h }),
    ...line({ x: k, y: h }, { x: 0, y: h }, { x: 0, y: h - k }),
  ];
  return { paths: [body(frame, 'none', false), outline(marks)] };
};

const belt: Look = frame => ({
  paths: [body(frame, 'none'), ...roundHeading(frame, ({ w, h }) => Math.min(w, h) / 2)],
});

const bracket: Look = frame => {
  const { h, text } = frame;
  const side = line({ x: 0.15, y: 0 }, { x: 0, y: 0 }, { x: 0, y: h }, { x: 0.15, y: h });
  // A heading at the top or bottom starts at the bracket's side, so its text moves in from 0.08 to
  // 0.1.
  const across = frame.band && frame.heading !== 'left' && frame.heading !== 'right';
  return { paths: [body(frame, 'none', false), outline(side)], text: across ? { ...text, l: 0.1 } : text };
};

const bevel: Look = frame => {
  // The side with the heading gives up the heading's full size, the others a rim of 0.08. A 3 by 2
  // box with 0.3 at the top leaves an inner area of 2.84 by 1.62.
  const inset = (side: string) => (frame.heading === side ? frame.headingSize : 0.08);
  const [l, t] = [inset('left'), inset('top')];
  const inner = rect(l, t, frame.w - l - inset('right'), frame.h - t - inset('bottom'));
  return { paths: [body(frame, 'light'), P(inner, 'white'), ...heading(frame, 'norm', false)] };
};

const tabs: Look = frame => {
  const { w, h, band, headingSize } = frame;
  // A tab is drawn only at the top; headings on other sides become an ordinary band.
  if (band && frame.heading !== 'top') return twoTone('lighter', 'norm')(frame);
  const top = band ? headingSize : 0;
  const page = P(rect(0, top, w, h - top), 'lighter');
  if (!band) return { paths: [page] };
  // Half the width is the upper limit and wins over the minimum of 1.2: a width of 2 gives 1, 3
  // gives 1.2 and 5 gives 1.75.
  const k = Math.min(0.5 * w, Math.max(1.2, 0.35 * w));
  // The tab comes after the page and reaches 0.04 into it, so its rounded lower corners leave no
  // gap at the page's edge.
  return {
    paths: [page, P(rrect(0, 0, k, headingSize + 0.04, 0.05))],
    text: textRect(0.08, 0, k, headingSize),
  };
};

const callout: Look = frame => {
  const { w, headingSize } = frame;
  if (frame.heading !== 'top') return twoTone('none', 'norm')(frame);
  const k = Math.min(0.6 * w, 2);
  // The balloon stands 0.05 above the box, and its pointer reaches 0.12 below the heading.
  const balloon = line(
    { x: 0.1, y: -0.05 },
    { x: k, y: -0.05 },
    { x: k, y: headingSize },
    { x: 0.35, y: headingSize },
    { x: 0.25, y: headingSize + 0.12 },
    { x: 0.25, y: headingSize },
    { x: 0.1, y: headingSize },
  );
  return { paths: [body(frame, 'none'), P([...balloon, [3]])], text: textRect(0.15, -0.05, k, headingSize) };
};

const banner: Look = frame => {
  const { w, h } = frame;
  // The body has no outline, so this line alone marks the lower edge under a top heading.
  const foot = frame.heading === 'top' ? [outline(line({ x: 0, y: h }, { x: w, y: h }))] : [];
  return { paths: [body(frame, 'lighter', false), ...heading(frame, 'norm', false), ...foot] };
};

const rounded: Look = frame => {
  const { w, h } = frame;
  // Small boxes get smaller radii: at a height of 0.9 the corners have 0.15 instead of 0.2.
  const page = P(rrect(0, 0, w, h, Math.min(0.2, w / 6, h / 6)), 'lighter');
  return { paths: [page, ...roundHeading(frame, band => Math.min(0.12, band.w / 4, band.h / 4))] };
};

/**
 * The dark copy must come first, so that the body leaves only a strip of 0.06 at the right and
 * bottom, outside the box.
 */
const shadow: Look = frame => ({
  paths: [
    P(rect(0.06, 0.06, frame.w, frame.h), 'darker', true, false),
    body(frame, 'white'),
    ...heading(frame, 'light'),
  ],
});

/** The looks 1 to 14, in the order of the Containers stencil. */
const LOOKS: Look[] = [
  plain,
  twoTone('lighter', 'norm'),
  corners,
  twoTone('light', 'darker'),
  twoTone('lighter', 'light', false),
  belt,
  bracket,
  bevel,
  twoTone('lighter', 'norm'),
  tabs,
  callout,
  banner,
  rounded,
  shadow,
];

/**
 * A side that isn't listed gets its band at the top, as 'top' itself does.
 */
function headingBand(side: string, size: number, w: number, h: number): Box | undefined {
  switch (side) {
    case 'none':
      return undefined;
    case 'left':
      return { x: 0, y: 0, w: size, h };
    case 'right':
      return { x: w - size, y: 0, w: size, h };
    case 'bottom':
      return { x: 0, y: h - size, w, h: size };
    default:
      return { x: 0, y: 0, w, h: size };
  }
}

BASE_GENERATORS.container = ({ cont }: Shape, w: number, h: number, params: GenParams): ResolvedGeom => {
  // A style that is missing, not a number, zero or negative becomes 1.
  const style = Number(params.style) > 0 ? Number(params.style) : 1;
  // Looks 2 and 9 are drawn alike; they differ in where the heading goes when the shape names no
  // side.
  const side = cont?.heading ?? (style === 9 ? 'left' : 'top');
  const headingSize = cont?.headingSize ?? 0.3;
  const band = headingBand(side, headingSize, w, h);
  const upright = side === 'left' || side === 'right';
  const text = band
    ? upright
      ? textRect(band.x, band.y + 0.05, band.x + band.w, band.y + band.h - 0.05)
      : textRect(band.x + 0.08, band.y, band.x + band.w - 0.08, band.y + band.h)
    : textRect(0, 0, 0, 0);
  // Styles count from 1, the list from 0. A number beyond the list, such as 15, or a fraction
  // finds no entry and is drawn as a banner.
  const look = LOOKS[style - 1] ?? banner;
  const drawn = look({ w, h, heading: side, headingSize, band, text });
  return drawing(drawn.paths, drawn.text ?? text);
};
