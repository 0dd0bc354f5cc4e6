import { useLayoutEffect, useRef } from 'preact/hooks';
import { apply } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { canvasLayers } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import type { Shape } from '../../core/types/index.ts';
import { ppi, toScreen } from '../../core/view/viewport.ts';
import { drawnLayout, umlScale } from '../../generators/business/uml-class.ts';
import { fieldKeyGuard, leaveField } from '../../ui/field-keys.ts';
import { pastedLines } from '../../ui/pasted-lines.ts';
import { px } from '../../ui/px.ts';
import {
  addUmlRow,
  closeUmlRow,
  enterAndGoOn,
  enterUmlLines,
  enterUmlRow,
  goToUmlRow,
  setUmlEdit,
  umlEdit,
  withRoomForRow,
} from './row-edit.ts';
import type { RowRef } from './rows.ts';
import './row-editor.css';

const NAMES = { name: 'Class name', attrs: 'Attribute', ops: 'Operation' };

/** Pixels that the box has at least. */
const LEAST = { w: 60, h: 16 };

/** Points of the rows' texts, usually. */
const SIZE = 8;

/** Where a row is on the canvas, in its pixels. */
function placeOf(shape: Shape, { section, index }: RowRef) {
  const { rows, rowIn } = drawnLayout(shape);
  const { y, h } = section === 'name' ? rows[0]! : rowIn(section, index);
  const k = umlScale(shape);
  const M = worldMatrix(store.page, shape);
  const a = toScreen(apply(M, { x: 0.03, y: k * y }));
  const b = toScreen(apply(M, { x: shape.w - 0.03, y: k * (y + h) }));
  return {
    left: px(Math.min(a.x, b.x)),
    top: px(Math.min(a.y, b.y)),
    width: px(Math.max(LEAST.w, Math.abs(b.x - a.x))),
    height: px(Math.max(LEAST.h, Math.abs(b.y - a.y))),
    fontSize: px(Math.max(11, ((k * SIZE) / 72) * ppi())),
  };
}

function onKeyDown(event: KeyboardEvent): void {
  if (event.isComposing) return;
  const field = event.currentTarget as HTMLElement;
  const { key } = event;
  if (key === 'Escape') setUmlEdit(null);
  else if (key === 'Enter' && (event.ctrlKey || event.metaKey)) addUmlRow();
  else if (key === 'Enter') enterAndGoOn();
  else if (key === 'Tab') goToUmlRow(event.shiftKey);
  else {
    fieldKeyGuard(event);
    return;
  }
  event.preventDefault();
  event.stopPropagation();
  if (!umlEdit.row) leaveField(field);
}

/** Enters the row. Who saves leaves the box only for a moment, and goes on typing. */
function onBlur({ currentTarget: field }: { currentTarget: HTMLInputElement }): void {
  const { row, text } = umlEdit;
  if (!row) return;
  if (!text.trim()) {
    closeUmlRow();
    return;
  }
  enterUmlRow();
  const closeIfLeft = () => {
    if (umlEdit.row === row && document.activeElement !== field) setUmlEdit(null);
  };
  // The focus comes back in a task that is queued after the first of these.
  setTimeout(() => setTimeout(closeIfLeft));
}

/** A box over the row of a class that is being typed. */
function UmlRowEditor() {
  // The page as it is drawn: with room for a new row.
  const { doc, page } = useStore();
  const { row } = umlEdit;
  const shape = row ? page.shapes[row.id] : undefined;
  const box = useRef<HTMLInputElement>(null);

  useLayoutEffect(() => {
    if (!row || !shape) return;
    box.current?.focus({ preventScroll: true });
    // A new row may begin with what was typed on the class.
    if (row.isNew) box.current?.setSelectionRange(umlEdit.text.length, umlEdit.text.length);
    else box.current?.select();
  }, [row]);

  // The rows below a new one make room while it is typed.
  useLayoutEffect(() => {
    if (!row?.isNew || !shape) return undefined;
    const shown = withRoomForRow(row);
    store.set('liveDoc', shown);
    return () => {
      if (store.liveDoc === shown) store.set('liveDoc', null);
    };
  }, [row, doc]);

  if (!row || !shape) return null;
  return (
    <input
      ref={box}
      class="uml-row"
      type="text"
      spellcheck={false}
      aria-label={NAMES[row.section]}
      data-testid="uml-row"
      data-own-pointer
      value={umlEdit.text}
      style={placeOf(shape, row)}
      onInput={event => {
        umlEdit.text = event.currentTarget.value;
      }}
      onPaste={event => {
        const lines = pastedLines(event);
        if (lines) enterUmlLines(lines);
      }}
      onKeyDown={onKeyDown}
      onBlur={onBlur}
    />
  );
}

canvasLayers.push(UmlRowEditor);
