import type { MenuItem } from '../../core/types/index.ts';

export type CanvasMenuKind = 'text' | 'shape' | 'page';

/** Entries of the canvas's menus that other parts of the window know; each adds its own while it loads. */
export const menuParts: {
  /** For the misspelt word at a place in the window; its corrections may take a moment. */
  spelling?: (x: number, y: number, kind: CanvasMenuKind) => MenuItem[] | Promise<MenuItem[]>;
  /** What the selected shapes can be filled with, and how their lines can look. */
  fill?: () => MenuItem[];
  line?: () => MenuItem[];
  /** The masters that the selected shapes can be changed into. */
  changeShape?: () => MenuItem[];
} = {};
