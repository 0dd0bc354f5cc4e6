/*
 * Offers the theme's quick styles as a gallery whose swatches are small drawings of a text box.
 * Each item carries a pair of numbers, c for the colour and s for the level, and the same pair
 * feeds its swatch, its live preview and the command that applies it. The swatches read the theme
 * straight from the store while they render, so the gallery has to make new items when the theme
 * changes.
 */
import { useMemo } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { readableInk } from '../../../core/style/readable-ink.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { QUICK_STYLE_NAMES, quickStyleToStyle } from '../../../core/theme/quick-style.ts';
import type { FillStyle, MenuItem, QuickStyle, ResolvedTheme } from '../../../core/types/index.ts';
import { enabled, run } from '../../../ui/commands.ts';
import { Gallery, type GalleryItem } from '../../../ui/gallery.tsx';
import { quickStylePreview } from './live-preview.ts';

const VARIANT_STYLES: readonly QuickStyle[] = [
  { c: 0, s: 3 },
  { c: 0, s: 0 },
  { c: 0, s: 2 },
  { c: 0, s: 5 },
];
const LEVELS = [0, 1, 2, 3, 4, 5];
const COLORS = [0, 1, 2, 3, 4, 5, 6];

const item = (id: string, group: string, label: string, quick: QuickStyle): GalleryItem => ({
  id,
  group,
  label,
  render: () => <QuickStyleSwatch quick={quick} id={id} />,
  apply: () => run('quickStyle', quick),
  preview: () => quickStylePreview(quick),
});

/**
 * Levels are the outer loop, so each run of seven items is one level in all colours and fills one
 * row of the popup, which has seven columns. The pair c 2, s 1 gets the id "q2-1" and a label
 * ending in "Accent 2".
 */
const quickStyleItems = (): GalleryItem[] => [
  ...VARIANT_STYLES.map((quick, i) => item(`v${i}`, 'Variant Styles', `Variant Style ${i + 1}`, quick)),
  ...LEVELS.flatMap(s =>
    COLORS.map(c =>
      item(`q${c}-${s}`, 'Theme Styles', `${QUICK_STYLE_NAMES[s]} - ${c === 0 ? 'Variant' : `Accent ${c}`}`, { c, s }),
    ),
  ),
];

const FOOTER: MenuItem[] = [
  { label: 'Clear Formatting', icon: 'eraser', cmd: 'clearFormatting' },
  { label: 'Allow Themes', cmd: 'allowThemes' },
  { label: 'Remove Theme', cmd: 'removeTheme' },
  { label: 'Apply theme to selected shapes', cmd: 'applyThemeToSelection' },
];

/** Looks from the theme for the selected shapes. */
export function QuickStylesGallery() {
  const theme = useStoreValue(store => store.theme);
  const disabled = useStoreValue(() => !enabled('quickStyle'));
  // The builder takes no theme, yet the theme must stay in this list: it gives the gallery new
  // items, and so new swatches, after a change of theme.
  const items = useMemo(quickStyleItems, [theme]);
  return (
    <Gallery
      label="Shape Styles"
      items={items}
      itemW={48}
      itemH={68}
      inlineCols={6}
      popCols={7}
      footer={FOOTER}
      testid="quick-styles"
      disabled={disabled}
    />
  );
}

function fillColors(fill: FillStyle, theme: ResolvedTheme): [string, string] {
  const color = (ref?: string) => resolveColor(ref, theme);
  if (fill.type === 'gradient') {
    // Only the two ends of a gradient are shown, and stops between them are ignored. A single stop
    // gives the same colour twice; without stops both ends resolve from undefined.
    const stops = fill.gradient?.stops ?? [];
    return [color(stops[0]?.color), color(stops.at(-1)?.color)];
  }
  return fill.type === 'solid' ? [color(fill.color), color(fill.color)] : ['transparent', 'transparent'];
}

/** A small box of text in a quick style. */
function QuickStyleSwatch({ quick, id }: { quick: QuickStyle; id: string }) {
  const { theme } = store;
  const { fill, line, effects, char } = quickStyleToStyle(quick, theme);
  const [from, to] = fillColors(fill, theme);
  // Without a fill there is no colour behind the text to compare with, so the list of backgrounds
  // is empty.
  const ink = readableInk(char.color, fill.type === 'none' ? [] : [from, to], theme);
  // SVG ids count for the whole page, so the item's id goes into the gradient's; a shared one
  // would paint swatches with another's colours.
  const gradient = `qg${id}`;
  const box = { width: 30, height: 20, rx: 2 };
  // The outline is the line weight times 1.3, at most 2.5: a missing weight counts as 0.75 and
  // gives 0.975, while 2 would give 2.6 and is cut to 2.5.
  return (
    <svg width="48" height="36" viewBox="0 0 40 30" aria-hidden="true">
      <defs>
        <linearGradient id={gradient} x2="0" y2="1">
          <stop stop-color={from} />
          <stop offset="1" stop-color={to} />
        </linearGradient>
      </defs>
      {effects.shadow && <rect {...box} x="6" y="6" fill="#000" opacity="0.25" />}
      <rect
        {...box}
        x="4"
        y="4"
        fill={`url(#${gradient})`}
        stroke={resolveColor(line.color, theme)}
        stroke-width={Math.min(2.5, (line.weight ?? 0.75) * 1.3)}
      />
      <text
        x="19"
        y="17.2"
        font-size="9"
        text-anchor="middle"
        font-weight={char.bold ? 700 : 400}
        fill={resolveColor(ink, theme)}
      >
        Abc
      </text>
    </svg>
  );
}
