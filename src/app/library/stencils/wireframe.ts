import type { StencilMasters } from './order.ts';

/** Wireframe Shapes, Controls, Dialogs, Toolbars, Cursors and Web and Media. */
export const wireframeStencils: StencilMasters = {};
