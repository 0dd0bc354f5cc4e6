import type { ProtectionKey } from '../../core/types/index.ts';

/** The cells that protect a shape. */
export const LOCK_CELLS: Readonly<Record<ProtectionKey, string>> = {
  width: 'LockWidth',
  height: 'LockHeight',
  aspect: 'LockAspect',
  x: 'LockMoveX',
  y: 'LockMoveY',
  rotate: 'LockRotate',
  begin: 'LockBegin',
  end: 'LockEnd',
  select: 'LockSelect',
  delete: 'LockDelete',
  text: 'LockTextEdit',
  format: 'LockFormat',
  group: 'LockGroup',
  themeColors: 'LockThemeColors',
  themeEffects: 'LockThemeEffects',
  crop: 'LockCrop',
  vertices: 'LockVtxEdit',
};
