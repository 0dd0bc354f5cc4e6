import type { Doc, Page } from '../../core/types/index.ts';

/** What the shapes of one page use; pages that stay as they are keep theirs. */
interface PageUse {
  fills: Set<number>;
  lines: Set<number>;
  ends: Set<number>;
  /** Numbers of shapes by the id of a style. */
  styles: Map<string, number>;
}

const known = new WeakMap<Page, PageUse>();

function useOf(page: Page): PageUse {
  const kept = known.get(page);
  if (kept) return kept;
  const use: PageUse = { fills: new Set(), lines: new Set(), ends: new Set(), styles: new Map() };
  for (const { style, styleRefs } of Object.values(page.shapes)) {
    const { fill, line } = style ?? {};
    if (fill?.type === 'pattern' && fill.pattern !== undefined) use.fills.add(fill.pattern);
    if (line?.pattern && line.pattern > 1) use.lines.add(line.pattern);
    for (const end of [line?.beginArrow, line?.endArrow]) if (end) use.ends.add(end);
    for (const id of new Set(Object.values(styleRefs ?? {}))) use.styles.set(id, (use.styles.get(id) ?? 0) + 1);
  }
  known.set(page, use);
  return use;
}

/** How many different fill patterns, dash patterns and line ends the shapes of a drawing have themselves. */
export function patternCounts({ pages }: Doc): { fill: number; line: number; ends: number } {
  const count = (part: 'fills' | 'lines' | 'ends') => new Set(pages.flatMap(page => [...useOf(page)[part]])).size;
  return { fill: count('fills'), line: count('lines'), ends: count('ends') };
}

/** How many shapes of a drawing use a style. */
export const styleUse = ({ pages }: Doc, id: string): number =>
  pages.reduce((sum, page) => sum + (useOf(page).styles.get(id) ?? 0), 0);
