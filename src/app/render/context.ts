import type { ComponentChildren, VNode } from 'preact';
import { joinedBy } from '../core/model/layers.ts';
import { store } from '../core/store/store.ts';
import type { MarkedWord } from '../core/text/marked-words.ts';
import { resolveColor } from '../core/theme/color.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Asset, Doc, FieldContext, Layer, Page, ResolvedTheme, Shape } from '../core/types/index.ts';
import { extrasRenderer } from './extras.ts';
import { fieldContext } from './field-context.ts';
import type { PageJumps } from './jumps.ts';
import { drawnJumps } from './trunk-jumps.ts';
import { type PageTrunks, sharedTrunks } from './trunks.ts';

/** What every drawing of a page passes to the shape renderer. */
export interface RenderContext {
  doc: Doc;
  page: Page;
  theme: ResolvedTheme;
  /** Stands before every definition id; two drawings in one SVG document need different ones. */
  prefix: string;
  /**
   * Width in inches of the invisible outlines that widen lines and unfilled paths for the pointer. 0 leaves out all that
   * is there for the pointer; without it the drawing answers the pointer only where it is painted.
   */
  hitW?: number;
  jumps?: PageJumps;
  /** Where lines run on others that are drawn, too. */
  trunks?: PageTrunks;
  layers?: ReadonlyMap<string, Layer>;
  /** Layers that don't print are hidden. */
  printing?: boolean;
  /** What the fields in a shape's text show; asked only for texts that hold some. */
  fc?: (shape: Shape) => FieldContext;
  /** Further drawing on top of a shape, in its box. */
  extras?: (shape: Shape) => ComponentChildren;
  /** The shape whose text is being edited in place and so is not drawn. */
  editingId?: string;
  /** Which of its text items is edited, where it isn't the shape's own text. */
  editedCell?: number;
  /** Drawn in a window and not for a file: texts are written in inches, without a transform of their own, where they can be. */
  onScreen?: boolean;
  /** Multiplies the line widths that paths set themselves, so that they can be seen in a picture much smaller than life. */
  lineScale?: number;
  /** Drawn without the background that is behind the page. */
  onPaper?: boolean;
  /** Leaves out what a procedure writes beyond the left and right side of its shape, for which small pictures have no room. */
  noWritingBeside?: boolean;
  /** Wrap shapes in links to their hyperlinks. */
  links?: boolean;
  /** Wrap shapes with their name, layers, screen tip and shape data, or with the tip alone. */
  meta?: boolean | 'tips';
  /** Wrap shapes with their alternative text. */
  altText?: boolean;
  /** The link to a page of the drawing, from the text of the hyperlink. */
  pageHref?: (page: string) => string | undefined;
  /** Draws a member of a group, or gives what was drawn for it before where that is still right. */
  member?: (member: Shape, draw: () => VNode | null) => VNode | null;
  /** The address of a stored picture, where that isn't its data. */
  pictureAddress?: (asset: Asset) => string;
  /** The words to mark in each paragraph of a shape's text. */
  marks?: (shape: Shape) => readonly (readonly MarkedWord[])[] | undefined;
  /** Texts stay as wide as they were measured where their fonts are missing. */
  keepWidths?: boolean;
}

export interface ContextOptions
  extends Partial<
    Pick<
      RenderContext,
      | 'prefix'
      | 'hitW'
      | 'printing'
      | 'editingId'
      | 'links'
      | 'meta'
      | 'altText'
      | 'pageHref'
      | 'pictureAddress'
      | 'keepWidths'
      | 'onPaper'
    >
  > {
  /** Shown by fields; the name of the window's drawing when absent. */
  fileName?: string;
  /** False leaves out what other parts of the editor draw on shapes. */
  withExtras?: boolean;
}

/** The context in which canvas, pictures and print draw a page. */
export function renderContext(doc: Doc, page: Page, options: ContextOptions = {}): RenderContext {
  const { fileName = store.fileName, withExtras = true, ...given } = options;
  return {
    prefix: 'x-',
    hitW: 0,
    ...given,
    doc,
    page,
    theme: themeOf(doc, page),
    jumps: drawnJumps(page),
    trunks: sharedTrunks(page),
    layers: new Map(page.layers.map(layer => [layer.id, layer])),
    fc: fieldContext(doc, page, fileName),
    extras: withExtras ? extrasRenderer(doc, page) : undefined,
  };
}

export interface LayerState {
  visible: boolean;
  /** Replaces the shape's colours. */
  color?: string;
  /** 0..1 */
  transparency?: number;
}

const PLAIN: LayerState = { visible: true };

/**
 * What the layers of a shape do to it: one visible layer is enough to show it, the last colour counts. A connector goes with
 * the shapes that it joins.
 */
export function layerState(ctx: RenderContext, shape: Shape): LayerState {
  const state = ownLayerState(ctx, shape);
  const isJoining = state.visible && shape.conn !== undefined && Boolean(ctx.layers?.size);
  if (!isJoining || joinedBy(ctx.page, shape).every(joined => ownLayerState(ctx, joined).visible)) return state;
  return { ...state, visible: false };
}

function ownLayerState({ layers, printing, theme }: RenderContext, shape: Shape): LayerState {
  if (!shape.layers?.length || !layers) return PLAIN;
  const state: LayerState = { visible: false };
  for (const id of shape.layers) {
    const layer = layers.get(id);
    if (!layer || (layer.visible && (layer.print || !printing))) state.visible = true;
    if (!layer?.color) continue;
    state.color = resolveColor(layer.color, theme);
    if (layer.transparency) state.transparency = layer.transparency;
  }
  return state;
}
