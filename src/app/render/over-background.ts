import { spanAt } from '../core/geometry/coverage.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../core/style/geometry.ts';
import { lineInk, readableInk } from '../core/style/readable-ink.ts';
import { resolveColor } from '../core/theme/color.ts';
import type {
  ColorRef,
  FillStyle,
  FullStyle,
  Point,
  Rect,
  ResolvedGeom,
  ResolvedPath,
  ResolvedTheme,
  Shape,
} from '../core/types/index.ts';
import { mixColors } from '../lib/color.ts';
import type { RenderContext } from './context.ts';
import { groundBehind } from './dark-background.ts';
import { isDimension } from './dimension/dimension.ts';
import { isWall } from './plan/walls.tsx';

/** The colours that a border gives its title on paper, and the program texts and icons: nobody has chosen them. */
const [TITLE, USUAL] = ['@dk2', '@dk1'];

const hasOwnLetters = ({ style, sol }: Shape): boolean =>
  Boolean(style?.char?.color) && style!.char!.color !== USUAL && !(sol?.border && style!.char!.color === TITLE);

/** What is seen of a ground through a fill, with the fill's own colour; nothing where one doesn't look through it. */
function throughFill({ type, color, transparency }: FillStyle, ground: ColorRef, theme: ResolvedTheme) {
  if (type !== 'solid' || !color || !transparency) return undefined;
  return mixColors(resolveColor(color, theme), resolveColor(ground, theme), transparency);
}

/** What is seen of a ground at a point of a shape that lies on it; nothing where the shape covers it. */
function behindPart(
  paths: readonly ResolvedPath[],
  fill: FillStyle,
  { x, y }: Point,
  ground: ColorRef,
  theme: ResolvedTheme,
): ColorRef | undefined {
  const isSeen = (path: ResolvedPath) => path.fill && path.tone !== 'none' && (path.color || fill.type !== 'none');
  return paths.some(path => isSeen(path) && spanAt([path.segs], x, y)) ? throughFill(fill, ground, theme) : ground;
}

type Context = Pick<RenderContext, 'doc' | 'page' | 'theme' | 'onPaper'>;

/** The colour of letters that a line has beside it, on the background. */
export function inkBeside({ doc, page, theme, onPaper }: Context, line: Shape, ink: ColorRef | undefined) {
  const ground = onPaper || hasOwnLetters(line) ? undefined : groundBehind(doc, page, line, theme);
  return ground ? readableInk(ink, [ground], theme) : ink;
}

/** A shape's style with lines and letters that can be seen on a dark background, unless the user gave them a colour. */
export function styleOverBackground(context: Context, shape: Shape, style: FullStyle): FullStyle {
  const { doc, page, theme, onPaper } = context;
  const ground = onPaper ? undefined : groundBehind(doc, page, shape, theme);
  if (!ground) return style;
  const { fill, line, char, block } = style;
  const own = shape.style ?? {};
  if (shape.kind === 'line') {
    // Other texts of lines have a light ground of their own.
    const isOnGround = isDimension(shape) || !block.background;
    return {
      ...style,
      ...(!own.line?.color && { line: { ...line, color: lineInk(line.color, ground, theme) } }),
      ...(isOnGround && { char: { ...char, color: inkBeside(context, shape, char.color) } }),
    };
  }

  const { paths, text } = shapeGeometry(doc, shape);
  const isIcon = geomOf(doc, shape).t === 'icon';
  const isFilled = fill.type !== 'none' && !isIcon;
  const hasOwnLines = own.line?.color && !(isIcon && own.line.color === USUAL);
  const middle = { x: (text.l + text.r) / 2, y: (text.t + text.b) / 2 };
  const behind = isIcon || isWall(shape) ? ground : behindPart(paths, fill, middle, ground, theme);
  return {
    ...style,
    ...(!isFilled && !hasOwnLines && { line: { ...line, color: lineInk(line.color, ground, theme) } }),
    ...(behind && !hasOwnLetters(shape) && { char: { ...char, color: readableInk(char.color, [behind], theme) } }),
  };
}

/**
 * A shape's geometry with the ground of the texts that it places on a dark background. The fixed colours in which a border
 * is drawn on paper turn light there.
 */
export function geometryOverBackground({ doc, page, theme, onPaper }: Context, shape: Shape): ResolvedGeom {
  const geometry = shapeGeometry(doc, shape);
  const { paths, extra } = geometry;
  const ground = (shape.sol?.border || extra?.items.length) && !onPaper && groundBehind(doc, page, shape, theme);
  if (!ground) return geometry;
  const { fill } = effectiveStyle(doc, shape, theme);
  const behind = ({ x, y, w, h }: Rect) =>
    shape.sol?.border ? ground : behindPart(paths, fill, { x: x + w / 2, y: y + h / 2 }, ground, theme);
  return {
    ...geometry,
    ...(shape.sol?.border && {
      paths: paths.map(path =>
        path.strokeColor?.startsWith('#') ? { ...path, strokeColor: lineInk(path.strokeColor, ground, theme) } : path,
      ),
    }),
    ...(extra && { extra: { ...extra, items: extra.items.map(item => ({ ground: behind(item), ...item })) } }),
  };
}
