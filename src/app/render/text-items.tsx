import type { VNode } from 'preact';
import { type LineItem, layoutText } from '../core/text/layout.ts';
import { cssFontFamily } from '../core/text/measure.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { FullStyle, ResolvedTheme, TextItem } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';
import { keptWidth } from './kept-width.ts';
import { round5 } from './round.ts';

const NAMED_COLORS: Readonly<Record<string, string>> = { light: '#ffffff', dim: '#666666' };

/** The texts that a shape's geometry places itself. */
export function drawTextItems(
  { theme, keepWidths }: Pick<RenderContext, 'theme' | 'keepWidths'>,
  style: FullStyle,
  items: readonly TextItem[],
): VNode | null {
  if (items.length === 0) return null;
  return (
    <g class="txt" pointer-events="none">
      {items.map((item, i) => drawItem(theme, style, item, i, keepWidths))}
    </g>
  );
}

function drawItem(theme: ResolvedTheme, style: FullStyle, item: TextItem, index: number, keepWidths?: boolean): VNode {
  const { x, y, w, h, size = 10, bold, italic, color, align = 'center', vAlign = 'middle', angle } = item;
  const ink = !color || color === 'text' ? style.char.color : (NAMED_COLORS[color] ?? color);
  const char = { ...style.char, size, bold: Boolean(bold), italic: Boolean(italic), color: ink };
  const text = { paras: item.text.split('\n').map(t => ({ runs: [{ t }] })) };
  const { lines } = layoutText(text, char, { align, lineSpacing: 1.15 }, w * 72, h * 72, vAlign);
  const turn = angle ? ` rotate(${round5(-angle)} ${round5(w * 36)} ${round5(h * 36)})` : '';
  const letters = {
    'font-family': cssFontFamily(char.font),
    'font-size': size,
    fill: resolveColor(ink, theme, '#000000'),
    'font-weight': bold ? 'bold' : undefined,
    'font-style': italic ? 'italic' : undefined,
    style: 'white-space:pre',
  };
  const width = ({ w }: LineItem) => (keepWidths ? keptWidth(w) : undefined);
  return (
    <g key={index} transform={`translate(${round5(x)} ${round5(y)}) scale(${1 / 72})${turn}`}>
      {lines.map((line, i) =>
        line.runs.length === 1 ? (
          <text key={i} {...letters} {...width(line.runs[0]!)} x={round5(line.runs[0]!.x)} y={round5(line.y)}>
            {line.runs[0]!.text}
          </text>
        ) : line.runs.length > 1 ? (
          <text key={i} {...letters}>
            {line.runs.map((run, k) => (
              <tspan key={k} {...width(run)} x={round5(run.x)} y={round5(line.y)}>
                {run.text}
              </tspan>
            ))}
          </text>
        ) : null,
      )}
    </g>
  );
}
