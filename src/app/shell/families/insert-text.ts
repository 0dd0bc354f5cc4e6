/*
 * Puts fields and symbols into text. While a text editor is open, the run goes into that editor;
 * otherwise the selection in the store decides between adding to shapes and placing a new text box
 * at the middle of the view. Called without a choice, both commands open their dialog instead. A
 * symbol for a single selected shape takes a detour: it opens the shape's editor and waits until
 * that can take the run.
 */
import { insertRun } from '../../canvas/text/transfer.ts';
import { placeBasic } from '../../core/masters/place.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Field, TextRun } from '../../core/types/index.ts';
import { def, editing } from '../../ui/commands.ts';
import { viewCenter } from '../../ui/view-area.ts';

// Fields

function insertFieldRun(run: TextRun): void {
  // With an open editor the run goes through it, and no step of its own is made on the document
  // here.
  if (editing()) {
    insertRun(run);
    return;
  }
  const { sel } = store;
  const { x, y } = viewCenter();
  store.exec('Insert Field', (doc, page) => {
    if (!sel.length) {
      const box = placeBasic(doc, page, 'text', x, y, 2, 0.3);
      box.text = { paras: [{ runs: [run] }] };
      return [box.id];
    }
    for (const id of sel) {
      const shape = page.shapes[id]!;
      const hasText = shape.text?.paras.some(para => para.runs.some(({ t }) => t));
      // Paragraphs whose runs are all empty count as no text, so the field replaces them instead
      // of following them.
      if (hasText) {
        const { runs } = shape.text!.paras.at(-1)!;
        // A space goes in only behind a character that is no white space: “A” and the field
        // “today” become “A today”, while “A ” gets no second space.
        if (/\S$/.test(runs.map(({ t }) => t).join(''))) runs.push({ t: ' ' });
        // Each shape gets its own copy; a shared run would tie the texts of several shapes to one
        // object.
        runs.push(structuredClone(run));
      } else shape.text = { paras: [{ runs: [structuredClone(run)] }] };
    }
    return undefined;
  });
}

def('insertField', {
  label: 'Field',
  icon: 'field',
  search: 'page number date time',
  keepsTyping: true,
  run: (arg?: { f?: Field; sample?: string }) => {
    if (arg === undefined) return store.openDialog('field');
    // An argument whose field has no type as a string is ignored. A missing sample becomes an
    // empty text.
    if (typeof arg?.f?.type === 'string') insertFieldRun({ t: String(arg.sample ?? ''), f: { ...arg.f } });
  },
});

// Symbols

/** Milliseconds in which the text editor that was asked for mostly opens, and how often it is looked for. */
const EDITOR_OPENS = 30;
const LOOKS = 50;

/**
 * Waits 30 ms before each look and looks at most 50 times, so for about 1.5 seconds. It gives up
 * sooner when store.editing is empty; the edit is then dropped.
 */
function inEditor(edit: () => void, looks = LOOKS): void {
  setTimeout(() => {
    if (editing()) edit();
    else if (store.editing && looks > 1) inEditor(edit, looks - 1);
  }, EDITOR_OPENS);
}

def('insertSymbol', {
  label: 'Symbol',
  icon: 'symbol',
  search: 'special character',
  keepsTyping: true,
  run: (arg?: { ch?: string; font?: string } | string) => {
    const { ch, font: asked = '' } = typeof arg === 'string' ? { ch: arg } : (arg ?? {});
    if (!ch) return store.openDialog('symbol');
    // Quotes, angle brackets and ampersands are taken out of the font name. If nothing remains,
    // the run and the text box below get no font of their own.
    const font = asked.replace(/['"<>&]/g, '');
    const insert = () => insertRun({ t: ch, ...(font && { s: { font } }) });
    if (editing()) return insert();
    if (store.sel.length === 1) {
      // The cursor is asked for at the end of the text, so the symbol follows what the shape
      // already says.
      store.set('editing', { id: store.textTarget(store.sel[0]!), select: 'end' });
      inEditor(insert);
      return;
    }
    const { x, y } = viewCenter();
    store.exec('Insert Symbol', (doc, page) => {
      const box = placeBasic(doc, page, 'text', x, y, 0.6, 0.4);
      box.text = textOf(ch);
      box.style = { ...box.style, char: { ...box.style?.char, size: 24, ...(font && { font }) } };
      return [box.id];
    });
  },
});
