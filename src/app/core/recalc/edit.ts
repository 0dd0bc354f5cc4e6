import { editFew } from '../model/edit-few.ts';
import type { Following } from '../model/work-page.ts';
import { followPageNames } from '../pages/page-names.ts';
import { allowedEdit } from '../pages/protection.ts';
import { settledHooks } from '../registries/hooks.ts';
import type { Doc, Point } from '../types/index.ts';
import { update } from '../update.ts';
import './grow-to-text.ts';
import './text-width.ts';
import { fitPages, takeIn } from './placing.ts';
import { recalcAfterEdit } from './recalc.ts';
import { roomBeside } from './room-beside.ts';

export interface Making {
  /** The drawing itself changes its shapes: what is protected from the user may change. */
  ofItself?: boolean | undefined;
  /** The recipe writes to so many shapes that it is quicker to search for them than to note them. */
  touchesMany?: boolean;
}

export interface Placing {
  /** The edit is shown while it goes on: what is drawn out of a container leaves it, but nothing joins one yet. */
  isGoingOn?: boolean;
  /** Shapes are only put in order: each stays in the container that it is in. */
  arranges?: boolean | undefined;
}

export interface Followed {
  doc: Doc;
  /** How far everything moved on pages that grew at their left or top. */
  shifts: ReadonlyMap<string, Point>;
}

const NO_SHIFTS: ReadonlyMap<string, Point> = new Map();

/**
 * An edit of a drawing, from a recipe to the drawing to keep. Each step reads the records of the one before and makes new
 * ones of what it changes: an edit that is shown while it goes on can follow anew in the end.
 */
export class Edit {
  /** What the user is told when nothing is left of what the recipe did. */
  readonly why: string | undefined;
  /** What the recipe made of the drawing, as far as that may be. */
  private readonly made: Doc;
  private readonly ofItself: boolean;

  /** Errors of the recipe reach the caller. */
  constructor(
    private readonly base: Doc,
    recipe: (draft: Doc) => unknown,
    { ofItself = false, touchesMany }: Making = {},
  ) {
    const made = touchesMany ? update(base, recipe) : editFew(base, recipe);
    const { doc, why } = ofItself || made === base ? { doc: made } : allowedEdit(base, made);
    this.ofItself = ofItself;
    this.made = doc;
    this.why = doc === base ? why : undefined;
  }

  /**
   * The drawing with all that follows from the edit. Shapes that it put somewhere belong to the groups and containers that
   * they lie on now, what depends on the changed shapes is brought up to date, links to a page that got another name go on
   * leading there, and pages that size themselves cover what is on them.
   */
  followed({ isGoingOn = false, arranges }: Placing = {}): Followed {
    const { base, made, ofItself } = this;
    if (made === base) return { doc: base, shifts: NO_SHIFTS };
    const placed = arranges ? made : takeIn(base, made, isGoingOn);
    const here = withRoom(base, placed, { isGoingOn, ofItself });
    const doc = followPageNames(base, isGoingOn || ofItself ? here : settled(base, here));
    return doc === base || isGoingOn ? { doc, shifts: NO_SHIFTS } : fitPages(base, doc);
  }
}

/** Containers within containers grow one after the other. */
const MOST_PASSES = 8;

/** A drawing with all that follows from an edit on its own pages; beside containers that grow, others make room. */
function withRoom(base: Doc, made: Doc, how: Following): Doc {
  let asked = made;
  let here = recalcAfterEdit(base, asked, how);
  for (let pass = 0; pass < MOST_PASSES && !how.isGoingOn; pass++) {
    const next = roomBeside(base, made, asked, here);
    if (next === asked) break;
    asked = next;
    here = recalcAfterEdit(base, asked, how);
  }
  return here;
}

/** A drawing after an edit, with what follows once its pages are settled. What a drawing does by itself has seen to all. */
function settled(base: Doc, made: Doc): Doc {
  let doc = made;
  for (const hook of settledHooks) {
    const next = hook(base, doc);
    if (next !== doc) doc = withRoom(doc, next, { ofItself: true });
  }
  return doc;
}
