import { isEqual } from '../../core/equal.ts';
import type { RichText, TextPara, TextRun } from '../../core/types/index.ts';

/** A word with its format, what stands between two, a field, or the end of a paragraph. */
type Piece = TextRun | { end: TextPara };

/** A stretch of the old text, and what somebody has put there. */
interface Stretch {
  from: number;
  to: number;
  pieces: Piece[];
}

/** Pieces above which two texts are no longer compared word by word. */
const MOST = 3000;

const piecesOf = ({ paras }: RichText): Piece[] =>
  paras.flatMap(para => [
    ...para.runs.flatMap(run => (run.f ? run : (run.t.match(/\s+|\S+/g) ?? []).map(t => ({ ...run, t })))),
    { end: { ...para, runs: [] } },
  ]);

const isWord = (piece: Piece | undefined): boolean => piece !== undefined && !('end' in piece) && /\S/.test(piece.t);

function textOfPieces(pieces: readonly Piece[]): RichText {
  const paras: TextPara[] = [];
  let runs: TextRun[] = [];
  for (const piece of pieces) {
    if ('end' in piece) {
      paras.push({ ...piece.end, runs });
      runs = [];
      continue;
    }
    const before = runs.at(-1);
    if (before && !before.f && isEqual({ ...before, t: '' }, { ...piece, t: '' })) before.t += piece.t;
    else runs.push({ ...piece });
  }
  return { paras: runs.length > 0 ? [...paras, { runs }] : paras };
}

/** How many pieces both have in common from each place on. */
function commonFrom(old: readonly string[], now: readonly string[]): Uint16Array[] {
  const common = Array.from({ length: old.length + 1 }, () => new Uint16Array(now.length + 1));
  for (let i = old.length - 1; i >= 0; i--)
    for (let k = now.length - 1; k >= 0; k--)
      common[i]![k] = old[i] === now[k] ? common[i + 1]![k + 1]! + 1 : Math.max(common[i + 1]![k]!, common[i]![k + 1]!);
  return common;
}

/** Where a text differs from the old one. */
function stretches(old: readonly string[], pieces: readonly Piece[]): Stretch[] {
  const now = pieces.map(piece => JSON.stringify(piece));
  const common = commonFrom(old, now);
  const found: Stretch[] = [];
  for (let i = 0, k = 0; i < old.length || k < now.length; ) {
    if (i < old.length && old[i] === now[k]) {
      i++;
      k++;
      continue;
    }
    if (found.at(-1)?.to !== i) found.push({ from: i, to: i, pieces: [] });
    const last = found.at(-1)!;
    if (k < now.length && (i === old.length || common[i]![k + 1]! >= common[i + 1]![k]!))
      last.pieces.push(pieces[k++]!);
    else last.to = ++i;
  }
  // As many words in place of some, such as the same ones in bold, are changes of each.
  return found.flatMap(one =>
    one.pieces.length === one.to - one.from
      ? one.pieces.map((piece, i) => ({ from: one.from + i, to: one.from + i + 1, pieces: [piece] }))
      : one,
  );
}

/**
 * The text with what two have made of it at the same time: `theirs` with the words that are new in `mine`. Where both
 * changed the same words, mine stay.
 */
export function mergedText(before: RichText, mine: RichText, theirs: RichText): RichText {
  const [old, own, other] = [before, mine, theirs].map(piecesOf) as [Piece[], Piece[], Piece[]];
  if (Math.max(old.length, own.length, other.length) > MOST) return mine;
  const names = old.map(piece => JSON.stringify(piece));
  const ownStretches = stretches(names, own);
  const isFree = (other: Stretch) =>
    ownStretches.every(one => (one.from >= other.to || other.from >= one.to) && !isEqual(one, other));
  const all = [...stretches(names, other).filter(isFree), ...ownStretches].sort(
    (a, b) => a.from - b.from || a.to - b.to,
  );
  const made: Piece[] = [];
  let at = 0;
  for (const [i, { from, to, pieces }] of all.entries()) {
    made.push(...old.slice(at, from));
    // Two that wrote at one place have not written one word.
    const isShared = to === from && all[i - 1]?.from === from;
    if (isShared && isWord(made.at(-1)) && isWord(pieces[0])) made.push({ t: ' ' });
    made.push(...pieces);
    at = to;
  }
  return textOfPieces([...made, ...old.slice(at)]);
}
