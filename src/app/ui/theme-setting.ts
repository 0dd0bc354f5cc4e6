import type { Settings } from '../core/store/settings.ts';

export const FORCED_COLORS = '(forced-colors: active)';

/** The window's theme as the user set it; who set none gets that of a system that forces its colours on all windows. */
export const themeSetting = ({ theme }: Settings): NonNullable<Settings['theme']> =>
  theme ?? (matchMedia(FORCED_COLORS).matches ? 'system' : 'colorful');
