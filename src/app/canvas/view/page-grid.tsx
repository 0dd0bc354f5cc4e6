import { useRef } from 'preact/hooks';
import { rectInside } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { gridOrigin, gridStep, heavyEvery } from '../../core/view/units.ts';
import { ppi } from '../../core/view/viewport.ts';
import { luminance } from '../../lib/color.ts';
import type { Size } from './near.ts';

const MOST_LINES = 2000;
/** The luminance of paper below which the grid is light, and from which on paper is white. */
const DARK = 0.2;
const WHITE = 0.999;

interface Lines {
  minor: string;
  major: string;
}

interface Drawn extends Lines {
  page: Page;
  zoom: number;
  ratio: number;
  /** The part of the page that is covered. */
  area: Rect;
}

/** The nearest place, in pixels, that is at a whole pixel of the screen. */
const whole = (px: number) => Math.round(px * devicePixelRatio) / devicePixelRatio;

/** All lines have one width, of whole pixels of the screen, in pixels. */
const lineWidth = () => Math.max(1, Math.floor(devicePixelRatio)) / devicePixelRatio;

/** The grid lines in a part of the page, in pixels from its corner. */
function gridLines(page: Page, area: Rect): Lines {
  const lines: Lines = { minor: '', major: '' };
  const scale = ppi();
  const left = Math.max(0, area.x);
  const top = Math.max(0, area.y);
  const right = Math.min(page.w, area.x + area.w);
  const bottom = Math.min(page.h, area.y + area.h);
  if (right <= left || bottom <= top) return lines;
  const origin = gridOrigin(page);
  const stepX = gridStep(page);
  const stepY = gridStep(page, undefined, 'v');
  if ((right - left) / stepX + (bottom - top) / stepY > MOST_LINES) return lines;
  const every = heavyEvery(page, stepX);
  const px = (inches: number, from: number) => Math.round((inches - from) * scale * 100) / 100;
  const middle = lineWidth() / 2;
  const linePx = (inches: number, from: number) => Math.round((whole((inches - from) * scale) + middle) * 1e4) / 1e4;
  const add = (from: number, to: number, step: number, start: number, line: (at: number) => string) => {
    // Lines at the edges would lie beside the paper, on its shadow.
    for (let n = Math.floor((from - start) / step + 1e-9) + 1; start + n * step < to - 1e-9; n++) {
      lines[n % every === 0 ? 'major' : 'minor'] += line(start + n * step);
    }
  };
  const [x1, x2, y1, y2] = [px(left, area.x), px(right, area.x), px(top, area.y), px(bottom, area.y)];
  add(left, right, stepX, origin.x, at => `M${linePx(at, area.x)} ${y1}V${y2}`);
  add(top, bottom, stepY, origin.y, at => `M${x1} ${linePx(at, area.y)}H${x2}`);
  return lines;
}

/**
 * How the lines are blended with what lies behind them, so that they are darker than that, or lighter where it is dark.
 * White paper shows them as they are: without a graphics card the browser blends the whole window anew in each frame.
 */
function blending({ fill }: Page, isOnPaper: boolean): string {
  const light = fill ? luminance(resolveColor(fill, store.theme)) : 1;
  if (light < DARK) return ' on-dark';
  return isOnPaper && light > WHITE ? '' : ' on-color';
}

interface Props {
  page: Page;
  size: Size;
  /** Nothing lies between the lines and the paper. */
  isOnPaper: boolean;
}

/** The grid. Scrolling moves it as a picture; it is drawn again when the window leaves what is drawn. */
export function PageGrid({ page, size: { w, h }, isOnPaper }: Props) {
  const drawn = useRef<Drawn | null>(null);
  const ratio = devicePixelRatio;
  const { zoom, scroll } = store;
  const seen = { x: scroll.x, y: scroll.y, w: w / ppi(), h: h / ppi() };
  const last = drawn.current;
  const isSame =
    last &&
    last.zoom === zoom &&
    last.ratio === ratio &&
    last.page.rg === page.rg &&
    last.page.scale === page.scale &&
    last.page.units === page.units &&
    last.page.w === page.w &&
    last.page.h === page.h;
  if (!isSame || !rectInside(seen, last.area)) {
    const area = { x: seen.x - seen.w / 2, y: seen.y - seen.h / 2, w: seen.w * 2, h: seen.h * 2 };
    drawn.current = { page, zoom, ratio, area, ...gridLines(page, area) };
  }
  const { area, minor, major } = drawn.current!;
  // The browser puts the canvas itself at a whole pixel of the screen.
  const x = whole((area.x - scroll.x) * ppi());
  const y = whole((area.y - scroll.y) * ppi());
  return (
    <svg
      class={`grid${blending(page, isOnPaper)}`}
      aria-hidden="true"
      stroke-width={lineWidth()}
      style={{ transform: `translate(${x}px, ${y}px)` }}
    >
      <path class="minor" d={minor} />
      <path class="major" d={major} />
    </svg>
  );
}
