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

/** Pairs of pieces above which what differs between two texts is no longer compared word by word. */
const MOST = 9_000_000;

const piecesOf = ({ paras }: RichText): Piece[] =>
  paras.flatMap(para => [
    ...para.runs.flatMap(run => (run.f ? run : (run.t.match(/\s+|\S+/g) ?? []).map(t => ({ ...run, t })))),
    { end: { ...para, runs: [] } },
  ]);

const lettersOf = (piece: Piece): string => ('end' in piece ? '\n' : piece.t);
const isWord = (piece: Piece): boolean => !('end' in piece) && (piece.f !== undefined || /\S/.test(piece.t));
const isBlank = (piece: Piece): boolean => !('end' in piece || isWord(piece));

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

/** How much both have in common from each place on. Words count for more than what stands between them. */
function commonFrom(old: readonly string[], now: readonly string[], weights: readonly number[]): Uint16Array[] {
  const common = Array.from({ length: old.length + 1 }, () => new Uint16Array(now.length + 1));
  for (let i = old.length - 1; i >= 0; i--)
    for (let k = now.length - 1; k >= 0; k--)
      common[i]![k] = Math.max(
        common[i + 1]![k]!,
        common[i]![k + 1]!,
        old[i] === now[k] ? common[i + 1]![k + 1]! + weights[k]! : 0,
      );
  return common;
}

/** Where a text differs from the old one. */
function stretches(old: readonly string[], pieces: readonly Piece[]): Stretch[] {
  const now = pieces.map(piece => JSON.stringify(piece));
  let start = 0;
  while (start < old.length && old[start] === now[start]) start++;
  let same = 0;
  while (same < Math.min(old.length, now.length) - start && old.at(-1 - same) === now.at(-1 - same)) same++;
  const [oldEnd, end] = [old.length - same, now.length - same];
  if (start === oldEnd && start === end) return [];
  if ((oldEnd - start) * (end - start) > MOST) return [{ from: start, to: oldEnd, pieces: pieces.slice(start, end) }];
  const weights = pieces.slice(start, end).map(piece => (isWord(piece) ? 4 : 1));
  const common = commonFrom(old.slice(start, oldEnd), now.slice(start, end), weights);
  const commonAt = (i: number, k: number) => common[i - start]![k - start]!;
  const found: Stretch[] = [];
  for (let i = start, k = start; i < oldEnd || k < end; ) {
    if (i < oldEnd && k < end && old[i] === now[k]) {
      i++;
      k++;
      continue;
    }
    if (found.at(-1)?.to !== i) found.push({ from: i, to: i, pieces: [] });
    const last = found.at(-1)!;
    if (k < end && (i === oldEnd || commonAt(i, k + 1) >= commonAt(i + 1, k))) last.pieces.push(pieces[k++]!);
    else last.to = ++i;
  }
  // As many words in place of some, such as the same ones in bold, are changes of each.
  return found.flatMap(one =>
    one.pieces.length === one.to - one.from
      ? one.pieces.map((piece, i) => ({ from: one.from + i, to: one.from + i + 1, pieces: [piece] }))
      : one,
  );
}

/** Whether what somebody else has put there has room beside what was done here. */
function hasRoom(theirs: Stretch, mine: Stretch): boolean {
  if (isEqual(theirs, mine)) return false;
  if (mine.from >= theirs.to || theirs.from >= mine.to) return true;
  // What one takes away is gone, and what the other writes there stays.
  return theirs.pieces.every(isBlank) || (mine.pieces.every(isBlank) && theirs.pieces.some(isWord));
}

/** Each two pieces that stand beside each other, as their letters. */
const neighbours = (pieces: readonly Piece[]): string[] =>
  pieces.map((piece, i) => JSON.stringify([i > 0 ? lettersOf(pieces[i - 1]!) : '\n', lettersOf(piece)]));

/** Words that only now stand beside each other get a blank between them, and blanks that do so are one. */
function withBlanks(pieces: readonly Piece[], known: ReadonlySet<string>): Piece[] {
  const made: Piece[] = [];
  for (const piece of pieces) {
    const before = made.at(-1);
    const isKnown = known.has(neighbours(before ? [before, piece] : [piece]).at(-1)!);
    if (!isKnown && isBlank(piece) && !(before && isWord(before))) continue;
    if (!isKnown && before && isBlank(before) && !isWord(piece)) made.pop();
    if (!isKnown && before && isWord(before) && isWord(piece)) made.push({ t: ' ' });
    made.push(piece);
  }
  return made;
}

/**
 * The text with what two have made of it at the same time: `theirs` with the words that are new in `mine`. Where both
 * wrote something else in place of the same words, mine stay.
 */
export function mergedText(before: RichText, mine: RichText, theirs: RichText): RichText {
  const texts = [before, mine, theirs].map(piecesOf);
  const [old, own, other] = texts as [Piece[], Piece[], Piece[]];
  const names = old.map(piece => JSON.stringify(piece));
  const ownStretches = stretches(names, own);
  const others = stretches(names, other).filter(one => ownStretches.every(mine => hasRoom(one, mine)));
  const all = [...others, ...ownStretches].sort((a, b) => a.from - b.from || a.to - b.to);
  const gone = new Set(all.flatMap(({ from, to }) => old.slice(from, to).map((_, i) => from + i)));
  const written = (at: number) => all.filter(({ from }) => from === at).flatMap(({ pieces }) => pieces);
  const made = [...old, undefined].flatMap((piece, i) => [...written(i), ...(piece && !gone.has(i) ? [piece] : [])]);
  return textOfPieces(withBlanks(made, new Set(texts.flatMap(neighbours))));
}
