/*
 * Builds the menus that change one part of a page's look: colours, effects, connectors or
 * embellishment. The first three share one builder, which makes an entry per theme with the
 * theme's id as the command's argument. Marks are worked out from the store's chosen theme when
 * they are asked for, not when the menu is built.
 */
import { store } from '../../../core/store/store.ts';
import { colorThemeOf } from '../../../core/theme/resolve.ts';
import { THEMES } from '../../../core/theme/themes.ts';
import type { MenuItem, Theme } from '../../../core/types/index.ts';
import { endPreview } from '../../../ui/gallery.tsx';
import { Swatches } from '../../../ui/swatches.tsx';
import { choices, SEP } from '../controls.ts';
import { themePreview } from './live-preview.ts';

/** Entries of all themes for one part of the look, which a page may take from another theme than its own. */
const themeEntries = (
  cmd: string,
  part: 'colors' | 'effects' | 'connectors',
  label: (theme: Theme) => string,
  { previews = true, themes = THEMES }: { previews?: boolean; themes?: readonly Theme[] } = {},
): MenuItem[] =>
  themes.map(theme => ({
    label: label(theme),
    icon: '',
    ...(part === 'colors' && { picture: () => Swatches({ colors: theme.colors }) }),
    cmd,
    arg: theme.id,
    // A part that wasn't taken from elsewhere belongs to the theme itself. With id "a" and colors
    // "b", the colour menu marks "b" and the effects menu still marks "a".
    checked: () => (store.chosenTheme[part] ?? store.chosenTheme.id) === theme.id,
    ...(previews && {
      preview: () =>
        themePreview(ref => {
          // The reference is a copy that themePreview made, so writing to it leaves the document's
          // theme alone.
          ref[part] = theme.id;
        }),
      endPreview,
    }),
  }));

/** The colour sets of one's own that pages of the drawing have. */
function ownColors(): Theme[] {
  const refs = [store.doc.theme, ...store.doc.pages.map(({ theme }) => theme)];
  // References without a colour override add nothing, and the Set drops a colour set that several
  // pages share, provided it is the same object.
  const themes = new Set(refs.flatMap(ref => (ref?.colors ? colorThemeOf(ref) : [])));
  return [...themes].filter(({ id }) => id.startsWith('custom:'));
}

export function themeColorsMenu(): MenuItem[] {
  const own = themeEntries('themeColors', 'colors', ({ name }) => name, { themes: ownColors() });
  return [
    ...(own.length ? [{ header: 'Custom' }, ...own] : []),
    { header: 'Theme Colors' },
    ...themeEntries('themeColors', 'colors', ({ name }) => name),
    SEP,
    { label: 'Create New Theme Colors...', cmd: 'customThemeColors' },
  ];
}

export const themeEffectsMenu = (): MenuItem[] =>
  themeEntries('themeEffects', 'effects', ({ name, effects }) => `${name} (${effects})`);

const routeName = (route: string) => (route === 'rightAngle' ? 'right-angle' : route);

export const themeConnectorsMenu = (): MenuItem[] =>
  themeEntries('themeConnectors', 'connectors', ({ name, connector }) => `${name} (${routeName(connector.route)})`, {
    previews: false,
  });

/**
 * A theme without a level counts as 1, so "Medium" is marked; "Auto" is marked only when -1 is
 * set.
 */
export const embellishmentMenu = (): MenuItem[] =>
  choices(
    'embellishment',
    [
      ['Auto', -1],
      ['Low', 0],
      ['Medium', 1],
      ['High', 2],
    ],
    level => (store.chosenTheme.embellishment ?? 1) === level,
  );
