import { clamp } from '../../core/geometry/rect.ts';
import { setBlockStyle, setCharStyle, setParaStyle } from '../../core/pages/style.ts';
import { slots } from '../../core/slots.ts';
import { editTargets } from '../../shell/edit/targets.ts';
import { editing } from '../../ui/commands.ts';
import type { TextFormats } from './text-look.ts';

/** Typed numbers may lie outside of these. */
const LIMITS: Readonly<Record<string, readonly [least: number, most: number]>> = {
  size: [1, 1638],
  transparency: [0, 1],
  bgTransparency: [0, 1],
  lineSpacing: [0.5, 5],
  bulletSize: [0.25, 4],
  defaultTab: [3.6, 720],
};

const within = <T extends object>(values: T): T =>
  Object.fromEntries(
    Object.entries(values).map(([key, value]) => {
      const limits = Object.hasOwn(LIMITS, key) ? LIMITS[key] : undefined;
      return [key, limits ? clamp(value as number, ...limits) : value];
    }),
  ) as T;

const isAny = (values: object) => Object.keys(values).length > 0;

/** Gives the selected shapes some values, and nothing else. */
function formatWhole({ char, para, block }: TextFormats): void {
  editTargets('Text Format', (page, ids) => {
    if (isAny(char)) setCharStyle(page, ids, char);
    // The usual size needs no mention.
    if (isAny(para)) setParaStyle(page, ids, para.bulletSize === 1 ? { ...para, bulletSize: undefined } : para);
    if (isAny(block)) setBlockStyle(page, ids, block);
  });
}

/**
 * Formats the selected shapes with the values that were set. While a text is edited, letters are formatted where it is
 * selected and paragraphs where the selection is; what is selected nowhere goes to the whole text.
 */
export function formatText(changes: TextFormats): void {
  const left = { char: within(changes.char), para: within(changes.para), block: within(changes.block) };
  if (editing()) {
    if (isAny(left.char) && slots.formatSelectedText?.(left.char)) left.char = {};
    if (isAny(left.para) && slots.formatEditorParas?.(() => left.para)) left.para = {};
  }
  if (!isAny(left.char) && !isAny(left.para) && !isAny(left.block)) return;
  if (editing() && slots.outsideTextEdit) slots.outsideTextEdit(() => formatWhole(left));
  else formatWhole(left);
}
