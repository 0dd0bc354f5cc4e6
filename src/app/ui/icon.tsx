import * as LIBRARY_ICONS from './icons/library.ts';
import { type IconElement, OWN_ICONS } from './icons/own.ts';

const DRAWINGS = { ...LIBRARY_ICONS, ...OWN_ICONS } as Readonly<Record<string, readonly IconElement[]>>;

export const hasIcon = (name: string): boolean => Object.hasOwn(DRAWINGS, name);

const markup = new Map<string, { __html: string }>();

/** The drawing as text, made once for each name: hundreds of icons are looked at after every change of the drawing. */
function markupOf(name: string): { __html: string } {
  let known = markup.get(name);
  if (!known) {
    const tags = DRAWINGS[hasIcon(name) ? name : 'x']!.map(([tag, attributes]) => {
      const words = Object.entries(attributes).map(([key, value]) => `${key}="${value}"`);
      return `<${tag} ${words.join(' ')}/>`;
    });
    known = { __html: tags.join('') };
    markup.set(name, known);
  }
  return known;
}

/** Lines about 1.25 pixels wide at 16 pixels and a little heavier on large icons, in units of the 24-unit grid. */
const strokeWidth = (size: number): number => (size >= 24 ? 1.3 : size >= 14 ? 1.8 : 2.2);

export interface IconProps {
  /** A name of the icon table; an unknown one draws a cross. */
  name: string;
  /** Pixels. */
  size?: number;
  class?: string;
}

/** A line drawing in the colour of the text around it. */
export function Icon({ name, size = 16, class: extra }: IconProps) {
  return (
    <svg
      class={extra ? `icon ${extra}` : 'icon'}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      stroke-width={strokeWidth(size)}
      stroke-linecap="round"
      stroke-linejoin="round"
      aria-hidden="true"
      dangerouslySetInnerHTML={markupOf(name)}
    />
  );
}
