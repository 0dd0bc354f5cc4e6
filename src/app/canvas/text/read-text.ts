import { isEqual } from '../../core/equal.ts';
import type { CharStyle, Field, RichText, TextPara, TextRun } from '../../core/types/index.ts';
import { EMPTY_FIELD } from './content.ts';
import type { OriginalRun, Originals } from './originals.ts';
import { bareStyle, isSameIn, shownStyle, styleDiff } from './shown-style.ts';

/** Joins neighbouring runs of one format and drops those that hold nothing. */
function mergeRuns(runs: readonly TextRun[]): TextRun[] {
  const merged: TextRun[] = [];
  for (const run of runs) {
    const last = merged.at(-1);
    const joins = last && !last.f && !run.f && isEqual(last.s ?? {}, run.s ?? {});
    if (joins) merged[merged.length - 1] = { ...last, t: last.t + run.t };
    else if (run.t || run.f) merged.push(run);
  }
  return merged;
}

interface Around {
  style: CharStyle;
  /** The run that this was part of when the editor opened. */
  original?: OriginalRun;
}

const BLOCKS = new Set(['DIV', 'P', 'LI']);

/**
 * The editor's content as a text; formats that agree with `base` are left out. What a run or a paragraph had when the
 * editor opened and the markup can't show stays with it, and so does every format that still looks as it did. `px` is
 * the number of pixels to a point.
 */
export function readText(editor: Element, base: CharStyle, px: number, originals?: Originals): RichText {
  const paras: TextPara[] = [];
  let runs: TextRun[] = [];
  /** The block whose paragraph format holds. */
  let source: Element | undefined;
  /** Something stands on the line though it has no runs. */
  let hasLine = false;

  const finish = () => {
    const s = source && originals?.para(source);
    paras.push({ runs: mergeRuns(runs), ...(s && { s: { ...s } }) });
    runs = [];
    hasLine = false;
  };
  const finishStarted = () => {
    if (runs.length > 0 || hasLine) finish();
  };
  /** Ends a line; a break behind which nothing follows in its block only closes it. */
  const breakLine = (goesOn: boolean) => {
    if (goesOn) finish();
    hasLine = true;
  };
  const add = (run: TextRun, around: Around) => {
    const s = formatOf(around, base, originals);
    runs.push(s ? { ...run, s } : run);
  };

  const visit = (node: Node, around: Around) => {
    if (node instanceof Text) {
      // The engine may write a line break as a line feed.
      node.data
        .replaceAll('\u00a0', ' ')
        .split('\n')
        .forEach((t, i, lines) => {
          if (i > 0) breakLine(t !== '' || i < lines.length - 1 || isFollowed(node, editor));
          if (t) add({ t }, around);
        });
      return;
    }
    if (!(node instanceof HTMLElement)) return;
    if (node.tagName === 'BR') {
      breakLine(isFollowed(node, editor));
      return;
    }
    const inside: Around = {
      style: shownStyle(node, around.style, px),
      original: originals?.run(node) ?? around.original,
    };
    if (node.dataset.field !== undefined) {
      const f = fieldOf(node.dataset.field);
      const t = node.textContent ?? '';
      if (f) add({ t: t === EMPTY_FIELD ? '' : t, f }, inside);
      return;
    }
    if (!BLOCKS.has(node.tagName)) {
      for (const child of node.childNodes) visit(child, inside);
      return;
    }
    finishStarted();
    const outer = source;
    if (originals?.para(node)) source = node;
    const before = paras.length;
    for (const child of node.childNodes) visit(child, inside);
    if (runs.length > 0 || hasLine || paras.length === before) finish();
    source = outer;
  };

  for (const node of editor.childNodes) visit(node, { style: bareStyle(base) });
  finishStarted();
  const isEmpty = (para: TextPara | undefined) => para?.runs.length === 0;
  while (paras.length > 1 && isEmpty(paras.at(-1)) && isEmpty(paras.at(-2))) paras.pop();
  return { paras: paras.length > 0 ? paras : [{ runs: [] }] };
}

function formatOf({ style, original }: Around, base: CharStyle, originals?: Originals): CharStyle | undefined {
  const own = styleDiff(style, base);
  for (const key of ['color', 'highlight'] as const) {
    if (own?.[key] && originals) own[key] = originals.colorRef(own[key]);
  }
  if (!original) return own;
  const { s, shown } = original;
  const kept = Object.entries(s).filter(([key]) => isSameIn(key, style, shown));
  const changed = Object.entries(own ?? {}).filter(([key]) => !isSameIn(key, style, shown));
  const all = { ...Object.fromEntries(kept), ...Object.fromEntries(changed) };
  return Object.keys(all).length > 0 ? all : undefined;
}

function fieldOf(json: string): Field | undefined {
  try {
    const { type, fmt, arg } = JSON.parse(json) as Record<string, unknown>;
    if (typeof type !== 'string') return undefined;
    return { type, ...(typeof fmt === 'string' && { fmt }), ...(typeof arg === 'string' && { arg }) };
  } catch {
    return undefined;
  }
}

/** Whether anything stands behind a node in its block. */
function isFollowed(start: Node, editor: Element): boolean {
  for (let node = start; node !== editor && !BLOCKS.has(node.nodeName); node = node.parentNode!) {
    for (let next = node.nextSibling; next; next = next.nextSibling) {
      if (BLOCKS.has(next.nodeName)) return false;
      if (next.nodeName === 'BR' || next.textContent) return true;
    }
  }
  return false;
}
