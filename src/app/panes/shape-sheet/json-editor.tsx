/*
 * Lets the user edit the record of a shape as JSON text. The text is filled from the shape; on
 * Apply, readShape checks it against the current document, and only a record that passes is put on
 * the page through editSheet. A failure at any step is thrown and shown as a message, and the
 * typed text stays for correction.
 */
import { useLayoutEffect, useState } from 'preact/hooks';
import { shapeRecord } from '../../core/records/shape.ts';
import { soundDoc } from '../../core/records/sound.ts';
import { namedShapes } from '../../core/registries/references.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { reasonOf } from '../../lib/reason.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { TextField } from '../../ui/fields.tsx';
import { editSheet } from './sheet-target.ts';

/**
 * A typed record that can take the place of a shape on its page: its fields are of their kinds, and it names only what
 * there is. Throws with a message for the user.
 */
export function readShape(doc: Doc, page: Page, shape: Shape, json: string): Shape {
  const value: unknown = JSON.parse(json);
  if (!isRecord(value)) throw new Error('This is no record of a shape.');
  // The page keeps its shapes by id, and the record is stored under the old one.
  if (value.id !== shape.id) throw new Error('The id cannot change.');
  if (value.kind !== shape.kind) throw new Error('The kind cannot change.');
  const lost: string[] = [];
  const read = shapeRecord(value, lost);
  // The very same object must come back. A record that was repaired or cut down on reading is
  // refused, so the user never gets something other than what was typed.
  if (!read || lost.length > 0 || (read as unknown) !== value)
    throw new Error(`Not a valid value: ${lost[0] || 'the shape'}.`);

  // Ids the shape named before are let through even if they are not on the page; only newly named
  // ones must exist there.
  const known = new Set(namedShapes(shape));
  const stranger = namedShapes(read).find(id => !known.has(id) && !Object.hasOwn(page.shapes, id));
  if (stranger !== undefined) throw new Error(`There is no shape ${stranger} on the page.`);
  // A trial document with the record in place; the store is not touched. If soundDoc gives back
  // another object, something had to be changed to make the shapes fit, and the record is refused.
  const next = update(doc, draft => {
    draft.pages.find(({ id }) => id === page.id)!.shapes[shape.id] = read;
  });
  if (soundDoc(next) !== next) throw new Error("The parent, children or members don't fit the other shapes.");
  return read;
}

/** The whole record of a shape as text. */
export function JsonEditor({ shape }: { shape: Shape }) {
  const [text, setText] = useState('');
  const [message, setMessage] = useState('');
  // Whenever the shape changes, the text is written anew, which replaces typing that was not
  // applied.
  useLayoutEffect(() => {
    setText(JSON.stringify(shape, null, 1));
    setMessage('');
  }, [shape]);
  const apply = () => {
    try {
      const read = readShape(store.doc, store.docPage, shape, text);
      setMessage('');
      editSheet('Edit ShapeSheet', (_, page) => {
        page.shapes[shape.id] = read;
      });
    } catch (error) {
      setMessage(reasonOf(error));
    }
  };
  return (
    <div class="sheet-json">
      <TextField multiline rows={24} value={text} onChange={setText} label="Record of the shape" />
      <p class="sheet-message" role="status">
        {message}
      </p>
      <button type="button" class="button" onClick={apply}>
        Apply
      </button>
    </div>
  );
}
