import { guarded } from '../../lib/guarded.ts';
import { C, type Command, enabled } from '../../ui/commands.ts';
import { controlsOf } from '../ribbon/controls.ts';
import type { RibbonItem, RibbonTab } from '../ribbon/ribbon-tab.ts';
import { TABS } from '../ribbon/tabs.ts';

/** What typed words are looked for as, too. */
const TELL_ME_SYNONYMS: Readonly<Record<string, string>> = {
  arrow: 'connector',
  link: 'hyperlink',
  box: 'rectangle',
  circle: 'ellipse',
  color: 'fill',
  colour: 'fill',
  image: 'picture',
  photo: 'picture',
  remove: 'delete',
  spell: 'spelling',
  data: 'shape data',
  lane: 'swimlane',
};

/** How well words fit a command. The weakest of several words counts. */
const Fit = {
  none: 0,
  /** Somewhere in what is known of it, even inside a word. */
  part: 1,
  beginsSearchWord: 2,
  searchWord: 3,
  beginsWord: 4,
  word: 5,
  beginsLabel: 6,
  label: 7,
} as const;

/** Words without their endings: "theme" finds "Themes". */
const wordsOf = (text: string): string[] =>
  (text.toLowerCase().match(/[\p{L}\p{N}%°]+/gu) ?? []).map(word => (word.length > 3 ? word.replace(/s$/, '') : word));

interface Known {
  label: string[];
  search: string[];
  all: string;
}

const known = new WeakMap<Command, Known>();

function knownOf(id: string): Known {
  const command = C[id]!;
  let found = known.get(command);
  if (!found) {
    const { label = '', search = '', tip = '' } = command;
    const all = [label, search, tip, id].join(' ').toLowerCase();
    found = { label: wordsOf(label), search: wordsOf(search), all };
    known.set(command, found);
  }
  return found;
}

function fitOf(id: string, words: readonly string[]): number {
  const { label, search, all } = knownOf(id);
  const typed = words.join(' ');
  const name = label.join(' ');
  if (name === typed) return Fit.label;
  if (`${name} `.startsWith(`${typed} `)) return Fit.beginsLabel;
  const ofWord = (word: string) => {
    const begins = (other: string) => other.startsWith(word);
    if (label.includes(word)) return Fit.word;
    if (label.some(begins)) return Fit.beginsWord;
    if (search.includes(word)) return Fit.searchWord;
    if (search.some(begins)) return Fit.beginsSearchWord;
    return all.includes(word) ? Fit.part : Fit.none;
  };
  return Math.min(...words.map(ofWord));
}

interface Places {
  count: number;
  /** On which tab the ribbon has a command; the first ones hold what is used most. */
  order: ReadonlyMap<string, number>;
  /** Commands for developers only, to whom "Page" means the formulas of a page. */
  special: ReadonlySet<string>;
}

let places: Places | undefined;

const offered = (item: RibbonItem): string[] => [
  ...('offers' in item ? (item.offers ?? []) : []),
  ...('cmd' in item ? [item.cmd] : []),
  ...('menu' in item ? (guarded('a menu', item.menu) ?? []).flatMap(({ cmd }) => cmd ?? []) : []),
];

function placesNow(): Places {
  if (places?.count !== TABS.length) {
    const commands = ({ groups }: RibbonTab) => groups.flatMap(({ items }) => controlsOf(items).flatMap(offered));
    const common = TABS.filter(({ id, contextual }) => id !== 'developer' && !contextual);
    const order = new Map(common.flatMap((tab, i) => commands(tab).map(id => [id, i] as const)).reverse());
    const special = TABS.filter(({ id }) => id === 'developer').flatMap(commands);
    places = { count: TABS.length, order, special: new Set(special.filter(id => !order.has(id))) };
  }
  return places;
}

/** Orders commands that fit as well: those with keys come first, then those on the first tabs. */
const rank = (id: string): number => (C[id]!.keys ? 0 : 1000) + (placesNow().order.get(id) ?? 100);

/** The name of a command that is called just so and can't run now. */
export function asleep(text: string): string | undefined {
  const typed = wordsOf(text).join(' ');
  const named = Object.keys(C).filter(
    id => C[id]!.needs !== 'argument' && !placesNow().special.has(id) && knownOf(id).label.join(' ') === typed,
  );
  return named.some(enabled) ? undefined : C[named[0] ?? '']?.label;
}

/** Whether a command only switches the pane that another one of the same name shows. */
export const isDouble = (id: string): boolean =>
  id.startsWith('pane.') && Object.keys(C).some(other => other !== id && C[other]!.label === C[id]!.label);

/** Ids of at most eight commands that can run now and fit the words, the best first. */
export function tellMeSearch(text: string): string[] {
  const typed = wordsOf(text);
  if (typed.length === 0) return [];
  const meant = typed.flatMap(word =>
    Object.hasOwn(TELL_ME_SYNONYMS, word) ? wordsOf(TELL_ME_SYNONYMS[word]!) : word,
  );
  const { special } = placesNow();
  const found = Object.keys(C)
    .map(id => {
      const best = Math.max(fitOf(id, typed), fitOf(id, meant));
      return { id, fit: special.has(id) ? Math.min(best, Fit.word) : best };
    })
    .filter(({ id, fit }) => fit > Fit.none && C[id]!.needs !== 'argument');
  // Who names a command that can't run now wants no other one that only mentions it.
  const best = Math.max(...found.map(({ fit }) => fit));
  const least = best === Fit.label ? Fit.beginsWord : best > Fit.part ? Fit.beginsSearchWord : Fit.part;
  const able = found.filter(({ id }) => enabled(id) && !isDouble(id));
  const isAsleep = !able.some(({ fit }) => fit === best);
  return able
    .filter(({ fit }) => !isAsleep || fit >= least)
    .map(one => ({ ...one, rank: rank(one.id) }))
    .sort((a, b) => b.fit - a.fit || a.rank - b.rank)
    .slice(0, 8)
    .map(({ id }) => id);
}
