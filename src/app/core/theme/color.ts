import { notBuilt } from '../../lib/not-built.ts';
import type { ColorRef, ResolvedTheme } from '../types/index.ts';

/** A colour reference as "#rrggbb"; the fallback when there is none. */
export function resolveColor(_ref: ColorRef | null | undefined, _theme: ResolvedTheme, _fallback?: string): string {
  return notBuilt('resolveColor');
}

/** 0 black .. 1 white. */
export function luminance(_color: string): number {
  return notBuilt('luminance');
}
