/*
 * Holds two galleries, one to pick a theme and one to pick a variant of the chosen theme. Both
 * follow the store's chosen theme, run a command to apply an item, and preview by editing the copy
 * of the reference that themePreview hands them. The footer of the variants leads to the menus for
 * single parts of the look.
 */
import { useMemo } from 'preact/hooks';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { colorThemeOf } from '../../../core/theme/resolve.ts';
import { NO_THEME, THEMES } from '../../../core/theme/themes.ts';
import type { MenuItem, Theme, ThemeRef } from '../../../core/types/index.ts';
import { run } from '../../../ui/commands.ts';
import { Gallery, type GalleryItem } from '../../../ui/gallery.tsx';
import { themePreview } from './live-preview.ts';
import { embellishmentMenu, themeColorsMenu, themeConnectorsMenu, themeEffectsMenu } from './theme-menus.ts';
import { ThemeThumbnail } from './theme-thumbnail.tsx';

const SIZE = { itemW: 60, itemH: 46 };

/** Makes a reference name a theme with nothing taken from others. */
function toTheme(ref: ThemeRef, id: string): void {
  // Overrides must go along with the old id, since a part that is set wins over the theme's own
  // and the preview would mix two themes. The embellishment is left as it is.
  ref.id = id;
  ref.variant = 0;
  delete ref.colors;
  delete ref.effects;
  delete ref.connectors;
}

const themeItem = ({ id, name }: Theme, group: string, current: string): GalleryItem => ({
  id,
  label: name,
  group,
  selected: id === current,
  render: () => <ThemeThumbnail theme={id} />,
  apply: () => run('applyTheme', id),
  preview: () => themePreview(ref => toTheme(ref, id)),
  menu: [
    { label: 'Apply to Current Page', cmd: 'applyThemeCurrentPage', arg: id },
    { label: 'Apply to All Pages', cmd: 'applyThemeAllPages', arg: id },
  ],
});

/** The themes of the whole drawing's look. */
export function ThemesGallery() {
  const { id } = useStoreValue(store => store.chosenTheme);
  // The id decides only which item is selected, so a change of variant or colours alone keeps the
  // list.
  const items = useMemo(
    () => [themeItem(NO_THEME, 'No Theme', id), ...THEMES.map(theme => themeItem(theme, 'Professional', id))],
    [id],
  );
  // This entry spreads the theme now in force, while the one of the same name in an item's menu
  // carries that item's id.
  const footer: MenuItem[] = [
    { label: 'Apply to All Pages', cmd: 'applyThemeAllPages', arg: id },
    { label: 'Apply theme to new shapes', cmd: 'toggleThemeNew' },
  ];
  return <Gallery {...SIZE} label="Themes" items={items} inlineCols={6} footer={footer} testid="themes" />;
}

const VARIANTS_FOOTER: MenuItem[] = [
  { label: 'Colors', icon: 'palette', sub: themeColorsMenu },
  { label: 'Effects', icon: 'effects', sub: themeEffectsMenu },
  { label: 'Connectors', icon: 'connector', sub: themeConnectorsMenu },
  { label: 'Embellishment', icon: 'gem', sub: embellishmentMenu },
];

/** The main colours that the current theme offers. */
export function VariantsGallery() {
  const ref = useStoreValue(store => store.chosenTheme);
  // Variants come from the theme that gives the colours, which may differ from the one named by
  // the id. The thumbnails use id, colours and variant, so the whole reference is the dependency.
  const items = useMemo(
    () =>
      colorThemeOf(ref).variants.map(
        ({ name }, variant): GalleryItem => ({
          id: `var${variant}`,
          label: `${name} variant`,
          selected: (ref.variant ?? 0) === variant,
          render: () => <ThemeThumbnail theme={ref.id} colors={ref.colors} variant={variant} />,
          apply: () => run('applyVariant', variant),
          preview: () =>
            themePreview(theme => {
              // Id and overrides stay, so the preview differs from the present look in the variant
              // alone.
              theme.variant = variant;
            }),
        }),
      ),
    [ref],
  );
  return <Gallery {...SIZE} label="Variants" items={items} inlineCols={4} footer={VARIANTS_FOOTER} testid="variants" />;
}
