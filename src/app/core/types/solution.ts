/**
 * What a diagram type keeps with its shapes, keyed by diagram type; it travels with the shape through copy and save.
 * Each diagram type adds its own key from its own file:
 *
 *     declare module '…/core/types/solution.ts' {
 *       interface SolutionData { wall?: WallData }
 *     }
 */
export interface SolutionData {
  /** The first paragraph of the placed text is bold. */
  boldFirst?: boolean;
  /** The shape shows a marker for what is folded away below it; a number says how many. */
  collapsed?: boolean | number;
}
