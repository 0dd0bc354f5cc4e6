import { multiplyMatrix } from '../../core/geometry/matrix.ts';
import type { Segments } from '../../core/types/index.ts';
import { type CssColor, readCssColor } from '../../lib/css-color.ts';
import type { Clip } from './clip-window.ts';
import { drawnPicture } from './drawn-picture.ts';
import { matrixOf } from './element-matrix.ts';
import { outlineOf } from './element-outline.ts';
import { UNSEEN } from './expand-uses.ts';
import { maskShade } from './mask-shade.ts';
import { addressOf, namedBy, referenceIn } from './named-by.ts';
import type { Paint, Part } from './part.ts';
import { clipsOf, frameOf } from './read-clips.ts';
import { isCropped, pictureFill, pictureOf, type SvgPicture } from './read-picture.ts';
import { readText, type SvgText, separateTexts } from './read-svg-text.ts';

export interface SvgStroke {
  color: CssColor;
  /** How much of any colour is seen, 0..1. */
  opacity: number;
  /** In the element's own coordinates, as the dashes are. */
  width: number;
  dashes: number[];
  cap: string;
  join: string;
  /** The width doesn't grow with the element. */
  fixed: boolean;
}

export interface SvgOutline extends Part {
  kind: 'outline';
  segs: Segments;
  fill?: CssColor;
  /** How much of any fill is seen, 0..1. */
  fillOpacity: number;
  stroke?: SvgStroke;
  evenOdd: boolean;
  /** What it is cut off at, in the coordinates of the view box. */
  clips: readonly Clip[];
}

export type SvgPart = SvgOutline | SvgPicture | (SvgText & Part);

export interface SvgReading {
  /** The colour that stands for a gradient, of all that it has. */
  ofGradient: (colors: readonly CssColor[]) => CssColor | undefined;
  /** Gradients, patterns and what filters make are wanted as pictures, however many. */
  asPictures?: boolean;
}

/** What is more transparent can't be seen. */
const LEAST_SEEN = 0.002;

/** What a laid out drawing shows, back to front. */
export function readSvg(root: SVGSVGElement, reading: SvgReading): SvgPart[] {
  const parts: SvgPart[] = [];
  separateTexts(root);
  const toView = root.getScreenCTM()?.inverse();
  if (!toView) return parts;
  const outward = matrixOf(toView);
  const paint = painter(root, reading);

  const { asPictures = false } = reading;
  let patterned = 0;
  const walk = (element: Element, above: number, around: readonly Clip[]): void => {
    if (UNSEEN.has(element.localName) || !(element instanceof SVGElement)) return;
    // Letters of the editor's own drawings that stand there once more, in another colour.
    if (element.hasAttribute('data-again')) return;
    const style = getComputedStyle(element);
    if (style.display === 'none') return;
    const part = element !== root ? partOf(element) : undefined;
    const mask = namedBy(element, style.mask);
    const shade = mask instanceof SVGMaskElement ? maskShade(mask) : 1;
    if (part && shade === undefined && isLikePicture(element)) {
      const picture = drawnPicture(part, above, around);
      if (picture) parts.push(picture);
      return;
    }
    if (part && asPictures && style.filter !== 'none') {
      const picture = drawnPicture(part, above, around, 'filtered');
      if (picture) {
        parts.push(picture);
        return;
      }
    }
    const opacity = above * Number(style.opacity) * (shade ?? 1);
    if (opacity < LEAST_SEEN) return;
    const own = part ? clipsOf(part, style) : [];
    // What is drawn in a frame of its own ends there.
    const outer = element instanceof SVGSVGElement && style.overflow !== 'visible' && partOf(element.parentElement);
    if (outer) own.push(frameOf(element, outer.matrix));
    const clips = own.length > 0 ? [...around, ...own] : around;
    const isSeen = style.visibility === 'visible' && part !== undefined;
    if (element.localName === 'text') {
      if (isSeen) parts.push({ ...part, ...readText(element as SVGTextElement, opacity, paint) });
      return;
    }
    if (element.localName === 'image') {
      const picture =
        isSeen && (isCropped(part, clips) ? pictureOf(part, opacity, clips) : drawnPicture(part, above, clips));
      if (picture) parts.push(picture);
      return;
    }
    const segs = isSeen ? outlineOf(element) : [];
    if (part && segs.length > 1) {
      const fillOpacity = opacity * Number(style.fillOpacity);
      const isColorful = asPictures
        ? isShaded(part, style.fill)
        : patterned < MOST_PATTERNED && isPatterned(part, style.fill);
      const picture =
        pictureFill(part, segs, style.fill, fillOpacity, clips) ??
        (isColorful ? drawnPicture(part, above, clips, 'fill') : undefined);
      if (picture?.element === element) patterned++;
      if (picture) parts.push(picture);
      const fill = picture || element.localName === 'line' ? undefined : paint(style.fill, fillOpacity);
      const lines = asPictures && isShaded(part, style.stroke) ? drawnPicture(part, above, clips, 'line') : undefined;
      const stroke = lines ? undefined : strokeOf(style, opacity, paint);
      if (fill || stroke)
        parts.push({
          kind: 'outline',
          ...part,
          segs,
          fill,
          fillOpacity,
          stroke,
          evenOdd: style.fillRule === 'evenodd',
          clips,
        });
      if (lines) parts.push(lines);
    }
    const shown = element.localName === 'switch' ? branchesOf(element).slice(0, 1) : element.children;
    for (const child of shown) walk(child, opacity, clips);
  };

  const partOf = (element: Element | null): Part | undefined => {
    const toScreen = element instanceof SVGGraphicsElement && element.getScreenCTM();
    return toScreen ? { element, matrix: multiplyMatrix(outward, matrixOf(toScreen)) } : undefined;
  };

  walk(root, 1, []);
  return parts;
}

/** So many hatched areas become pictures. In drawings with more, such as maps, their colour will do. */
const MOST_PATTERNED = 200;

/** A tile of the editor's own fill patterns, for which its ground can stand. */
const isOwnTile = ({ firstElementChild: ground, lastElementChild: ink, childElementCount }: Element): boolean =>
  childElementCount === 2 && ground?.localName === 'rect' && /^scale\(/.test(ink?.getAttribute('transform') ?? '');

/** Whether an element is filled with drawings: one colour can't stand for them. */
function isPatterned({ element }: Part, fill: string): boolean {
  let pattern = namedBy(element, fill);
  // A pattern may have its drawing from another one.
  for (let steps = 0; pattern?.childElementCount === 0 && steps < 9; steps++)
    pattern = namedBy(pattern, `url(${addressOf(pattern)})`);
  return pattern instanceof SVGPatternElement && pattern.childElementCount > 0 && !isOwnTile(pattern);
}

/** Whether the fill of an element has several colours. */
const isShaded = ({ element }: Part, fill: string): boolean => {
  const named = namedBy(element, fill);
  return named instanceof SVGGradientElement || named instanceof SVGPatternElement;
};

/** Elements that a picture may stand for: nobody edits them one by one. */
const MOST_IN_PICTURE = 50;

/** Whether nothing gets lost when a picture stands for an element and all in it. */
function isLikePicture(element: Element): boolean {
  const all = element.querySelectorAll('*');
  return all.length <= MOST_IN_PICTURE && ![element, ...all].some(({ localName }) => localName === 'text');
}

/** What a `switch` element may show: the first is shown. */
const branchesOf = (element: Element): Element[] =>
  [...element.children].filter(
    child =>
      child instanceof SVGGraphicsElement &&
      child.requiredExtensions.numberOfItems === 0 &&
      (!child.hasAttribute('systemLanguage') || isReadable(child.systemLanguage)),
  );

const isReadable = (languages: SVGStringList): boolean =>
  Array.from(languages).some(language => navigator.language.toLowerCase().startsWith(language.toLowerCase()));

function painter(root: SVGSVGElement, { ofGradient }: SvgReading): Paint {
  const gradients = new Map<string, CssColor | undefined>();
  const gradientColor = (id: string): CssColor | undefined => {
    if (!gradients.has(id)) {
      const stops = stopsOf(root, id);
      gradients.set(id, stops && ofGradient(stops));
    }
    return gradients.get(id);
  };
  return (value, opacity) => {
    const reference = referenceIn(value);
    // A colour behind the name is for drawings that lack what is named.
    const color = (reference && gradientColor(reference)) || readCssColor(value.replace(/^url\(.*?\)/, ''));
    const alpha = (color?.alpha ?? 0) * opacity;
    return alpha > LEAST_SEEN ? { hex: color!.hex, alpha } : undefined;
  };
}

/**
 * The colours of a gradient, which may have them from another; of a pattern the one that lies behind it. Nothing when the
 * drawing has no such gradient, or one without colours, which shows nothing.
 */
function stopsOf(root: SVGSVGElement, id: string): CssColor[] | undefined {
  const seen = new Set<Element>();
  let gradient = root.querySelector(`[id="${CSS.escape(id)}"]`);
  if (gradient?.localName === 'pattern') {
    const ground = gradient.querySelector('rect');
    const color = ground && readCssColor(getComputedStyle(ground).fill);
    return color ? [color] : [];
  }
  while (gradient && !seen.has(gradient)) {
    seen.add(gradient);
    const stops = [...gradient.children].filter(({ localName }) => localName === 'stop');
    if (stops.length > 0)
      return stops.flatMap(stop => {
        const style = getComputedStyle(stop);
        const color = readCssColor(style.stopColor);
        return color ? [{ hex: color.hex, alpha: color.alpha * Number(style.stopOpacity) }] : [];
      });
    const next = addressOf(gradient);
    gradient = next.startsWith('#') ? root.querySelector(`[id="${CSS.escape(next.slice(1))}"]`) : null;
  }
  return undefined;
}

function strokeOf(style: CSSStyleDeclaration, above: number, paint: Paint): SvgStroke | undefined {
  const width = Number.parseFloat(style.strokeWidth);
  const opacity = above * Number(style.strokeOpacity);
  const color = width > 0 ? paint(style.stroke, opacity) : undefined;
  return (
    color && {
      color,
      opacity,
      width,
      dashes: style.strokeDasharray === 'none' ? [] : style.strokeDasharray.split(/[\s,]+/).map(Number.parseFloat),
      cap: style.strokeLinecap,
      join: style.strokeLinejoin,
      fixed: style.getPropertyValue('vector-effect') === 'non-scaling-stroke',
    }
  );
}
