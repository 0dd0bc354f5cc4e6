import type { ComponentChildren } from 'preact';
import { useContext, useId, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { clamp } from '../core/geometry/rect.ts';
import { slots } from '../core/slots.ts';
import type { DialogState } from '../core/store/state.ts';
import { store } from '../core/store/store.ts';
import type { Point, Rect } from '../core/types/index.ts';
import { reasonOf } from '../lib/reason.ts';
import { run } from './commands.ts';
import { IconButton } from './icon-button.tsx';
import './dialog.css';
import './fields.css';
import { closeDialog, openDialogs, ThisDialog } from './dialog-stack.ts';
import { asksForField } from './field-problem.ts';
import { stayAt, type Way, wayTo } from './keep-place.ts';
import { keepTabInside } from './keep-tab-inside.ts';
import { px } from './px.ts';
import { inWindow, stepAside } from './step-aside.ts';

export interface DialogProps {
  title: string;
  children?: ComponentChildren;
  /** May finish later; exactly false keeps the dialog open, and so does a failure, which is shown. */
  onOk?: () => unknown;
  onCancel?: () => void;
  okLabel?: string;
  cancelLabel?: string;
  /** Pixels, 440 when missing. */
  width?: number;
  /** Stands at the left of the footer. */
  extra?: ComponentChildren;
  noOk?: boolean;
  /** OK has nothing to do yet. */
  okOff?: boolean;
  noCancel?: boolean;
  /** Adds a button that keeps the dialog open. */
  apply?: () => unknown;
  testid?: string;
  /** Adds a button that opens this help topic. */
  help?: unknown;
  /**
   * For a dialog that shows places in the drawing: the one it shows now, in page inches, or null. Such a dialog dims
   * nothing and steps aside from that place.
   */
  beside?: Rect | null;
}

/** Where the focus goes at first: to the field that asks for it, else to the first one, else to a choice, else to OK. */
const FIRST = [
  '[autofocus]',
  'input:not([type="checkbox"], [type="radio"]), select, textarea',
  'input[type="radio"]:checked',
  '.dialog-body input[type="checkbox"]',
  'button.primary',
];

/** What a dialog offers besides its buttons; a message offers nothing, and Enter closes it. */
const CHOICE = ':is(.dialog-body, .dialog-extra) :is(a, button, input, select, textarea, [tabindex])';

/** The frame of every dialog: title bar, buttons, focus, keys and dragging. */
export function Dialog(props: DialogProps) {
  const { title, onOk, onCancel, okLabel = 'OK', cancelLabel = 'Cancel', width = 440, testid = 'dialog' } = props;
  const dialog = useContext(ThisDialog) ?? store.dialog;
  const root = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const busy = useRef(false);
  const drag = useDrag(root, props.beside);
  useFocus(root);
  useKeptFocus(root, dialog);
  useOwnHistory(root);
  const bodyId = useId();
  useSpokenMessage(root, bodyId);

  const ok = async () => {
    if (busy.current || props.okOff || asksForField(root.current!)) return;
    busy.current = true;
    try {
      // What OK does may open another dialog, which then stays.
      if ((await onOk?.()) !== false) closeDialog(dialog);
    } catch (error) {
      console.error(error);
      store.showToast(reasonOf(error), 'error');
    } finally {
      busy.current = false;
    }
  };
  const cancel = () => {
    onCancel?.();
    closeDialog(dialog);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    event.stopPropagation();
    if (event.isComposing) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      cancel();
    } else if (event.key === 'Enter' && !(event.target as Element).closest('textarea, button')) {
      const isMessage = cancelLabel === 'Close' && !root.current!.querySelector(CHOICE);
      if (props.noOk && (!isMessage || event.repeat)) return;
      event.preventDefault();
      if (props.noOk) cancel();
      else ok();
    }
  };

  return (
    <div
      class={props.beside === undefined ? 'dialog-backdrop' : 'dialog-backdrop clear'}
      onMouseDown={event => event.target === event.currentTarget && event.preventDefault()}
    >
      <div
        ref={root}
        class="dialog"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        data-testid={testid}
        style={{ width: px(width), ...drag.style }}
        onKeyDownCapture={keepTabInside}
        onKeyDown={onKeyDown}
        onKeyUp={event => event.stopPropagation()}
      >
        <div class="dialog-title" {...drag.handlers}>
          <h2 id={titleId}>{title}</h2>
          {props.help !== undefined && <IconButton icon="help" tip="Help" onClick={() => run('help', props.help)} />}
          <IconButton icon="x" tip="Close" onClick={cancel} />
        </div>
        <div class="dialog-body" id={bodyId}>
          {props.children}
        </div>
        <div class="dialog-footer">
          <div class="dialog-extra">{props.extra}</div>
          {props.apply && (
            <button
              type="button"
              class="button"
              data-testid="dlg-apply"
              onClick={() => asksForField(root.current!) || props.apply!()}
            >
              Apply
            </button>
          )}
          {!props.noOk && (
            <button type="button" class="button primary" data-testid="dlg-ok" disabled={props.okOff} onClick={ok}>
              {okLabel}
            </button>
          )}
          {!props.noCancel && (
            <button type="button" class="button" data-testid="dlg-cancel" onClick={cancel}>
              {cancelLabel}
            </button>
          )}
        </div>
      </div>
    </div>
  );
}

/** Where the user was before the first of the open dialogs. */
let home: HTMLElement | null = null;

/** Goes to the first field when the dialog opens, and back to where the user was when it closes. */
function useFocus(root: { current: HTMLElement | null }): void {
  useLayoutEffect(() => {
    const before = document.activeElement as HTMLElement | null;
    if (before && before !== document.body && !before.closest('.dialog')) home = before;
    const usable = FIRST.map(those => root.current!.querySelector<HTMLElement>(`:is(${those}):not(:disabled)`));
    const first = usable.find(found => found !== null) ?? root.current!;
    first.focus();
    if (first instanceof HTMLInputElement) first.select();
    return () => {
      const back = before?.isConnected && before !== document.body ? before : home;
      if (!back?.isConnected || (store.dialog && !back.closest('.dialog'))) return;
      // An edited text has what was selected selected again.
      if (back === slots.textEditor?.()) slots.returnToEditor?.();
      // The element for typing stands at the selected shape, which may lie at the edge of the canvas.
      else back.focus({ preventScroll: true });
    };
  }, []);
}

/**
 * The keys still reach the dialog when the control that had the focus has gone or can't be used any more. After a field
 * Enter means OK; a button that was pressed for the last time keeps its place.
 */
function useKeptFocus(root: { current: HTMLElement | null }, dialog: DialogState | null): void {
  // Nothing has the focus while it goes from one control to the next, and a field that is left changes what is drawn.
  const goesOn = useRef(false);
  const button = useRef<Way | null>(null);
  const keep = () => {
    if (goesOn.current || openDialogs().at(-1) !== dialog || !root.current) return;
    const focus = document.activeElement as HTMLElement;
    // The browser takes the focus from what was switched off only later, and keys that come meanwhile are lost.
    if (focus.matches(':disabled')) focus.blur();
    else if (focus !== document.body) return;
    if (!button.current || !stayAt(button.current)) root.current.focus();
  };
  useLayoutEffect(keep);
  // Of a part that is drawn by itself only the browser tells.
  useLayoutEffect(() => {
    const onLeave = (event: FocusEvent) => {
      goesOn.current = event.relatedTarget !== null;
      const control = event.target as Element;
      button.current = control.matches('button') ? wayTo(control) : null;
      setTimeout(() => {
        goesOn.current = false;
        keep();
      });
    };
    const onArrive = () => {
      goesOn.current = false;
    };
    const element = root.current!;
    element.addEventListener('blur', onLeave, true);
    element.addEventListener('focus', onArrive, true);
    return () => {
      element.removeEventListener('blur', onLeave, true);
      element.removeEventListener('focus', onArrive, true);
    };
  }, []);
}

/** A dialog that only tells something is read aloud whole; in others the user goes through the controls. */
function useSpokenMessage(root: { current: HTMLElement | null }, bodyId: string): void {
  useLayoutEffect(() => {
    const dialog = root.current!;
    if (dialog.querySelector(CHOICE)) dialog.removeAttribute('aria-describedby');
    else dialog.setAttribute('aria-describedby', bodyId);
  });
}

/** While the focus is in the dialog, the browser takes back only what was typed there. */
function useOwnHistory(root: { current: HTMLElement | null }): void {
  useLayoutEffect(() => {
    const onUndo = (event: InputEvent) => {
      const { current: element } = root;
      const isOutside = element?.contains(document.activeElement) && !element.contains(event.target as Node);
      if (isOutside && event.inputType.startsWith('history')) event.preventDefault();
    };
    window.addEventListener('beforeinput', onUndo, true);
    return () => window.removeEventListener('beforeinput', onUndo, true);
  }, []);
}

/** Lets the title bar move the dialog; it stays where it can be caught again. It steps aside from what it shows. */
function useDrag(root: { current: HTMLElement | null }, beside: Rect | null | undefined) {
  const [place, setPlace] = useState<Point | null>(null);
  const grab = useRef<Point | null>(null);
  const shown = useRef('');
  useLayoutEffect(() => {
    const seen = beside && inWindow(beside);
    if (!seen) return;
    const { left: x, top: y, width: w, height: h } = root.current!.getBoundingClientRect();
    // Only for a new place or size: where the user puts the dialog, it stays.
    const now = JSON.stringify([seen, w, h]);
    if (now === shown.current) return;
    shown.current = now;
    const aside = stepAside({ x, y, w, h }, seen, { w: window.innerWidth, h: window.innerHeight });
    if (aside) setPlace(aside);
  });
  return {
    style: place ? { position: 'fixed' as const, left: px(place.x), top: px(place.y) } : {},
    handlers: {
      onPointerDown: (event: PointerEvent) => {
        if (event.button !== 0 || (event.target as Element).closest('button')) return;
        const box = root.current!.getBoundingClientRect();
        grab.current = { x: event.clientX - box.left, y: event.clientY - box.top };
        (event.currentTarget as Element).setPointerCapture(event.pointerId);
      },
      onPointerMove: (event: PointerEvent) => {
        if (!grab.current) return;
        setPlace({
          x: clamp(event.clientX - grab.current.x, 0, window.innerWidth - 80),
          y: clamp(event.clientY - grab.current.y, 0, window.innerHeight - 40),
        });
      },
      onLostPointerCapture: () => {
        grab.current = null;
      },
    },
  };
}
