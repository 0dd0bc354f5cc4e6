import { expect } from 'vitest';
import { recalcAfterEdit } from '../recalc/recalc.ts';
import { EditorStore, type Recipe } from '../store/store.ts';
import type { Doc, Page } from '../types/index.ts';

/**
 * Edits a drawing and checks what must hold after every edit: undo and redo lead back and forth, the result survives
 * JSON, what didn't change is the same object as before, and recalculating again changes nothing. Gives the page.
 */
export function edit(doc: Doc, recipe: Recipe): Page {
  const store = new EditorStore();
  store.setDoc(doc);
  const before = store.doc;
  store.exec('Edit', recipe);
  expect(store.toast?.text).toBeUndefined();
  const after = store.doc;
  if (after !== before) {
    store.undo();
    expect(store.doc).toBe(before);
    store.redo();
    expect(store.doc).toBe(after);
  }
  expect(JSON.parse(JSON.stringify(after))).toEqual(after);
  for (const page of after.pages) {
    const old = before.pages.find(({ id }) => id === page.id);
    for (const [id, shape] of Object.entries(page.shapes)) {
      const same = JSON.stringify(shape) === JSON.stringify(old?.shapes[id]);
      if (same) expect(shape, `${id} is unchanged`).toBe(old!.shapes[id]);
    }
  }
  expect(recalcAfterEdit(before, after)).toEqual(after);
  return store.docPage;
}
