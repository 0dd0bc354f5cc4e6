import type { Shape } from '../../../core/types/index.ts';

/** Formulas that a shape shall have, by cell name. */
export interface KeptFormulas {
  shape: Shape;
  formulas: Record<string, string>;
  /** Those among them that the master only has for others to build on. */
  helpers: ReadonlySet<string>;
}

export const isHelper = (cell: string): boolean => /^(?:User|Scratch)\./.test(cell);

/** Cells such as User.Size that a text names, in lower case. */
const namedIn = (text: string): string[] =>
  [...text.matchAll(/\b(?:User|Scratch)\.[\p{L}\p{N}_.]+/giu)].map(([name]) => name.toLowerCase());

/** What else a shape works out: its fields, and what it does at events and from its menu. */
const worksOut = ({ text, actions = [], events = {} }: Shape): string[] => [
  ...(text?.paras ?? []).flatMap(({ runs }) =>
    runs.flatMap(({ f }) => (f ? (f.type === 'user' ? `User.${f.arg}` : (f.arg ?? '')) : [])),
  ),
  ...actions.map(({ action }) => action),
  ...Object.values(events),
];

/**
 * Drops the helpers that nothing asks for: masters have many, and every formula is worked out again after each edit.
 * Cells of one name are taken together, whichever shape has them.
 */
export function dropUnneeded(all: readonly KeptFormulas[]): void {
  const helping = new Map<string, Set<string>>();
  const asked = new Set<string>();
  const texts = new Set<string>();
  for (const { shape, formulas, helpers } of all) {
    for (const [name, formula] of Object.entries(formulas)) {
      if (!helpers.has(name)) texts.add(formula);
      else helping.set(name.toLowerCase(), (helping.get(name.toLowerCase()) ?? new Set()).add(formula));
    }
    for (const text of worksOut(shape)) texts.add(text);
  }
  // The set grows while it is gone through.
  for (const text of texts) {
    for (const name of namedIn(text)) {
      if (asked.has(name)) continue;
      asked.add(name);
      for (const formula of helping.get(name) ?? []) texts.add(formula);
    }
  }
  for (const { formulas, helpers } of all) {
    for (const name of helpers) if (!asked.has(name.toLowerCase())) delete formulas[name];
  }
}
