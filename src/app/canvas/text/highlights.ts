import { isClear } from './shown-style.ts';

let surface: CanvasRenderingContext2D | null = null;

/**
 * Gives highlights the height that the drawing has for them: that of the letters, from a fifth below the baseline. The
 * web engine would fill the whole line. It paints the colour only behind the letters themselves, and a band does the rest.
 */
export function settleHighlights(editor: HTMLElement): void {
  for (const element of editor.querySelectorAll<HTMLElement>('[style*="background-color"]')) {
    const { style } = element;
    const color = style.backgroundColor;
    const isOff = isClear(color);
    const { font, fontSize } = getComputedStyle(element);
    const size = Number.parseFloat(fontSize);
    surface ??= document.createElement('canvas').getContext('2d')!;
    surface.font = font;
    const top = surface.measureText('x').fontBoundingBoxAscent - 0.8 * size;
    const background = isOff ? 'none' : `linear-gradient(${color}, ${color}), none`;
    if (style.backgroundImage === background) continue;
    Object.assign(style, {
      backgroundImage: background,
      backgroundSize: `100% ${size}px`,
      backgroundPosition: `0 ${top}px`,
      backgroundRepeat: 'no-repeat',
      backgroundClip: isOff ? '' : 'border-box, text',
    });
  }
}
