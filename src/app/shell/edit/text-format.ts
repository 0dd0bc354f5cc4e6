/*
 * Registers the commands that format characters, paragraphs and the text block. While a text is
 * being edited, a command first offers its format to the editor through slots, which can limit it
 * to what is selected there; otherwise it goes through editTargets to whole shapes as one undoable
 * step. Formats that the editor can't take for a part run through formatWhole, which steps out of
 * the text for the change. Buttons show their state from the caret or the primary shape, and
 * toggles decide by that same state which way to go.
 */
import { isEqual } from '../../core/equal.ts';
import { clearLocalStyles, setBlockStyle, setCharStyle, setParaStyle, stepFontSizes } from '../../core/pages/style.ts';
import { slots, type TextFormat } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { lookWithText } from '../../core/style/text-style.ts';
import { listPara, noList } from '../../core/text/list-para.ts';
import { sentenceCase } from '../../core/text/sentence-case.ts';
import type { BlockStyle, CharStyle, Page, ParaStyle, TextBlock } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { type Command, def, editing, run, util } from '../../ui/commands.ts';
import { FONT_SIZES } from '../../ui/font-size.ts';
import { editTargets, primaryLook, shownChar, shownPara } from './targets.ts';

const setChar = (label: string, values: CharStyle) =>
  editTargets(label, (page, ids) => setCharStyle(page, ids, values));

/** Formats apply to what is selected in the text that is being edited, or to its whole shape. */
const defText = (id: string, command: Command) =>
  def(id, { enabled: () => util.hasSel() || editing(), ...command, keepsTyping: true });

/** A format that is on or off. */
function toggle(
  id: string,
  label: string,
  keys: string | undefined,
  format: TextFormat,
  isOn: (char: CharStyle) => boolean,
  values: (on: boolean) => CharStyle,
  more: { icon?: string; checked?: false } = {},
): void {
  // Also used by run, so a toggle that shows no checked state still knows whether it is on.
  const checked = () => isOn(shownChar());
  defText(id, {
    label,
    keys,
    icon: more.icon,
    checked: more.checked === false ? undefined : checked,
    run: () => {
      // The primary shape decides for the whole selection: if it is bold, all targets lose bold,
      // even those that had none. In the editor the format is passed without a direction.
      if (!editing()) setChar(label, values(!checked()));
      else slots.formatEditorText?.(format);
    },
  });
}

for (const [id, label, keys] of [
  ['bold', 'Bold', 'Ctrl+B'],
  ['italic', 'Italic', 'Ctrl+I'],
  ['underline', 'Underline', 'Ctrl+U'],
  ['strike', 'Strikethrough', undefined],
] as const) {
  toggle(
    id,
    label,
    keys,
    id,
    char => Boolean(char[id]),
    on => ({ [id]: on }),
    { icon: id },
  );
}

// Both write the same field, so they exclude each other: superscript on a subscript text gives
// 'super', and once more gives 'normal'.
for (const [id, label, keys, pos] of [
  ['superscript', 'Superscript', 'Ctrl+Shift+=', 'super'],
  ['subscript', 'Subscript', 'Ctrl+=', 'sub'],
] as const) {
  toggle(
    id,
    label,
    keys,
    pos,
    char => char.pos === pos,
    on => ({ pos: on ? pos : 'normal' }),
    { checked: false },
  );
}

for (const [id, label, keys, caps] of [
  ['allCaps', 'All Caps', 'Ctrl+Shift+A', 'all'],
  ['smallCaps', 'Small Caps', 'Ctrl+Shift+K', 'small'],
] as const) {
  toggle(
    id,
    label,
    keys,
    id,
    char => char.caps === caps,
    on => ({ caps: on ? caps : 'none' }),
  );
}

// Fonts

defText('fontName', {
  label: 'Font',
  needs: 'choice',
  run: (font?: string) => {
    if (!font) return run('textDialog');
    if (editing()) return slots.formatEditorText?.('font', font);
    setChar('Font', { font });
  },
});

function setFontSize(points: unknown): void {
  // Number('') and Number(null) are 0, which the clamp below would turn into size 1, so blank text
  // and null become NaN and are ignored.
  const number = typeof points === 'string' && !points.trim() ? Number.NaN : Number(points ?? Number.NaN);
  if (!Number.isFinite(number)) return;
  // 0 becomes 1 and 2000 becomes 1638.
  const size = Math.max(1, Math.min(1638, number));
  if (editing()) slots.formatEditorText?.('size', size);
  else setChar('Font Size', { size });
}

defText('fontSize', { label: 'Font Size', needs: 'choice', run: setFontSize });

/** In a text that is edited what is selected gets one size; elsewhere each size is a step larger or smaller. */
function stepFont(next: (size: number) => number): void {
  if (editing()) {
    setFontSize(next(shownChar().size ?? 12));
    return;
  }
  const { doc, docPage, theme } = store;
  // Sizes come from the page as it was before the step, so each shape steps from its own size,
  // with 12 where none is set.
  const sizeOf = (id: string) => effectiveStyle(doc, docPage.shapes[id]!, theme).char.size ?? 12;
  editTargets('Font Size', (page, ids) => stepFontSizes(page, ids, sizeOf, next));
}

defText('growFont', {
  label: 'Increase Font Size',
  icon: 'growFont',
  keys: 'Ctrl+Shift+>',
  // Takes the first larger entry, which needs FONT_SIZES in rising order. Above the last entry it
  // adds 12 up to the limit: 1630 would become 1638, not 1642.
  run: () => stepFont(size => FONT_SIZES.find(step => step > size) ?? Math.min(1638, size + 12)),
});

defText('shrinkFont', {
  label: 'Decrease Font Size',
  icon: 'shrinkFont',
  keys: 'Ctrl+Shift+<',
  // The mirror of growing: the last smaller entry, or below the first one a point less, but never
  // under 1.
  run: () => stepFont(size => FONT_SIZES.findLast(step => step < size) ?? Math.max(1, size - 1)),
});

defText('fontColor', {
  label: 'Font Color',
  icon: 'fontColor',
  search: 'text colour',
  needs: 'choice',
  run: (color?: string) => {
    if (!color) return run('textDialog');
    if (editing()) return slots.formatEditorText?.('color', color);
    setChar('Font Color', { color });
  },
});

defText('highlight', {
  label: 'Text Highlight Color',
  icon: 'highlighter',
  needs: 'choice',
  run: (color?: string | null) => {
    // No color is written in two ways: 'transparent' for the editor, null in the style of a shape.
    if (editing()) return slots.formatEditorText?.('highlight', color || 'transparent');
    setChar('Highlight', { highlight: color || null });
  },
});

/** Formats whole shapes; a text that is being edited takes part, and is open again afterwards. */
function formatWhole(format: () => void): void {
  // Without a slot to step out of the text, the format runs directly.
  if (editing() && slots.outsideTextEdit) slots.outsideTextEdit(format);
  else format();
}

/** The other cases are formats; a sentence needs its letters written anew. */
function writeInSentences(page: Page, id: string): void {
  // Protection of the text or of its format keeps the letters as they are. An unchanged result
  // isn't written back, so the shape isn't touched for nothing.
  const { text, prot } = plain(page.shapes[id]!);
  const written = text && !prot?.text && !prot?.format && sentenceCase(text);
  if (written && !isEqual(written, text)) page.shapes[id]!.text = written;
}

defText('textCase', {
  label: 'Change Case',
  icon: 'textCase',
  needs: 'choice',
  run: (caps: CharStyle['caps'] = 'none') => {
    // 'none' skips the selected text, because sentence case rewrites letters of the whole shape.
    // The other cases go on to the whole shape when the slot is missing or doesn't return true.
    if (caps !== 'none' && editing() && slots.formatSelectedText?.({ caps })) return;
    formatWhole(() =>
      editTargets('Change Case', (page, ids) => {
        // Caps are cleared as well as the letters rewritten, since a text still set in capitals
        // would hide the new case.
        setCharStyle(page, ids, { caps });
        if (caps === 'none') for (const id of ids) writeInSentences(page, id);
      }),
    );
  },
});

// Paragraphs

/**
 * While a text is edited, the selected paragraphs are formatted, or the whole shape where that is the same. `values` gets the
 * format that each has.
 */
function setPara(label: string, values: (para: ParaStyle) => ParaStyle): void {
  // Calls values once for each shape with that shape's own format, so an indent of 0 and one of 36
  // grow to 18 and 54 in the same step.
  const setAll = () => {
    const { doc, docPage, theme } = store;
    editTargets(label, (page, ids) => {
      for (const id of ids) setParaStyle(page, [id], values(lookWithText(doc, docPage.shapes[id]!, theme).para));
    });
  };
  // The editor gets the function, not a finished format, for the same reason. A falsy answer from
  // it means that the whole shape is to be formatted.
  if (!editing() || !slots.formatEditorParas?.(values)) formatWhole(setAll);
}

for (const [id, label, keys, align, icon] of [
  ['alignLeft', 'Align Left', 'Ctrl+Shift+L', 'left', 'alignLeft'],
  ['alignCenter', 'Center', 'Ctrl+Shift+C', 'center', 'alignCenter'],
  ['alignRight', 'Align Right', 'Ctrl+Shift+R', 'right', 'alignRight'],
  ['justify', 'Justify', 'Ctrl+Shift+J', 'justify', 'alignJustify'],
] as const) {
  defText(id, {
    label,
    icon,
    keys,
    checked: () => shownPara().align === align,
    run: () => setPara(label, () => ({ align })),
  });
}

const INDENT = 18;

defText('indentMore', {
  label: 'Increase Indent',
  icon: 'indentMore',
  run: () => setPara('Increase Indent', ({ indentLeft = 0 }) => ({ indentLeft: indentLeft + INDENT })),
});

defText('indentLess', {
  label: 'Decrease Indent',
  icon: 'indentLess',
  // Stops at 0: an indent of 10 becomes 0, not -8.
  run: () => setPara('Decrease Indent', ({ indentLeft = 0 }) => ({ indentLeft: Math.max(0, indentLeft - INDENT) })),
});

defText('bullets', {
  label: 'Bullets',
  icon: 'bullets',
  checked: () => Boolean(shownPara().bullet),
  // An empty bullet is none; without an argument they come or go.
  run: (wanted?: string) => {
    // An empty string has to pass through as a wish for no bullet, hence ?? and not ||.
    const bullet = wanted ?? (shownPara().bullet ? '' : '•');
    setPara('Bullets', para => (bullet ? listPara(bullet, para) : noList(para)));
  },
});

defText('numbering', {
  label: 'Numbering',
  icon: 'bullets',
  search: 'numbered list',
  checked: () => shownPara().bullet === '#',
  run: () => {
    // Read once before the step, so all paragraphs go the same way even if some are numbered and
    // others aren't.
    const isOn = shownPara().bullet === '#';
    setPara('Numbering', para => (isOn ? noList(para) : listPara('#', para)));
  },
});

// The text block

const setBlock = (label: string, values: BlockStyle) =>
  formatWhole(() => editTargets(label, (page, ids) => setBlockStyle(page, ids, values)));

for (const [id, label, keys, vAlign] of [
  ['alignTop', 'Align Top', 'Ctrl+Shift+T', 'top'],
  ['alignMiddle', 'Align Middle', 'Ctrl+Shift+M', 'middle'],
  ['alignBottom', 'Align Bottom', 'Ctrl+Shift+V', 'bottom'],
] as const) {
  defText(id, {
    label,
    icon: id,
    keys,
    checked: () => primaryLook().block?.vAlign === vAlign,
    run: () => setBlock('Align Text', { vAlign }),
  });
}

defText('textDirection', {
  label: 'Text Direction',
  icon: 'textDirection',
  enabled: util.hasSel,
  // The primary shape decides, and the whole selection gets the same direction instead of each
  // shape being flipped.
  run: () =>
    setBlock('Text Direction', {
      direction: primaryLook().block?.direction === 'vertical' ? 'horizontal' : 'vertical',
    }),
});

/** Turns the text block of a shape a quarter to the left about its middle. */
function quarterTurn(block: TextBlock, w: number, h: number): TextBlock {
  // Position and size of a block are fractions of its shape, so swapping the sides has to go
  // through real lengths. For a full block on a shape of 200 by 100, width is 1 * 100 / 200 = 0.5
  // and height 1 * 200 / 100 = 2; x becomes 0.25 and y -0.5, which keeps the middle at 0.5, 0.5. A
  // shape without width or height keeps the fraction, as there is nothing to divide by.
  const width = w ? (block.h * h) / w : block.w;
  const height = h ? (block.w * w) / h : block.h;
  return {
    x: block.x + (block.w - width) / 2,
    y: block.y + (block.h - height) / 2,
    w: width,
    h: height,
    angle: ((block.angle ?? 0) + 90) % 360,
  };
}

def('rotateText', {
  label: 'Rotate Text',
  icon: 'rotateText',
  tip: 'Rotate the text 90 degrees counterclockwise.',
  enabled: () => util.ids2d().length > 0,
  run: () => {
    const { sel } = store;
    store.exec('Rotate Text', (_, page) => {
      // Goes through the selected shapes themselves, not the members of a selected group. A shape
      // without a block of its own starts from one that fills it.
      for (const id of sel) {
        const shape = page.shapes[id];
        if (!shape || shape.kind === 'line' || shape.prot?.rotate) continue;
        const turned = quarterTurn(shape.textBlock ?? { x: 0, y: 0, w: 1, h: 1 }, shape.w, shape.h);
        if (turned.angle) shape.textBlock = turned;
        else delete shape.textBlock;
      }
    });
  },
});

defText('clearFormatting', {
  label: 'Clear Formatting',
  icon: 'eraser',
  enabled: util.hasSel,
  run: () => formatWhole(() => editTargets('Clear Formatting', clearLocalStyles)),
});
