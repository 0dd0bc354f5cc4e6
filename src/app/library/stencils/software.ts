import type { StencilMasters } from './order.ts';
import { enterpriseApplication, programStructure } from './software/programs.ts';
import { conceptualWebSite, webSiteMap } from './software/web-site.ts';

/** Enterprise Application, Program Structure and the web site stencils. */
export const softwareStencils: StencilMasters = {
  enterpriseApp: enterpriseApplication,
  programStructure,
  conceptualWeb: conceptualWebSite,
  webSiteMap,
};
