import type { Settings } from '../../core/store/settings.ts';

/** What the pages of the dialog work on: a copy that is kept when the user presses OK. */
export interface OptionsPage {
  settings: Settings;
  set: (change: Partial<Settings>) => void;
}

type KeysOf<T> = { [K in keyof Settings]-?: NonNullable<Settings[K]> extends T ? K : never }[keyof Settings];
export type FlagSetting = KeysOf<boolean>;
export type AmountSetting = KeysOf<number>;

/** The least and the most that a setting may be. */
export const LIMITS = {
  autoRecoverMins: [1, 120],
  recentCount: [0, 50],
  autoZoomBelow: [2, 24],
  undoLevels: [1, 200],
  searchWarn: [0, 2000],
} as const satisfies Partial<Record<AmountSetting, readonly [number, number]>>;
