import { type Position, placeAt, positionOf } from './text-position.ts';

interface State {
  nodes: Node[];
  anchor?: Position;
  focus?: Position;
}

/** A text that is dragged is taken away first, and then put where it is dropped. */
export const DRAGGED = 'deleteByDrag';

/** Changes of these kinds are one step for as long as they follow each other at the caret. */
const GOES_ON = new Set(['insertText', 'deleteContentBackward', 'deleteContentForward', DRAGGED]);

const LIMIT = 200;

/**
 * The steps of an edit. The web engine's own would lead on into the fields of the window once those of the text are used
 * up, and would bring back sizes that it has no names for as others.
 */
export class TextHistory {
  private readonly past: State[] = [];
  private future: State[] = [];
  private now: State;
  /** The kind of the last change, when the next may belong to it. */
  private kind = '';

  constructor(private readonly editor: HTMLElement) {
    this.now = this.state();
  }

  /** To be called after each change, with what the web engine calls it. */
  record(kind = ''): void {
    if (!kind || kind !== this.kind) {
      this.past.push(this.now);
      if (this.past.length > LIMIT) this.past.shift();
    }
    this.future = [];
    this.now = this.state();
    this.kind = GOES_ON.has(kind) ? kind : '';
  }

  /** Counts all that some work changes as one step. */
  asOneStep(work: () => void): void {
    const last = this.past.at(-1);
    work();
    // The first state that was added is the one before.
    this.past.splice((last ? this.past.lastIndexOf(last) : -1) + 2);
  }

  /** Counts a further change to the last step. */
  amend(): void {
    this.now = this.state();
  }

  /** The next change is a step of its own. */
  endStep(): void {
    this.kind = '';
  }

  /** To be called when the selection may have moved. */
  noteSelection(): void {
    const { anchor, focus } = this.state([]);
    if (!anchor || `${[anchor, focus]}` === `${[this.now.anchor, this.now.focus]}`) return;
    Object.assign(this.now, { anchor, focus });
    this.endStep();
  }

  /** Goes a step back, or forth again; false when there is none. */
  step(back: boolean): boolean {
    const [from, to] = back ? [this.past, this.future] : [this.future, this.past];
    const next = from.pop();
    if (!next) return false;
    to.push(this.now);
    this.now = next;
    this.endStep();
    this.editor.replaceChildren(...next.nodes.map(node => node.cloneNode(true)));
    if (next.anchor && next.focus) {
      const [[anchor, start], [focus, end]] = [placeAt(this.editor, next.anchor), placeAt(this.editor, next.focus)];
      getSelection()?.setBaseAndExtent(anchor, start, focus, end);
    }
    return true;
  }

  private state(nodes = [...this.editor.childNodes].map(node => node.cloneNode(true))): State {
    const selection = getSelection();
    const { anchorNode, focusNode } = selection ?? {};
    if (!selection || !this.editor.contains(anchorNode!) || !this.editor.contains(focusNode!)) return { nodes };
    return {
      nodes,
      anchor: positionOf(this.editor, anchorNode!, selection.anchorOffset),
      focus: positionOf(this.editor, focusNode!, selection.focusOffset),
    };
  }
}
