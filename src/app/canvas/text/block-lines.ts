import { pixels } from './pixels.ts';
import { keepSelection } from './text-position.ts';

/** Where the web engine puts the baseline, in pixels below a line's top, by font, size and line spacing. */
const baselines = new Map<string, number>();

/** Fonts may still be on their way when a text is first measured. */
const KEPT = 200;

function baselineOf(font: string, spacing: number): number {
  const key = `${font} ${spacing}`;
  let baseline = baselines.get(key);
  if (baseline === undefined) {
    const line = document.createElement('div');
    const mark = document.createElement('span');
    line.style.cssText = 'position: absolute; top: 0; visibility: hidden';
    line.style.font = font;
    line.style.lineHeight = String(spacing);
    mark.style.cssText = 'display: inline-block; width: 0; height: 0';
    line.append('x', mark);
    document.body.append(line);
    baseline = mark.getBoundingClientRect().bottom - line.getBoundingClientRect().top;
    line.remove();
    if (baselines.size >= KEPT || !document.fonts.check(font)) baselines.clear();
    baselines.set(key, baseline);
  }
  return baseline;
}

/** The drawing puts a line's baseline at four fifths of its letters' height. Gives by how many pixels it is lower. */
function baselineShift({ fontStyle, fontWeight, fontFamily }: CSSStyleDeclaration, size: number, spacing: number) {
  return (size * spacing) / 2 + 0.3 * size - baselineOf(`${fontStyle} ${fontWeight} ${size}px ${fontFamily}`, spacing);
}

const rounded = pixels(1);

interface Letters {
  text: Text;
  /** Pixels. */
  size: number;
  css: CSSStyleDeclaration;
  /** The size is that of an element around the text, and not that of the block. */
  isSized: boolean;
}

function lettersIn(block: Element, plain: number): Letters[] {
  const found: Letters[] = [];
  const texts = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const parent = text.parentElement!;
    if (!text.data) continue;
    const css = getComputedStyle(parent);
    const sized = parent.closest('[style*="font-size"]');
    const isSized = sized !== null && sized !== block && block.contains(sized);
    found.push({ text, size: isSized ? Number.parseFloat(css.fontSize) : plain, css, isSized });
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

/**
 * Gives text without a size of its own that size where smaller text stands beside it: lines of small text are lower only
 * where all text of the block has one. `plain` is in pixels.
 */
export function spellOutSizes(editor: HTMLElement, plain: number): void {
  keepSelection(() => {
    for (const block of editor.children) {
      const letters = lettersIn(block, plain);
      if (!letters.some(({ size }) => size < plain - 0.01)) continue;
      for (const { text, isSized } of letters) {
        if (isSized) continue;
        const element = document.createElement('span');
        element.style.fontSize = rounded(plain);
        text.replaceWith(element);
        element.append(text);
      }
    }
  });
}

/** The height that counts for every line of a block, in pixels. */
export function blockSize(block: Element | undefined, plain: number): number {
  if (!(block instanceof HTMLElement)) return plain;
  const { fontSize, zoom } = block.style;
  return (Number.parseFloat(fontSize) || plain) * (Number(zoom) || 1);
}
