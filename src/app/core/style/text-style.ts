import { commonFields } from '../fields.ts';
import type { Doc, FullStyle, ResolvedTheme, RichText, Shape, Style } from '../types/index.ts';
import { effectiveStyle } from './effective.ts';

/** What a text itself says about all of its characters and all of its paragraphs, over the style of its shape. */
export function styleOfText(text: RichText | undefined): Pick<Style, 'char' | 'para'> {
  const paras = text?.paras ?? [];
  const runs = paras.flatMap(para => para.runs);
  return { char: agreed(runs), para: agreed(paras) };
}

function agreed<T extends object>(parts: readonly { s?: T }[]): Partial<T> | undefined {
  const common = commonFields(parts.map(({ s = {} as T }) => s));
  return Object.keys(common).length > 0 ? common : undefined;
}

/** The complete look of a shape and of its text as a whole. */
export function lookWithText(doc: Doc, shape: Shape, theme: ResolvedTheme): FullStyle {
  const look = effectiveStyle(doc, shape, theme);
  const { char, para } = styleOfText(shape.text);
  return { ...look, char: { ...look.char, ...char }, para: { ...look.para, ...para } };
}
