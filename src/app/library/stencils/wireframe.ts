import type { StencilMasters } from './order.ts';
import { controls } from './software/controls.ts';
import { dialogs } from './software/dialogs.ts';
import { cursors, toolbars } from './software/toolbars.ts';
import { webAndMedia } from './software/web-media.ts';
import { wireframeShapes } from './software/wireframe-shapes.ts';

/** Wireframe Shapes, Controls, Dialogs, Toolbars, Cursors and Web and Media. */
export const wireframeStencils: StencilMasters = {
  wireframe: wireframeShapes,
  wfControls: controls,
  wfDialogs: dialogs,
  wfToolbars: toolbars,
  wfCursors: cursors,
  wfWebMedia: webAndMedia,
};
