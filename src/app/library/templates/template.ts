import type { LineStyle, PageScale } from '../../core/types/index.ts';
import type { StarterBuilder } from './starter-builder.ts';

/** Lays a sample diagram out on the builder's page. */
export type StarterBuild = (builder: StarterBuilder) => void;

export interface Starter {
  name: string;
  build: StarterBuild;
}

/** What a new drawing of one kind looks like. */
export interface Template {
  id: string;
  name: string;
  /** One of `TEMPLATE_CATEGORIES`, never "Featured". */
  category: string;
  desc: string;
  /** Lower-case search words separated by blanks. */
  keywords?: string;
  /** The name of an icon. */
  icon?: string;
  /** The stencils that open with the drawing; the first is the active one. */
  stencils: readonly string[];
  /** True when absent. */
  landscape?: boolean;
  featured?: boolean;
  /** Diagram types that the drawing switches on. */
  solutions?: readonly string[];
  /** A key of `PAPER`; Letter or A4 when absent. */
  paper?: string;
  scale?: PageScale;
  /** The display unit of the first page; the scale's unit when absent. */
  units?: string;
  theme?: string;
  /**
   * Joins shapes with lines that point nowhere, such as wires, in place of the theme's arrows; with a style, in the look
   * of the lines that its symbols end in.
   */
  plainLines?: boolean | LineStyle;
  /** Rectangles and ellipses that the user draws are outlines, as parts are drawn. */
  plainShapes?: boolean;
  starter?: StarterBuild;
  /** Further starter drawings. */
  starters?: readonly Starter[];
}

const added = new Map<string, readonly Starter[]>();

/** Gives a template starter drawings that only its diagram type can lay out; called beside that one. */
export function addStarters(templateId: string, starters: readonly Starter[]): void {
  added.set(templateId, starters);
}

/** The template's starter drawings; its own comes first. */
export const startersOf = ({ id, starter, starters = [] }: Template): Starter[] => [
  ...(starter ? [{ name: 'Starter diagram', build: starter }] : []),
  ...starters,
  ...(added.get(id) ?? []),
];
