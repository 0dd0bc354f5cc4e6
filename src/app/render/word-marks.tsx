import type { VNode } from 'preact';
import type { TextLayout } from '../core/text/layout.ts';
import { type LinePart, placesOf } from '../core/text/marked-words.ts';
import type { CharStyle, FieldContext, Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';
import { round5 } from './round.ts';

/** Parts of the font size: the length and the height of a wave, its place below the baseline, and the line's width. */
const WAVE = { length: 0.34, height: 0.13, below: 0.19, line: 0.075 };

/** A wavy line below a stretch of text that begins at (x, y); `point` is the length of a point. */
function wave({ w, size }: LinePart, x: number, y: number, point: number): string {
  const half = (size * WAVE.length) / 2;
  const count = Math.max(2, Math.round(w / half));
  const [step, up] = [(w / count) * point, size * WAVE.height * point];
  const turns = `t${round5(step)} 0`.repeat(count - 1);
  return `M${round5(x)} ${round5(y + size * WAVE.below * point)}q${round5(step / 2)} ${round5(-up)} ${round5(step)} 0${turns}`;
}

/** So many characters are gone through to find the marked words of a paragraph; where it takes more, they aren't marked. */
const PATIENCE = 5e7;

/** What is drawn under the marked words of a text; `origin` is the corner of its layout, `point` the length of a point. */
export function drawWordMarks(
  { marks }: RenderContext,
  shape: Shape,
  layout: TextLayout,
  char: CharStyle,
  fields: FieldContext | undefined,
  origin: { x: number; y: number; point: number },
): VNode[] {
  const { x, y, point } = origin;
  return (marks?.(shape) ?? []).flatMap((words, p) => {
    const para = shape.text?.paras[p];
    if (!para || words.length === 0) return [];
    if (words.length * para.runs.reduce((length, { t }) => length + t.length, 0) > PATIENCE) return [];
    const lines = layout.lines.filter(line => line.para === p);
    return words.flatMap(word => {
      const parts = placesOf(word, para, lines, char, fields);
      if (parts.length === 0) return [];
      const size = Math.max(...parts.map(part => part.size));
      const d = parts.map(part => wave(part, x + part.x * point, y + part.y * point, point)).join('');
      const width = round5(size * WAVE.line * point);
      return (
        <g
          key={`m${p}-${word.c}`}
          class="marked-word"
          data-p={p}
          data-c={word.c}
          font-size={round5(size * point)}
          fill="none"
        >
          <path d={d} stroke="#ffffff" stroke-opacity="0.55" stroke-width={2.4 * width} />
          <path d={d} stroke="#e3262d" stroke-width={width} />
        </g>
      );
    });
  });
}
