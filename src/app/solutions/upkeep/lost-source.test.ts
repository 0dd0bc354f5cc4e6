/*
 * Checks by way of the store that a field reading another shape by a formula keeps its last value,
 * with a mark, once that shape is gone, and never takes the value of another shape with the same
 * name. The namesakes hold 5 and the true source 3, so the number shown tells which one was read.
 */
import { describe, expect, test } from 'vitest';
import { pasteShapes } from '../../canvas/clipboard/paste-shapes.ts';
import { parsePayload, selectionPayload } from '../../canvas/clipboard/payload.ts';
import { newPage } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { shownWords } from '../../render/shown-words.ts';
import './index.ts';

/**
 * The payload is built from the store's selection, so selecting comes first. Going through JSON
 * leaves the payload no objects in common with the drawing.
 */
const copied = (...ids: string[]) => {
  store.select(ids);
  return parsePayload(JSON.stringify(selectionPayload()))!;
};

const words = () => Object.values(store.docPage.shapes).map(shape => shownWords(store.doc, store.docPage, shape));

describe('what follows another shape by a formula', () => {
  const pump = (id: string) => ({
    [id]: box(2, 2, 1, 1, { name: 'Pump', data: [{ key: 'Flow', label: 'Flow', type: 'number', value: '3' }] }),
  });
  const flow = () =>
    drawing({
      ...pump('s1'),
      s2: box(4, 2, 1, 1, {
        text: { paras: [{ runs: [{ t: '', f: { type: 'formula', arg: 'Pump!Prop.Flow' } }] }] },
        name: 'Gauge',
      }),
    });

  test('is marked where that one is missing, and turns to no namesake', async () => {
    store.setDoc(flow());
    // The run starts with an empty text. This edit lets the recalculation note 3 in it, which the
    // copy then carries to the other page.
    store.exec('Touch', (_, page) => void Object.assign(page.shapes.s2!, { y: 3 }));
    const payload = copied('s2');
    store.execDoc('Page', doc => void doc.pages.push(newPage(doc, 'Other')));
    store.setPage(store.doc.pages[1]!.id);
    store.exec('Pump', (_, page) => {
      page.shapes.s9 = { ...structuredClone(store.doc.pages[0]!.shapes.s1!), id: 's9' };
      page.shapes.s9.data![0]!.value = '5';
      page.root.push('s9');
    });
    await pasteShapes(payload);
    expect(words().at(-1)).toBe('3 (?)');
    expect(store.toast?.text).toContain('no longer follows "Pump"');
    // Back on the page of `s1` the source is there again, so the mark has to go.
    const back = copied(store.sel[0]!);
    store.setPage(store.doc.pages[0]!.id);
    await pasteShapes(back);
    expect(words().at(-1)).toBe('3');
  });

  test('goes on reading that one when there is a copy of it, and no copy when it is deleted', async () => {
    store.setDoc(flow());
    await pasteShapes(copied('s1'));
    const [copy] = store.sel as [string];
    expect(store.docPage.shapes[copy]!.name).not.toBe('Pump');
    // The copy takes the name while `s1` still exists, so a search by name after the deletion
    // would find 5.
    store.exec('Value', (_, page) => {
      page.shapes[copy]!.name = 'Pump';
      page.shapes[copy]!.data![0]!.value = '5';
    });
    store.exec('Delete', (_, page) => {
      delete page.shapes.s1;
      page.root = page.root.filter(id => id !== 's1');
    });
    expect(words()[0]).toBe('3 (?)');
  });
});
