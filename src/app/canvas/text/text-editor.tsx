import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { multiplyMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { emptyText, hasText, textOf } from '../../core/model/rich-text.ts';
import { giveWayIn } from '../../core/recalc/grow-to-text.ts';
import { widened } from '../../core/recalc/text-width.ts';
import { canvasLayers } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { textArea } from '../../core/style/text-area.ts';
import { styleOfText } from '../../core/style/text-style.ts';
import { cssFontFamily } from '../../core/text/font-family.ts';
import { wrapOf } from '../../core/text/layout.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type {
  CharStyle,
  Doc,
  FieldContext,
  FullStyle,
  Matrix,
  Page,
  ResolvedTheme,
  RichText,
  Shape,
  TextItem,
} from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { rounded } from '../../lib/round.ts';
import { blockLayout } from '../../render/block-layout.ts';
import { isDimension, readText } from '../../render/dimension/dimension.ts';
import { fieldContext } from '../../render/field-context.ts';
import { geometryOverBackground } from '../../render/geometry-over-background.ts';
import { labelGap } from '../../render/label-gap.ts';
import { styleOverBackground } from '../../render/over-background.ts';
import { itemColor } from '../../render/text-items.tsx';
import { HALO, haloBeside, overFill } from '../../render/text-over-fill.ts';
import { styleBeside } from '../../render/text-turn.ts';
import { useSerial } from '../../ui/serial.ts';
import { firstTyped } from './auto-correct.ts';
import { showText } from './content.ts';
import { editorEvents } from './editor-events.ts';
import { currentEdit, type Edit, editedText, setEdit } from './editor-state.ts';
import { settleFlow } from './flow.ts';
import { TextHistory } from './history.ts';
import { Originals } from './originals.ts';
import './format-paragraphs.ts';
import './format-part.ts';
import './input-method.tsx';
import { keepTyping } from './pause.ts';
import { type TextPlace, textPlace, valueLabel } from './place.ts';
import { capsCss, ink } from './run-css.ts';
import { endOf, nodeAtCaret } from './text-position.ts';
import { watchWindow } from './watch-window.ts';
import './text-editor.css';

/** The text of a shape, to be edited where it stands. */
export function TextEditor() {
  const { editing, docPage: page, doc, theme, fileName } = useStore();
  const shape = editing ? page.shapes[editing.id] : undefined;
  const isLost = editing !== null && !shape;
  const serial = useSerial(editing);
  useEffect(keepTyping, []);
  useEffect(() => {
    if (isLost) store.set('editing', null);
  }, [isLost]);
  if (!shape) return null;
  const own = styleOverBackground({ doc, page, theme }, shape, effectiveStyle(doc, shape, theme));
  const { extra } = geometryOverBackground({ doc, page, theme }, shape);
  const item = editing?.cell === undefined ? undefined : extra?.items[editing.cell];
  const style = item
    ? styleOfItem(item, own, theme)
    : isDimension(shape)
      ? { ...own, block: { ...own.block, background: null } }
      : shape.kind === 'line'
        ? own
        : styleBeside(page, shape, own, textArea(doc, shape, own));
  /** The shape with another text, which keeps to its outline. */
  const saying = (text: RichText): Shape => {
    const said = { ...shape, text, beh: { ...shape.beh, keepsTextIn: true } };
    return { ...said, ...widened(doc, page, said) };
  };
  const placeOf = (text?: RichText) =>
    text
      ? textPlace(doc, page, saying(text), style, item, giveWayIn(doc, shape))
      : textPlace(doc, page, shape, style, item);
  const fields = fieldContext(doc, page, fileName)(shape);
  const haloOf = (text: RichText): string | undefined => {
    const drawn = { doc, page, theme };
    if (item) return haloBeside(drawn, shape, style);
    const written = text === shape.text ? shape : saying(text);
    const rect = textArea(doc, written, own, written === shape ? undefined : giveWayIn(doc, shape));
    return overFill(drawn, written, style, rect, blockLayout(text, style, rect, fields, wrapOf(shape)))?.halo;
  };
  const isCut = shape.kind === 'line' && labelGap({ doc, page, theme }, shape, own) !== undefined;
  return (
    <Editor
      key={serial}
      {...{
        shape,
        text: item ? textOf(item.text) : shownText(doc, page, shape, style),
        style,
        theme,
        placeOf,
        fields,
        haloOf,
        isCut,
      }}
    />
  );
}

/** A shape's style as one of the texts has it that its procedure writes. */
function styleOfItem(item: TextItem, own: FullStyle, theme: ResolvedTheme): FullStyle {
  const { size = 10, bold = false, italic = false, align = 'center', vAlign = 'middle' } = item;
  const margins = { marginL: 0, marginR: 0, marginT: 0, marginB: 0 };
  return {
    ...own,
    char: { ...own.char, size, bold, italic, color: itemColor(item, own, theme) },
    para: { align, lineSpacing: 1.15 },
    block: { vAlign, ...margins },
  };
}

/** The text of a shape, or what it shows by itself while it has none: its title, or what it measures. */
function shownText(doc: Doc, page: Page, shape: Shape, { char }: FullStyle): RichText {
  if (isDimension(shape)) return hasText(shape) ? readText(page, shape) : textOf(valueLabel(page, shape, char).text);
  const title = hasText(shape) ? undefined : shapeGeometry(doc, shape).extra?.items.find(({ isTitle }) => isTitle);
  return title ? textOf(title.text) : (shape.text ?? emptyText());
}

/** What takes the place of a text keeps the format that all of it had, or its title where it begins with one. */
function inStyleOf({ paras }: RichText, words: string, hasTitle = false): RichText {
  const { char, para } = styleOfText({ paras: hasTitle ? paras.slice(0, 1) : paras });
  return { paras: textOf(words).paras.map(({ runs }) => ({ runs: runs.map(run => ({ ...run, s: char })), s: para })) };
}

interface EditorProps {
  shape: Shape;
  text: RichText;
  style: FullStyle;
  theme: ResolvedTheme;
  /** Where a text of the shape stands, or the one that it has. */
  placeOf: (text?: RichText) => TextPlace;
  fields: FieldContext;
  /** The colour around the letters of a text, where some are lost beside the shape. */
  haloOf: (text: RichText) => string | undefined;
  /** The shape is a line that leaves room for the text that it has. */
  isCut: boolean;
}

const resolved = (char: CharStyle, theme: ResolvedTheme): CharStyle => ({
  ...char,
  color: resolveColor(char.color, theme),
  ...(char.highlight && { highlight: resolveColor(char.highlight, theme) }),
});

/** What was typed while the text was left for something else: it goes in where the caret was. */
function goesOnWith(): string | undefined {
  const { initial, select, selection } = store.editing ?? {};
  return selection || select ? initial : undefined;
}

/** Fills the editor and gives it the focus. */
function open(
  element: HTMLElement,
  { shape, text, style, theme, fields }: EditorProps,
  place: TextPlace,
  px: number,
): Edit {
  const { initial: typed, select, selection: places } = store.editing ?? {};
  const initial = goesOnWith() === undefined ? typed : undefined;
  const originals = new Originals();
  const context = { ...place, px, char: resolved(style.char, theme), para: style.para, theme, originals, fields };
  showText(element, text, context);
  element.focus({ preventScroll: true });
  const selection = getSelection();
  if (places) {
    const [[anchor, start], [focus, end]] = [nodeAtCaret(element, places[0]), nodeAtCaret(element, places[1])];
    selection?.setBaseAndExtent(anchor, start, focus, end);
  } else if (element.textContent && (select === 'all' || initial !== undefined)) selection?.selectAllChildren(element);
  else selection?.collapse(...endOf(element));
  const edit: Edit = {
    element,
    shapeId: shape.id,
    cell: store.editing?.cell,
    context,
    history: new TextHistory(element),
  };
  edit.opened = editedText(edit);
  if (initial === undefined) return edit;
  // The first letters are a part of what is typed now, which can be taken back as a whole.
  showText(element, inStyleOf(text, firstTyped(initial), shape.sol?.boldFirst), context);
  selection?.collapse(...endOf(element));
  edit.isTyped = true;
  edit.history.record('insertText');
  return edit;
}

function Editor(props: EditorProps) {
  const { style, theme, placeOf, haloOf } = props;
  const [typed, setTyped] = useState<RichText>();
  const place = placeOf(typed);
  const editor = useRef<HTMLDivElement>(null);
  const left = useRef<HTMLDivElement>(null);
  const right = useRef<HTMLDivElement>(null);
  const backdrop = useRef<HTMLDivElement>(null);
  /** The size that text has on the screen now; zooming stretches the editor, so that its text stays as it is. */
  const [px] = useState(() => ppi() / 72);

  const settle = () => {
    const edit = currentEdit();
    if (!edit || edit.element !== editor.current) return;
    const parts = {
      frame: edit.element.parentElement!,
      editor: edit.element,
      left: left.current!,
      right: right.current!,
      backdrop: backdrop.current!,
    };
    const text = edit.isTyped ? editedText(edit) : undefined;
    const next = placeOf(text);
    Object.assign(edit.context, { width: next.width });
    settleFlow(parts, edit, style, theme, next);
    const halo = haloOf(text ?? props.text);
    edit.element.style.filter = halo ? haloFilter(halo) : '';
    if (props.isCut && !edit.isTyped) parts.backdrop.style.display = 'none';
    // An outline leaves a long word other room than a short one.
    if (next.w !== place.w || next.h !== place.h) setTyped(text);
  };

  useLayoutEffect(() => {
    const element = editor.current!;
    setEdit(open(element, props, place, px));
    const stop = watchWindow(element, props.shape.id);
    const more = goesOnWith();
    if (more !== undefined) document.execCommand('insertText', false, more);
    return () => {
      stop();
      if (document.activeElement === element) element.closest<HTMLElement>('.canvas')?.focus({ preventScroll: true });
      if (currentEdit()?.element === element) setEdit(null);
    };
  }, []);
  useLayoutEffect(() => {
    const edit = currentEdit();
    if (edit) edit.settle = settle;
    settle();
  }, [style, theme, place.w, place.h]);

  const { char, para, block } = style;
  const { marginR = 4, marginL = 4 } = block;
  const { transform, top } = onScreen(place.m, px);
  return (
    <div class="text-plane" style={{ transform }}>
      <div
        class={place.grows && props.shape.beh?.isTextBox ? 'text-frame outlined' : 'text-frame'}
        data-own-pointer
        style={{ top: `${top}px`, width: `${place.w * px}px`, height: `${place.h * px}px` }}
      >
        <div class="text-backdrop" ref={backdrop} />
        <div class="text-rag" ref={left} />
        <div class="text-rag" ref={right} />
        <div
          ref={editor}
          class={place.wrap ? 'text-editor' : 'text-editor unwrapped'}
          contentEditable
          role="textbox"
          aria-multiline="true"
          aria-label="Text"
          spellcheck={false}
          data-testid="text-editor"
          style={{
            '--overhang': `${place.overhang * px}px`,
            '--letters': resolveColor(char.color, theme),
            paddingLeft: `${marginL * px}px`,
            paddingRight: `${marginR * px}px`,
            fontFamily: cssFontFamily(char.font),
            fontSize: `${(char.size ?? 12) * px}px`,
            color: ink(char, theme),
            letterSpacing: `${(char.spacing ?? 0) * px}px`,
            ...capsCss(char),
            fontWeight: char.bold ? 'bold' : 'normal',
            fontStyle: char.italic ? 'italic' : 'normal',
            textAlign: para.align ?? 'center',
            lineHeight: para.lineSpacing ?? 1.2,
          }}
          {...editorEvents}
        />
      </div>
    </div>
  );
}

/**
 * What draws the line around letters behind all of them. A stroke lies behind those of its own part of the text alone, and
 * covers the end of the part before.
 */
function haloFilter(color: string): string {
  const by = HALO / 4;
  const around = [`${by}em 0`, `${-by}em 0`, `0 ${by}em`, `0 ${-by}em`];
  return [...around, ...around].map(offset => `drop-shadow(${offset} ${color})`).join(' ');
}

/** The web engine cuts lengths to parts of a pixel; so much is lost on the way to a line, in the mean. */
const CUT = 0.02;

/**
 * Where on the canvas a plane in points is shown that is laid out with so many pixels to a point. The web engine rounds
 * the height of each line within the transformed plane: a text that isn't turned, or by quarters, is moved by whole
 * pixels and then set off by the rest, so that its lines are rounded as those of the drawing are.
 */
function onScreen(m: Matrix, px: number): { transform: string; top: number } {
  const { x, y } = store.scroll;
  const view = multiplyMatrix(scaleMatrix(ppi()), translateMatrix(-x, -y));
  const parts = multiplyMatrix(multiplyMatrix(view, m), scaleMatrix(1 / px)).map(value => rounded(value, 6));
  const [, , c = 0, d = 0] = parts;
  let top = 0;
  if (Math.abs(c) + Math.abs(d) === 1 && c * d === 0) {
    const [down, axis] = d ? [d, 5] : [c, 4];
    const along = down * parts[axis]!;
    top = rounded(along - Math.floor(along), 6);
    parts[axis] = rounded(parts[axis]! - down * top, 6);
  }
  return { transform: `matrix(${parts.join(', ')})`, top: top + CUT };
}

canvasLayers.push(TextEditor);
