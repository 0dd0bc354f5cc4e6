import { C } from '../../ui/commands.ts';
import { controlsOf } from './controls.ts';
import type { RibbonGroup, RibbonItem, RibbonTab } from './ribbon-tab.ts';

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXY'];

/** So many controls of a tab have one letter each; with more of them there would be none left for the last. */
const SINGLE = 20;

const hasTip = (item: RibbonItem): boolean => 'kt' in item && item.kt !== undefined;

const isFree = (tip: string, taken: readonly string[]): boolean =>
  !taken.some(other => other.startsWith(tip) || tip.startsWith(other));

/** The letters of a name, those that begin a word first. "Z" is left to the groups without room. */
function lettersOf(name: string): string[] {
  const text = name.toUpperCase();
  const initials = text.match(/\b[A-Y]/g) ?? [];
  return [...new Set([...initials, ...(text.match(/[A-Y]/g) ?? [])])];
}

function* pairs(first: readonly string[], second: readonly string[]) {
  for (const a of first) for (const b of second) if (a !== b) yield a + b;
}

function* tipsFor(name: string, single: boolean) {
  const own = lettersOf(name);
  if (single) yield* own;
  yield* pairs(own, own);
  yield* pairs(own, LETTERS);
  yield* pairs(LETTERS, LETTERS);
}

function freeTip(name: string, taken: readonly string[], single: boolean): string | undefined {
  for (const tip of tipsFor(name, single)) if (isFree(tip, taken)) return tip;
  return undefined;
}

/** The tab with a key tip for each of its controls: those that have none get letters of their names. */
export function withAllKeyTips(tab: RibbonTab): RibbonTab {
  const controls = tab.groups.flatMap(({ items }) => controlsOf(items)).filter(({ t }) => t !== 'sep');
  if (controls.every(hasTip)) return tab;
  const taken = controls.flatMap(item => ('kt' in item && item.kt ? item.kt : []));
  const single = controls.length <= SINGLE;

  const tipped = (item: RibbonItem, { label }: RibbonGroup): RibbonItem => {
    const name = ('label' in item && item.label) || ('cmd' in item && C[item.cmd]?.label) || label;
    const kt = freeTip(name, taken, single);
    if (kt) taken.push(kt);
    return { ...item, kt } as RibbonItem;
  };
  const inGroup = (items: readonly RibbonItem[], group: RibbonGroup): RibbonItem[] =>
    items.map(item => {
      if ('items' in item) return { ...item, items: inGroup(item.items, group) };
      return item.t === 'sep' || hasTip(item) ? item : tipped(item, group);
    });
  return { ...tab, groups: tab.groups.map(group => ({ ...group, items: inGroup(group.items, group) })) };
}
