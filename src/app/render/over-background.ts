import { geomOf, shapeGeometry } from '../core/style/geometry.ts';
import { lineInk, readableInk } from '../core/style/readable-ink.ts';
import type { ColorRef, FullStyle, Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';
import { groundBehind } from './dark-background.ts';
import { isDimension } from './dimension/dimension.ts';
import { isWall } from './plan/walls.tsx';
import { behindPart } from './through-fill.ts';

/** The colours that a border gives its title on paper, and the program texts and icons: nobody has chosen them. */
const [TITLE, USUAL] = ['@dk2', '@dk1'];

const hasOwnLetters = ({ style, sol }: Shape): boolean =>
  Boolean(style?.char?.color) && style!.char!.color !== USUAL && !(sol?.border && style!.char!.color === TITLE);

/** What a page is drawn with, as far as that tells its ground. */
export type OnGround = Pick<RenderContext, 'doc' | 'page' | 'theme' | 'onPaper'>;

/** The colour of letters that a line has beside it, on the background. */
export function inkBeside({ doc, page, theme, onPaper }: OnGround, line: Shape, ink: ColorRef | undefined) {
  const ground = onPaper || hasOwnLetters(line) ? undefined : groundBehind(doc, page, line, theme);
  return ground ? readableInk(ink, [ground], theme) : ink;
}

/** A shape's style with lines and letters that can be seen on a dark background, unless the user gave them a colour. */
export function styleOverBackground(context: OnGround, shape: Shape, style: FullStyle): FullStyle {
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
