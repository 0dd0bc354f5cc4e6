/** The web engine's unit of layout in pixels. */
const UNIT = 1 / 64;

let surface: CanvasRenderingContext2D | null = null;

/**
 * The drawing puts a line's baseline at four fifths of its letters' height. The web engine puts it where the font wants
 * it, a whole number of pixels below the line's top. Gives the pixels by which it is to be lowered.
 */
function baselineShift({ fontStyle, fontWeight, fontFamily }: CSSStyleDeclaration, size: number, spacing: number) {
  surface ??= document.createElement('canvas').getContext('2d')!;
  surface.font = `${fontStyle} ${fontWeight} ${size}px ${fontFamily}`;
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = surface.measureText('x');
  const height = Math.floor((size * spacing) / UNIT) * UNIT;
  const above = Math.floor(Math.trunc((height - ascent - descent) / 2 / UNIT) * UNIT);
  return (size * spacing) / 2 + 0.3 * size - ascent - above;
}

const rounded = (pixels: number) => `${Math.round(pixels * 1000) / 1000}px`;

interface Letters {
  /** Pixels. */
  size: number;
  css: CSSStyleDeclaration;
  /** The size is that of an element around the text, and not that of the block. */
  isSized: boolean;
}

function lettersIn(block: HTMLElement, plain: number): Letters[] {
  const found: Letters[] = [];
  const texts = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const parent = text.parentElement!;
    if (!text.nodeValue) continue;
    const css = getComputedStyle(parent);
    const sized = parent.closest('[style*="font-size"]');
    const isSized = sized !== null && sized !== block && block.contains(sized);
    found.push({ size: isSized ? Number.parseFloat(css.fontSize) : plain, css, isSized });
  }
  return found;
}

/** Writes only what changes. */
function put(css: CSSStyleDeclaration, name: 'fontSize' | 'top', value: string): void {
  if (css[name] !== value) css[name] = value;
}

/**
 * Gives each block of the editor the height of lines and the baseline that the drawing has for its text. A line is at
 * least as high as its block's own letters: these become as small as the smallest text when all text has a size of its
 * own. `plain` is the size of text without one, in pixels.
 */
export function settleBlocks(editor: HTMLElement, plain: number): void {
  for (const block of editor.children) {
    if (!(block instanceof HTMLElement)) continue;
    const letters = lettersIn(block, plain);
    const smallest = letters.every(({ isSized }) => isSized)
      ? Math.min(plain, ...letters.map(({ size }) => size))
      : plain;
    put(block.style, 'fontSize', smallest < plain - 0.01 ? rounded(smallest) : '');
    const { size, css } = letters.reduce((one, other) => (other.size > one.size ? other : one), {
      size: letters.length > 0 ? 0 : plain,
      css: getComputedStyle(block),
    });
    put(block.style, 'top', rounded(baselineShift(css, size, Number.parseFloat(block.style.lineHeight) || 1.2)));
  }
}

/** The height that counts for every line of a block, in pixels. */
export const blockSize = (block: Element | undefined, plain: number): number =>
  (block instanceof HTMLElement && Number.parseFloat(block.style.fontSize)) || plain;
