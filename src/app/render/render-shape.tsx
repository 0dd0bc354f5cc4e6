import type { VNode } from 'preact';
import type { Shape } from '../core/types/index.ts';
import { notBuilt } from '../lib/not-built.ts';
import type { RenderContext } from './context.ts';

/** The elements of top-level shapes, back to front, with the merged walls and roads among them. */
export function renderShapes(_ctx: RenderContext, _ids: readonly string[]): VNode[] {
  return notBuilt('renderShapes');
}

/** One shape with its members, wrapped as the context asks; null when there is nothing to see. */
export function renderShape(_ctx: RenderContext, _shape: Shape): VNode | null {
  return notBuilt('renderShape');
}

/** The walls of the given shapes as one drawing; null when none of them is a visible wall. */
export function wallsLayer(_ctx: RenderContext, _ids: readonly string[]): VNode | null {
  return notBuilt('wallsLayer');
}

/** The roads of the given shapes as one drawing; null when none of them is a visible road. */
export function roadsLayer(_ctx: RenderContext, _ids: readonly string[]): VNode | null {
  return notBuilt('roadsLayer');
}
