/*
 * Gathers the general stencils into one table that maps a stencil key to the function that builds
 * its masters. Nothing is called here, so importing the table does not itself build the lists.
 */
import { annotations } from './general/annotations.ts';
import { arrowShapes } from './general/arrow-shapes.ts';
import { basicShapes } from './general/basic-shapes.ts';
import { blocks, raisedBlocks } from './general/blocks.ts';
import { callouts } from './general/callouts.ts';
import { connectors } from './general/connectors.ts';
import { containers } from './general/containers.ts';
import { drawingToolShapes } from './general/drawing-tools.ts';
import { embellishments } from './general/embellishments.ts';
import { graphAndMathShapes } from './general/graph-and-math.ts';
import { legends } from './general/legends.ts';
import { starsAndBanners } from './general/stars-and-banners.ts';
import { symbols } from './general/symbols.ts';
import { textAndAnnotations } from './general/text-and-annotations.ts';
import type { StencilMasters } from './order.ts';

/**
 * The keys are the stencils' own names and need not match the functions: arrows points at
 * arrowShapes, and blocks.ts supplies both blocks and blocksRaised. Renaming an import used in
 * shorthand, such as callouts, would also rename its key.
 */
export const generalStencils: StencilMasters = {
  basic: basicShapes,
  arrows: arrowShapes,
  decorative: starsAndBanners,
  callouts,
  containers,
  connectors,
  text: textAndAnnotations,
  blocks,
  blocksRaised: raisedBlocks,
  graphMath: graphAndMathShapes,
  drawingTools: drawingToolShapes,
  annotations,
  symbols,
  embellishments,
  legends,
};
