/*
 * Describes the Design tab: page setup, themes and their variants, backgrounds, borders and
 * layout. Most controls open menus built by the gallery and menu modules, and the two galleries
 * are components placed in the ribbon through custom. Since a gallery or a menu does not show by
 * itself which commands it serves, such controls list them, and a command that needs a choice can
 * be led to the right control.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { enabled } from '../../../ui/commands.ts';
import { custom, largeButton, menuButton, stackColumn } from '../controls.ts';
import { themeColorsMenu, themeConnectorsMenu, themeEffectsMenu } from '../galleries/theme-menus.ts';
import { ThemesGallery, VariantsGallery } from '../galleries/themes.tsx';
import { backgroundsMenu } from '../menus/backgrounds.tsx';
import { bordersMenu } from '../menus/borders.tsx';
import { connectorsMenu } from '../menus/connectors.ts';
import { relayoutMenu } from '../menus/layouts.tsx';
import { pageSizeMenu } from '../menus/page-size.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * Both entries run the same command and differ only in the argument, which is the orientation to
 * set.
 */
const orientationMenu = (): MenuItem[] => [
  { label: 'Portrait', icon: 'portrait', cmd: 'orientation', arg: 'portrait' },
  { label: 'Landscape', icon: 'landscape', cmd: 'orientation', arg: 'landscape' },
];

/**
 * The commands for which the themes gallery is the place to choose. One theme can go to the
 * current page, to all pages or to the default of applyTheme, and all three need the same choice.
 */
const THEMES = ['applyTheme', 'applyThemeAllPages', 'applyThemeCurrentPage'];

/**
 * The galleries are wrapped in functions, so loading this module creates no elements; they come
 * into being when the ribbon calls the function.
 */
export const design: RibbonTab = {
  id: 'design',
  label: 'Design',
  kt: 'G',
  groups: [
    {
      id: 'pageSetup',
      label: 'Page Setup',
      launcher: 'pageSetup',
      launcherTip: 'Page Setup',
      items: [
        menuButton('Orientation', 'landscape', orientationMenu, { size: 'large', kt: 'O' }),
        menuButton('Size', 'fileText', pageSizeMenu, { size: 'large', kt: 'SZ' }),
        largeButton('autoSize', 'AS', { label: 'Auto Size', icon: 'pageGrows' }),
      ],
    },
    { id: 'themes', label: 'Themes', icon: 'themes', items: [custom(() => <ThemesGallery />, 'TH', THEMES)] },
    {
      id: 'variants',
      label: 'Variants',
      items: [
        custom(() => <VariantsGallery />, 'V', ['applyVariant', 'embellishment']),
        stackColumn(
          menuButton('Colors', 'palette', themeColorsMenu, { kt: 'TC' }),
          menuButton('Effects', 'effects', themeEffectsMenu, { kt: 'TE' }),
          menuButton('Connectors', 'lineStyle', themeConnectorsMenu, { kt: 'TN' }),
        ),
      ],
    },
    {
      id: 'backgrounds',
      label: 'Backgrounds',
      items: [
        menuButton('Backgrounds', 'pageBg', backgroundsMenu, {
          size: 'large',
          kt: 'B',
          tip: 'Put a picture or a color behind the drawing.',
          offers: ['backgroundColor'],
          // A menu button has no command whose state it could follow, so it asks for that of
          // applyBackground. It is a function because the answer changes with the program's state;
          // a plain value would be fixed when the module loads.
          enabled: () => enabled('applyBackground'),
        }),
        menuButton('Borders & Titles', 'frame', bordersMenu, {
          size: 'large',
          kt: 'T',
          tip: 'Put a border with a title around the drawing.',
          // Follows applyBorder in the same way, so the borders can be switched off independently
          // of the backgrounds.
          enabled: () => enabled('applyBorder'),
        }),
      ],
    },
    {
      id: 'layout',
      label: 'Layout',
      items: [
        menuButton('Re-Layout Page', 'relayout', relayoutMenu, {
          size: 'large',
          kt: 'L',
          tip: 'Arrange the connected shapes of the page.',
        }),
        menuButton('Connectors', 'connector', connectorsMenu, { size: 'large', kt: 'C' }),
      ],
    },
  ],
};
