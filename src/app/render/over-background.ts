import { spanAt } from '../core/geometry/coverage.ts';
import { apply } from '../core/geometry/matrix.ts';
import { intoBox, parentMatrix, routePoints, worldMatrix } from '../core/model/frame.ts';
import { holdersOf } from '../core/process/steps.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../core/style/geometry.ts';
import { LEAST_LINE_CONTRAST, readableInk } from '../core/style/readable-ink.ts';
import { resolveColor } from '../core/theme/color.ts';
import type {
  ColorRef,
  Doc,
  FillStyle,
  FullStyle,
  Page,
  Point,
  ResolvedGeom,
  ResolvedTheme,
  Shape,
} from '../core/types/index.ts';
import { mixColors } from '../lib/color.ts';
import { backPages } from './back-pages.ts';
import type { RenderContext } from './context.ts';

const known = new WeakMap<Shape, { theme: ResolvedTheme; isDark: boolean }>();

const lineInk = (color: ColorRef | undefined, ground: ColorRef, theme: ResolvedTheme) =>
  readableInk(color, [ground], theme, LEAST_LINE_CONTRAST);

/** Whether dark lines are lost on a part of a background. */
function hasDarkParts(doc: Doc, background: Shape, theme: ResolvedTheme): boolean {
  const last = known.get(background);
  if (last?.theme === theme) return last.isDark;
  const { paths } = shapeGeometry(doc, background);
  const isDark = paths.some(({ fill, color }) => fill && color && lineInk('@dk1', color, theme) !== '@dk1');
  known.set(background, { theme, isDark });
  return isDark;
}

/** The background that lies behind a page, where that is dark, with the page that it is on. */
export function darkBackground(doc: Doc, page: Page, theme: ResolvedTheme): { on: Page; shape: Shape } | undefined {
  for (const on of page.backPage ? [page, ...backPages(doc, page).toReversed()] : [page]) {
    // It is the hindmost shape of its page.
    const shape = on.shapes[on.root[0] ?? ''];
    if (shape?.sol?.background) return hasDarkParts(doc, shape, theme) ? { on, shape } : undefined;
  }
  return undefined;
}

/** The point of the page by which the ground of a shape's letters, or of a line, is told. */
function placeOf(doc: Doc, page: Page, shape: Shape): Point {
  if (shape.kind === 'line') {
    const points = routePoints(shape);
    return apply(parentMatrix(page, shape), points[points.length >> 1]!);
  }
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  return apply(worldMatrix(page, shape), { x: (l + r) / 2, y: (t + b) / 2 });
}

/** The colour of a dark background behind a shape; nothing where the shape stands on something else. */
export function groundBehind(doc: Doc, page: Page, shape: Shape, theme: ResolvedTheme): ColorRef | undefined {
  const background = darkBackground(doc, page, theme);
  if (!background || shape.sol?.background) return undefined;
  for (const holder of holdersOf(page, shape)) {
    if (geomOf(doc, holder).t !== 'none' && effectiveStyle(doc, holder, theme).fill.type !== 'none') return undefined;
  }
  const { x, y } = intoBox(background.on, background.shape, placeOf(doc, page, shape));
  const { paths } = shapeGeometry(doc, background.shape);
  return paths.findLast(({ fill, segs }) => fill && spanAt([segs], x, y))?.color;
}

/** The colours that a border gives its title on paper, and the program an icon: nobody has chosen them. */
const [TITLE, ICON] = ['@dk2', '@dk1'];

/** What is seen of a ground through a fill, with the fill's own colour; nothing where one doesn't look through it. */
function throughFill({ type, color, transparency }: FillStyle, ground: ColorRef, theme: ResolvedTheme) {
  if (type !== 'solid' || !color || !transparency) return undefined;
  return mixColors(resolveColor(color, theme), resolveColor(ground, theme), transparency);
}

type Context = Pick<RenderContext, 'doc' | 'page' | 'theme' | 'onPaper'>;

/** A shape's style with lines and letters that can be seen on a dark background, unless the user gave them a colour. */
export function styleOverBackground({ doc, page, theme, onPaper }: Context, shape: Shape, style: FullStyle): FullStyle {
  const ground = onPaper ? undefined : groundBehind(doc, page, shape, theme);
  if (!ground) return style;
  const { fill, line, char } = style;
  const own = shape.style ?? {};
  const hasOwnLetters = own.char?.color && !(shape.sol?.border && own.char.color === TITLE);
  if (shape.kind === 'line')
    return own.line?.color ? style : { ...style, line: { ...line, color: lineInk(line.color, ground, theme) } };

  const { paths, text } = shapeGeometry(doc, shape);
  const isIcon = geomOf(doc, shape).t === 'icon';
  const isFilled = fill.type !== 'none' && !isIcon;
  const hasOwnLines = own.line?.color && !(isIcon && own.line.color === ICON);
  const [x, y] = [(text.l + text.r) / 2, (text.t + text.b) / 2];
  const isCovered = isFilled && paths.some(path => path.fill && path.tone !== 'none' && spanAt([path.segs], x, y));
  const behind = isCovered ? throughFill(fill, ground, theme) : ground;
  return {
    ...style,
    ...(!isFilled && !hasOwnLines && { line: { ...line, color: lineInk(line.color, ground, theme) } }),
    ...(behind && !hasOwnLetters && { char: { ...char, color: readableInk(char.color, [behind], theme) } }),
  };
}

/** A shape's geometry; the fixed colours in which a border is drawn on paper turn light on a dark background. */
export function geometryOverBackground({ doc, page, theme, onPaper }: Context, shape: Shape): ResolvedGeom {
  const geometry = shapeGeometry(doc, shape);
  const ground = shape.sol?.border && !onPaper ? groundBehind(doc, page, shape, theme) : undefined;
  if (!ground) return geometry;
  const { paths, extra } = geometry;
  return {
    ...geometry,
    paths: paths.map(path =>
      path.strokeColor?.startsWith('#') ? { ...path, strokeColor: lineInk(path.strokeColor, ground, theme) } : path,
    ),
    ...(extra && { extra: { ...extra, items: extra.items.map(item => ({ ground, ...item })) } }),
  };
}
