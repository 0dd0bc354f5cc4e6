import type { Shape } from '../core/types/index.ts';

declare module '../core/types/solution.ts' {
  interface SolutionData {
    /** The text is never checked. */
    noProof?: boolean;
  }
}

/** Whether the text of a shape is left unchecked; that of a site map is made of addresses. */
export const skipsSpelling = ({ sol }: Pick<Shape, 'sol'>): boolean =>
  Boolean(sol && (sol.noProof || 'siteMap' in sol));
