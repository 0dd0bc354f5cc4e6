import { beforeEach, expect, test } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { componentRows } from './commands.ts';
import './index.ts';
import { type PipingKind, tagOf } from './tags.ts';

const component = (x: number, y: number, pidKind: PipingKind, prefix: string, tag = '', more: Partial<Shape> = {}) =>
  box(x, y, 0.5, 0.5, {
    sol: { pidKind },
    data: [
      { key: 'Tag', label: 'Tag', type: 'string', value: tag },
      { key: 'TagPrefix', label: 'Tag Prefix', type: 'string', value: prefix },
      { key: 'LoopNumber', label: 'Loop Number', type: 'string', value: '' },
    ],
    ...more,
  });
const tags = () => Object.values(store.docPage.shapes).map(tagOf);

beforeEach(() => {
  store.setDoc(
    drawing({
      pump: component(3, 1.1, 'equipment', 'P', 'P-1', { text: textOf('P-1') }),
      second: component(1, 1.2, 'equipment', 'P', 'P-7'),
      below: component(1, 3, 'equipment', 'p', 'P-9'),
      valve: component(5, 1, 'valve', 'XV', 'XV-4'),
      flow: component(5, 3, 'instrument', 'FT', 'FT-100'),
    }),
  );
});

test('copies get the next free tags, and equipment shows its own', () => {
  let copies: string[] = [];
  store.exec('Copy', (doc, page) => {
    copies = copyShapes(doc, page, page, ['pump', 'flow'], 0, 2);
  });
  const made = copies.map(id => store.docPage.shapes[id]!);
  expect(made.map(tagOf)).toEqual(['P-2', 'FT-101']);
  expect([plainTextOf(made[0]), made[1]!.data![2]!.value]).toEqual(['P-2', '101']);
  store.exec('Name', (_, page) => {
    page.shapes.pump!.data![0]!.value = 'P-50';
  });
  expect(plainTextOf(store.docPage.shapes.pump)).toBe('P-50');
});

test('a component that was tagged with other letters is copied with these', () => {
  const tagged = (id: string, tag: string) => {
    store.exec('Name', (_, page) => {
      page.shapes[id]!.data![0]!.value = tag;
    });
    store.exec('Copy', (doc, page) => copyShapes(doc, page, page, [id], 0, 2));
    return tags().at(-1);
  };
  expect([tagged('flow', 'FIC-100'), tagged('pump', 'PU-1'), tagged('valve', 'spare')]).toEqual([
    'FIC-101',
    'PU-2',
    'XV-1',
  ]);
});

test('numbering again goes row by row and leaves instruments alone', () => {
  run('pidRenumber');
  expect(tags()).toEqual(['P-2', 'P-1', 'P-3', 'XV-1', 'FT-100']);
  expect(store.toast!.text).toBe('Renumbered 4 components.');
  run('pidRenumber');
  expect(store.toast!.text).toBe('The components were already numbered in order.');
});

test('formats are changed on the drawing too; one that can not be read again is refused', () => {
  run('pidTagFormats', { formats: { equipment: { sep: '', digits: 3, suffix: 'a' } }, apply: true });
  expect(tags()).toEqual(['P001a', 'P007a', 'P009a', 'XV-4', 'FT-100']);
  run('pidTagFormats', { formats: { equipment: { sep: '-1' } } });
  run('pidTagFormats', { formats: { valve: { suffix: '2b' } } });
  expect(store.undoLabels()).toEqual(['Tag Formats']);
});

test('the list has equipment first, numbers by their value', () => {
  store.exec('Name', (_, page) => {
    page.shapes.below!.data![0]!.value = 'P-10';
  });
  expect(componentRows(store.docPage).map(([tag, , kind]) => `${tag} ${kind}`)).toEqual([
    'Tag Category',
    'P-1 Equipment',
    'P-7 Equipment',
    'P-10 Equipment',
    'FT-100 Instrument',
    'XV-4 Valve',
  ]);
});
