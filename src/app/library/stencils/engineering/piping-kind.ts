/** What a component of a piping diagram is; components have tags, which are counted by kind. */
export type PipingKind = 'equipment' | 'valve' | 'instrument' | 'line';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    pidKind?: PipingKind;
  }
}
