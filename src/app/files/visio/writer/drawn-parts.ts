import { placeAmong } from '../../../core/geometry/lies-among.ts';
import { hasText } from '../../../core/model/rich-text.ts';
import { rectSegs, roundRectSegs } from '../../../core/presets/path-kit.ts';
import { geomOf, shapeGeometry } from '../../../core/style/geometry.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import type {
  Doc,
  FillStyle,
  FullStyle,
  LineStyle,
  Page,
  ResolvedPath,
  Segments,
  Shape,
  TextItem,
} from '../../../core/types/index.ts';
import { fillBaseColor, toneFill } from '../../../render/fill.tsx';
import { itemText } from '../../../render/item-text.ts';
import { inShapesColors } from '../../../render/own-colors.ts';
import { isWall, wallGap, wallPens } from '../../../render/plan/walls.tsx';
import { inkOn } from '../../../render/shape.tsx';
import { ICON_PLATE } from '../../../render/shape-paint.ts';
import { itemAngle, writingMirror } from '../../../render/text-turn.ts';
import type { Palette } from './style-cells.ts';

interface DrawnPath {
  segs: Segments;
  fill: boolean;
  stroke: boolean;
  /** It is filled already by one that it lies in. */
  isWithin?: true;
}

/** Paths that look alike, in inches of the shape's box. A path has the fill or the line only where it says so. */
export interface Look {
  paths: DrawnPath[];
  fill?: FillStyle;
  line?: LineStyle;
}

/** What a shape draws, back to front. */
export interface DrawnParts {
  looks: Look[];
  /** Texts that stand in it beside its own. */
  texts: TextItem[];
  /** One shape of a file can show it: its outline has the shape's own look throughout. */
  simple: boolean;
}

export function drawnParts(doc: Doc, page: Page, shape: Shape, style: FullStyle, palette: Palette): DrawnParts {
  const { paths, extra } = shapeGeometry(doc, shape);
  const looks = new Looks();
  const gap = wallGap(doc, page, shape, palette.theme);
  if (gap) {
    const { x, y, w, h } = gap.area;
    looks.add(rectSegs(x, y, w, h), { type: 'solid', color: gap.color }, undefined);
    looks.add(
      [
        [0, x, y],
        [1, x, y + h],
        [0, x + w, y],
        [1, x + w, y + h],
      ],
      undefined,
      wallLine(gap.line),
    );
  }
  const geom = geomOf(doc, shape);
  if (isWall(shape)) {
    const { outline, inside } = wallPens(doc, page, palette.theme, shape);
    for (const pen of inside ? [outline, inside] : [outline]) {
      for (const { segs } of paths) looks.add(segs, undefined, wallLine(pen));
    }
  } else if (geom.t === 'icon' && geom.mode !== 'fill') addIcon(looks, shape, style, palette, paths);
  else {
    for (const path of paths) {
      const shown = inShapesColors(path, style, palette.theme);
      looks.add(path.segs, fillOf(shown, style, palette), lineOf(shown, style.line));
    }
  }

  const texts = (extra?.items ?? [])
    .map(item => ({ ...item, text: itemText(page, shape, item), angle: itemAngle(page, shape, item) }))
    .filter(item => item.text && !(item.isTitle && hasText(shape)));
  const { all } = looks;
  const isOwn = ({ fill, line }: Look) =>
    (fill === undefined || fill === style.fill) && (line === undefined || line === style.line);
  return {
    looks: all,
    texts: readable(page, shape, texts),
    simple: texts.length === 0 && all.every(isOwn) && all.length < 2,
  };
}

const wallLine = ({ color, width }: { color: string; width: number }): LineStyle => ({
  pattern: 1,
  color,
  weight: width * 72,
  cap: 'square',
});

class Looks {
  readonly all: Look[] = [];

  /**
   * Puts a path on top of the others, to the last ones when they can look the same. Files fill all outlines of a shape
   * together: where two lie over each other there is a hole.
   */
  add(segs: Segments, fill: FillStyle | undefined, line: LineStyle | undefined): void {
    if (!segs.length) return;
    const last = this.all.at(-1);
    const path: DrawnPath = { segs, fill: fill !== undefined, stroke: line !== undefined };
    const isAlikeLast = last && isAlike(last.fill, fill) && isAlike(last.line, line);
    const place = isAlikeLast && fill && fill.type !== 'none' ? placeAmong(segs, last.paths) : 'beside';
    if (isAlikeLast && place !== 'over' && !(place === 'within' && fill!.transparency)) {
      last.paths.push(place === 'within' ? { ...path, fill: false, isWithin: true } : path);
      if (fill) last.fill ??= fill;
      if (line) last.line ??= line;
    } else this.all.push({ paths: [path], ...(fill && { fill }), ...(line && { line }) });
  }
}

const isAlike = (a: object | undefined, b: object | undefined) =>
  !a || !b || a === b || JSON.stringify(a) === JSON.stringify(b);

/** The fill of a path; nothing where it has none. */
function fillOf(path: ResolvedPath, style: FullStyle, { theme }: Palette): FillStyle | undefined {
  if (!path.fill || path.tone === 'line' || path.tone === 'none') return undefined;
  if (path.color) return { type: 'solid', color: resolveColor(path.color, theme) };
  if (path.tone === 'norm') return style.fill;
  const { fill, opacity = 1 } = toneFill(theme, style, path.tone, '', []);
  if (fill === 'none') return undefined;
  return { type: 'solid', color: fill, ...(opacity < 1 && { transparency: 1 - opacity }) };
}

/** The line of a path; nothing where it has none. */
function lineOf({ stroke, strokeColor, strokeW, dash }: ResolvedPath, line: LineStyle): LineStyle | undefined {
  if (!stroke) return undefined;
  if (!strokeColor && (!(strokeW || dash) || line.pattern === 0)) return line;
  return {
    ...line,
    pattern: dash || line.pattern || 1,
    ...(strokeColor && { color: strokeColor }),
    ...(strokeW && { weight: strokeW }),
  };
}

/** Line icons are drawn in one colour, on a plate when the shape is filled. */
function addIcon(
  looks: Looks,
  { w, h }: Shape,
  { fill, line, char }: FullStyle,
  { theme }: Palette,
  paths: readonly ResolvedPath[],
): void {
  const color = inkOn(fillBaseColor(theme, fill), resolveColor(line.pattern ? line.color : char.color, theme));
  const pen: LineStyle = { pattern: line.pattern || 1, color, weight: line.weight };
  if ((fill.type ?? 'none') !== 'none')
    looks.add(roundRectSegs(0, 0, w, h, ICON_PLATE * Math.min(w, h)), fill, undefined);
  for (const path of paths) looks.add(path.segs, path.fill ? { type: 'solid', color } : undefined, pen);
}

const OTHER_SIDE = { left: 'right', right: 'left', center: 'center' } as const;

/** In a mirrored shape texts are readable too, and stay as near to what is drawn beside them. */
function readable(page: Page, shape: Shape, texts: readonly TextItem[]): TextItem[] {
  if (writingMirror(page, shape)?.x !== -1) return [...texts];
  return texts.map(item => ({ ...item, align: OTHER_SIDE[item.align ?? 'center'] }));
}
