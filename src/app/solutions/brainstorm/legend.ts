/*
 * Keeps legends in step with the symbols on a page's topics, and defines the commands that put
 * symbols on topics and add a legend. Both kinds of shape hold symbol ids in `sol.marks`: the
 * symbol command writes those of topics, and the recalc hook then has fitLegend gather them into
 * each legend and set its height. A new legend is fitted at once, before a place is sought for it.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isEqual } from '../../core/equal.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { toFreeCorner } from '../../data/graphics/legend-place.ts';
import { def } from '../../ui/commands.ts';
import { clearOfOthers } from '../../ui/view-area.ts';
import { addSolution } from './edit-topics.ts';
import { TOPIC_SYMBOLS, usedSymbols } from './symbols.tsx';
import { isTopic } from './topics.ts';

const isLegend = (shape: Shape | undefined): boolean => shape?.sol?.bsLegend === true;

/** Makes a legend of a draft page explain the symbols that the page uses; its top edge stays. Says whether it changed. */
function fitLegend(page: Page, id: string): boolean {
  const now = plain(page);
  const { h, y, locY = 0.5, sol } = now.shapes[id]!;
  const marks = usedSymbols(now).map(symbol => symbol.id);
  // One row of 0.26 for each symbol, below 0.42 for the head and above 0.08 of margin, as the
  // drawing in symbols.tsx spaces them. An empty legend keeps one row for its hint: 0.76 for none
  // or one symbol, 1.28 for three.
  const height = 0.42 + Math.max(1, marks.length) * 0.26 + 0.08;
  const isFitting = Math.abs(h - height) < 1e-6;
  if (isFitting && isEqual(sol?.marks ?? [], marks)) return false;
  const shape = page.shapes[id]!;
  // `y` is the pin, a share `locY` down the height, so it must move by that share of the growth:
  // from 0.76 to 1.28 with 0.5 it goes down by 0.26.
  if (!isFitting) Object.assign(shape, { h: height, y: y + (height - h) * locY });
  shape.sol = { ...sol, marks };
  return true;
}

recalcHooks.add(({ doc, page, changed, base }) => {
  const isConcerned = () => {
    for (const id of changed) if (isTopic(base.shapes[id]) || isLegend(base.shapes[id])) return true;
    return false;
  };
  // A deleted topic isn't among the changed shapes.
  if (!doc.solutions.includes('brainstorm') && !isConcerned()) return;
  for (const id in base.shapes) {
    // A legend that is no longer on the draft page is skipped, since fitLegend reads its shape
    // without a check. Only a legend that did change is reported as changed.
    if (isLegend(base.shapes[id]) && page.shapes[id] && fitLegend(page, id)) changed.add(id);
  }
});

/** A symbol that every selected topic has is taken off, any other is put on all. */
def('bsSymbol', {
  label: 'Topic Symbol',
  tip: 'Put a legend symbol on the selected topics (or take it off).',
  needs: 'choice',
  enabled: () => store.selShapes.some(isTopic),
  run: (symbol?: unknown) => {
    const topics = store.selShapes.filter(isTopic);
    const marksOf = ({ sol }: Shape): string[] => (Array.isArray(sol?.marks) ? sol.marks : []);
    const isClearing = symbol === 'clear';
    if (typeof symbol !== 'string' || (!isClearing && !TOPIC_SYMBOLS.some(({ id }) => id === symbol))) return;
    const isOff = topics.every(topic => marksOf(topic).includes(symbol));
    store.exec(isClearing ? 'Clear Symbols' : 'Topic Symbol', (_, page) => {
      for (const topic of topics) {
        const others = marksOf(topic).filter(id => id !== symbol);
        // With `idea` on one topic and `idea`, `flag` on another, choosing `flag` adds it to the
        // first and leaves the second alone; choosing it again takes it off both.
        const marks = isClearing
          ? []
          : isOff
            ? others
            : marksOf(topic).includes(symbol)
              ? marksOf(topic)
              : [...others, symbol];
        const shape = page.shapes[topic.id]!;
        if (marks.length > 0) shape.sol = { ...shape.sol, marks };
        else if (shape.sol?.marks) delete shape.sol.marks;
      }
    });
  },
});

const WIDTH = 1.9;
const FROM_EDGE = 0.4;

def('bsLegend', {
  label: 'Legend',
  icon: 'listChecks',
  tip: 'Add a legend that lists the symbols used on the page.',
  run: () => {
    const legend = store.docPage.root.find(id => isLegend(store.docPage.shapes[id]));
    if (legend !== undefined) return store.select([legend]);
    store.exec('Brainstorming Legend', (doc, page) => {
      addSolution(doc);
      const master = (builtinMaster('bs.legend') ?? builtinMaster('basic.rectangle'))!;
      const at = { x: page.w - FROM_EDGE - WIDTH / 2, y: FROM_EDGE + 0.38 };
      const shape = placeMaster(doc, page, master, at.x, at.y, { w: WIDTH, h: 0.76 });
      shape.name = 'Legend';
      shape.sol = { ...shape.sol, bsLegend: true };
      fitLegend(page, shape.id);
      // Read again from the draft, since fitLegend may have made it higher than it was placed; the
      // corner must have room for the final size.
      const { w, h } = page.shapes[shape.id]!;
      return toFreeCorner(page, shape.id, [{ w, h }]) ? [shape.id] : clearOfOthers(page, [shape.id]);
    });
  },
});
