/*
 * Checks how piping components get, keep and share their tags, by editing a small drawing through
 * the store and reading back what the hooks made of it. The imports without names register the
 * stencils, commands and hooks that the tests rely on. Each test starts from the drawing set in
 * beforeEach or replaces it with its own. Edits go through store.exec, store.execDoc, dropMaster
 * or run, so that copies, typed texts and joined pipes pass through the same hooks as in use.
 * Later tests cover renumbering, tag formats, the component list and the data that pieces of a
 * pipeline share.
 */
import { beforeEach, expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { addPage } from '../../core/pages/page-list.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import '../../shell/edit/selection.ts';
import '../../shell/families/change-shape.ts';
import { run } from '../../ui/commands.ts';
import { validatePage } from '../process/validate-page.ts';
import { componentRows } from './commands.ts';
import '../../library/stencils/index.ts';
import './index.ts';
import { makeTag, type PipingKind, tagOf } from './tags.ts';

/**
 * Gives what box gives, a function of an id and a page that makes the shape. The order of the data
 * matters, since tests write fields by index: 0 is Tag, 1 is TagPrefix, 2 is LoopNumber. The kind
 * comes from sol alone, so a plain box can stand for a pipe.
 */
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
/**
 * Tags come in the order in which the shapes were added, so a copy made last is read with at(-1).
 */
const tags = () => Object.values(store.docPage.shapes).map(tagOf);

// Positions and letters matter here. pump and second differ by 0.1 in height and count as one row
// when renumbered, and below has a small p as its prefix but is counted with the others. Only pump
// shows its tag as text.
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

// P-1, P-7 and P-9 are taken, so the copy of P-1 gets P-2. The copy of FT-100 stays in the area of
// its original and gets FT-101, and its LoopNumber follows.
test('copies get the next free tags, and equipment shows its own', () => {
  let copies: string[] = [];
  store.exec('Copy', (doc, page) => {
    copies = copyShapes(doc, page, page, ['pump', 'flow'], 0, 2);
  });
  const made = copies.map(id => store.docPage.shapes[id]!);
  expect(made.map(tagOf)).toEqual(['P-2', 'FT-101']);
  expect([plainTextOf(made[0]), made[1]!.data![2]!.value]).toEqual(['P-2', '101']);
  // The old text was the old tag, so the hook replaces it with the new one.
  store.exec('Name', (_, page) => {
    page.shapes.pump!.data![0]!.value = 'P-50';
  });
  expect(plainTextOf(store.docPage.shapes.pump)).toBe('P-50');
  // LoopNumber isn't touched by this edit, which is why the hook may fill it from the new tag.
  store.exec('Name', (_, page) => {
    page.shapes.flow!.data![0]!.value = 'FT-207B';
  });
  expect(store.docPage.shapes.flow!.data![2]!.value).toBe('207B');
});

// The last tag of each list is the one copied. A lone P-301B drops its spare letter, while A/B
// names two machines in one symbol and stays. Leading zeros are kept, P-401 doesn't push the 300
// area on, and 30-PIC-102 leaves 102 free in area 20. The sizes 50 and 100 don't part the pipes:
// 1001 and 1002 are both taken, so 1003 is next.
test.each<[PipingKind, string, string[], string]>([
  ['equipment', 'P', ['P-301A', 'P-301B'], 'P-302'],
  ['equipment', 'P', ['P-001', 'P-002'], 'P-003'],
  ['equipment', 'P', ['P-101A/B'], 'P-102A/B'],
  ['equipment', 'P', ['P-302', 'P-401', 'P-301B'], 'P-303'],
  ['instrument', 'PIC', ['20-PIC-100', '30-PIC-102', '20-PIC-101'], '20-PIC-102'],
  ['line', 'PG', ['50-PG-1002-B1', '100-PG-1001-A1'], '100-PG-1003-A1'],
])('a copied %s has the next free tag of its area: %s %j', (kind, prefix, given, next) => {
  store.setDoc(drawing(Object.fromEntries(given.map((tag, i) => [`c${i}`, component(i, 1, kind, prefix, tag)]))));
  store.exec('Copy', (doc, page) => copyShapes(doc, page, page, [`c${given.length - 1}`], 0, 2));
  expect(tags()).toEqual([...given, next]);
});

// Letters that somebody chose, as HV, outlast the change of symbol; those of the master, as XV,
// give way to the new ones. Area, zeros and spare letter stay. PIC keeps its letters because only
// the balloon differs. LT-100 would become FT-100, but the drawing from beforeEach has that tag
// already, so the changed component is numbered like a new one and gets FT-101.
test.each([
  ['pid.centPump', 'P-101A', 'pid.pdPump', 'P-101A'],
  ['pid.centPump', 'P-101A', 'pid.exchanger', 'E-101A'],
  ['pid.centPump', '21-P-003', 'pid.exchanger', '21-E-003'],
  ['pidv.gate', 'HV-12', 'pidv.control', 'HV-12'],
  ['pidv.gate', 'XV-4', 'pidv.control', 'FV-4'],
  ['pidi.panel', 'PIC-100', 'pidi.shared', 'PIC-100'],
  ['pidi.level', 'LT-100', 'pidi.flow', 'FT-101'],
])('%s tagged %s that is changed into %s is %s', (from, tag, into, expected) => {
  dropMaster(builtinMaster(from)!, { x: 8, y: 8 });
  // The dropped shape is left selected, which gives its id here and makes it the target of
  // changeShape.
  const [id] = store.sel;
  store.exec('Name', (_, page) => {
    page.shapes[id!]!.data!.find(({ key }) => key === 'Tag')!.value = tag;
  });
  run('changeShape', into);
  const shape = store.docPage.shapes[id!]!;
  expect(tagOf(shape)).toBe(expected);
  // A balloon draws its tag by itself, so an instrument has no text of its own.
  expect(plainTextOf(shape)).toBe(from.startsWith('pidi.') ? '' : expected);
});

// The connector had no piping kind before, so the hook treats it as new although its id was there,
// and it gets the first free number.
test('a connector that becomes a process line has the data and the number of one', () => {
  store.setDoc(drawing({ a: box(1, 1), b: box(4, 1), pipe: line('a', 'b', { master: 'conn.dynamic' }) }));
  store.set('sel', ['pipe']);
  run('changeShape', 'pidl.major');
  const fields = store.docPage.shapes.pipe!.data!.map(({ label, value }) => `${label} ${value}`.trim());
  expect(fields).toEqual(['Line Number L-1', 'Size', 'Pipe Spec', 'Service', 'Tag Prefix L']);
});

// Both have the machine P 301 and different letters, so they form one bundle with one number, 302.
// In a bundle of several the letters are kept, unlike with a spare copied alone.
test('the spares of a machine that are copied together stay together', () => {
  store.setDoc(
    drawing({ a: component(1, 1, 'equipment', 'P', 'P-301A'), b: component(2, 1, 'equipment', 'P', 'P-301B') }),
  );
  store.exec('Copy', (doc, page) => copyShapes(doc, page, page, ['a', 'b'], 0, 2));
  expect(tags()).toEqual(['P-301A', 'P-301B', 'P-302A', 'P-302B']);
});

test('a tag that stands twice is told by the checks, that of a pipeline and of a spare is none', () => {
  store.setDoc(
    drawing({
      pump: component(1, 1, 'equipment', 'P', 'P-1'),
      spare: component(2, 1, 'equipment', 'P', 'P-1B'),
      other: component(3, 1, 'equipment', 'P', 'P-2'),
      pipe: component(4, 1, 'line', 'PG', 'PG-1'),
      rest: component(5, 1, 'line', 'PG', 'PG-1'),
    }),
  );
  // A component that was there before keeps the tag it is given, even one in use, so this edit is
  // how a doubled tag comes about. Case is ignored, and the later of the two is the one reported.
  store.exec('Name', (_, page) => {
    page.shapes.other!.data![0]!.value = 'p-1';
  });
  const issues = validatePage(store.doc, store.docPage, ['general']);
  expect(issues.map(({ shape, text }) => [shape, text])).toEqual([
    ['other', 'The tag p-1 stands on more than one component.'],
  ]);
});

test('a component that was tagged with other letters is copied with these', () => {
  // Renames a component, copies it and returns the tag of the copy. The three calls work on one
  // drawing, one after the other.
  const tagged = (id: string, tag: string) => {
    store.exec('Name', (_, page) => {
      page.shapes[id]!.data![0]!.value = tag;
    });
    store.exec('Copy', (doc, page) => copyShapes(doc, page, page, [id], 0, 2));
    return tags().at(-1);
  };
  // FIC and PU are taken from the typed tags. "spare" has no number to read, so the valve falls
  // back on its prefix XV and counts from 1, which is free since XV-4 was renamed.
  expect([tagged('flow', 'FIC-100'), tagged('pump', 'PU-1'), tagged('valve', 'spare')]).toEqual([
    'FIC-101',
    'PU-2',
    'XV-1',
  ]);
});

// Only the text is edited, and the hook reads a tag out of it where it can. "Cooling water" is no
// tag, so it stays as text beside P-1. On an instrument the text is emptied once it has become the
// tag.
test.each([
  ['pump', 'P-101A', ['P-101A', 'P-101A']],
  ['pump', 'P-101A/B', ['P-101A/B', 'P-101A/B']],
  ['pump', 'K7', ['K7', 'K7']],
  ['pump', 'Cooling water', ['P-1', 'Cooling water']],
  ['valve', 'XV-9', ['XV-9', 'XV-9']],
  ['flow', 'FT-205', ['FT-205', '']],
  ['flow', 'FT205', ['FT205', '']],
])('a tag that is typed on a component is its tag: %s "%s"', (id, text, expected) => {
  store.exec('Type', (_, page) => {
    page.shapes[id]!.text = textOf(text);
  });
  const shape = store.docPage.shapes[id]!;
  expect([tagOf(shape), plainTextOf(shape)]).toEqual(expected);
});

test.each([
  ['100-PG-1001-A1', true],
  ['6"-PG-1001-A1-H', true],
  ['1 1/2"-PG-1001', true],
  ['PG-1001', true],
  ['to the flare', false],
  ['10-20 bar', false],
  ['3 m/s', false],
])('"%s", typed on a pipe, is its line number: %s', (text, isTag) => {
  store.setDoc(drawing({ pipe: component(1, 1, 'line', 'L', 'L-1') }));
  store.exec('Type', (_, page) => {
    page.shapes.pipe!.text = textOf(text);
  });
  const tag = isTag ? text : 'L-1';
  // Row 0 of the list is its heading, so row 1 is the pipe.
  expect(componentRows(store.docPage)[1]![0]).toBe(tag);
  expect(plainTextOf(store.docPage.shapes.pipe)).toBe(text);
  // Renumbering must leave the pipe's number as it is, whether typed or given.
  run('pidRenumber');
  expect(tags()).toEqual([tag]);
});

test('new tags are unique in the whole drawing, and a copied control loop has one number', () => {
  // Borrows the data of made-up components to retag two shapes: FV-100 now shares the loop number
  // 100 with FT-100, and P-2 is in use.
  store.exec('Loop', (_, page) => {
    page.shapes.valve!.data = component(0, 0, 'valve', 'FV', 'FV-100')('', page).data!;
    page.shapes.second!.data = component(0, 0, 'equipment', 'P', 'P-2')('', page).data!;
  });
  const first = store.docPage;
  let id = '';
  store.execDoc('Insert Page', doc => {
    id = addPage(doc, first.id).id;
  });
  store.setPage(id);
  // The sheet is empty, but P-1, P-2 and P-9 on the first one count as taken, which leaves P-3.
  // Instrument and valve are one loop with different letters, so both move from 100 to 101.
  store.exec('Paste', (doc, page) => copyShapes(doc, first, page, ['pump', 'flow', 'valve']));
  expect(tags()).toEqual(['P-3', 'FT-101', 'FV-101']);
  expect(Object.values(store.doc.pages[0]!.shapes).map(tagOf)).toEqual(['P-1', 'P-2', 'P-9', 'FV-100', 'FT-100']);
});

test('a valve that is put into a pipe leaves it one pipeline', () => {
  const pipe = {
    master: 'pidl.major',
    sol: { pidKind: 'line' as const },
    data: [
      { key: 'Tag', label: 'Line Number', type: 'string' as const, value: 'L-5' },
      { key: 'TagPrefix', label: 'Tag Prefix', type: 'string' as const, value: 'L' },
    ],
  };
  store.setDoc(
    drawing({
      a: component(1, 1, 'equipment', 'P', 'P-1'),
      b: component(6, 1, 'equipment', 'P', 'P-2'),
      pipe: line('a', 'b', pipe),
    }),
  );
  // The drop cuts the pipe in two. The new piece begins at a valve that wasn't there before and
  // the old piece ends at it, so it takes over the old data instead of a free number.
  dropMaster({ ...builtinMaster('flow.process')!, sol: { pidKind: 'valve' } }, { x: 3.5, y: 1 }, 'pipe');
  const pipes = Object.values(store.docPage.shapes).filter(({ kind }) => kind === 'line');
  expect(pipes.map(tagOf)).toEqual(['L-5', 'L-5']);
});

test.each(['control', 'controlMotor', 'solenoidV'])(
  'pipes end at the two ends of a valve, signals at its actuator: %s',
  key => {
    const { w, h, sol } = builtinMaster(`pidv.${key}`)!;
    const pipe = { master: 'pidl.major', sol: { pidKind: 'line' as const } };
    // The tanks stand straight above and below the valve, so an end chosen by the shortest way
    // would land on its top or bottom rather than at its left or right end.
    store.setDoc(
      drawing({
        above: component(4, 1, 'equipment', 'TK', 'TK-1'),
        valve: box(4, 3, w, h, { master: `pidv.${key}`, sol: sol! }),
        below: component(4, 5, 'equipment', 'TK', 'TK-2'),
        flow: component(1, 3, 'instrument', 'FIC', 'FIC-1'),
        inflow: line('above', 'valve', pipe),
        outflow: line('valve', 'below', pipe),
        plain: line('above', 'valve'),
        signal: line('flow', 'valve', { master: 'pidl.electric' }),
      }),
    );
    store.exec('Move', (_, page) => {
      page.shapes.valve!.y += 0.1;
      // Let go at the actuator.
      page.shapes.plain!.conn!.end = { shape: 'valve', point: 2 };
    });
    const { valve, inflow, outflow, plain, signal } = store.docPage.shapes;
    // A shape's x and y are its centre, so an end of the valve lies w / 2 to either side. valve is
    // read after the move, and the expected points follow it.
    const isAtEnd = ({ x }: { x: number }) => Math.abs(Math.abs(x - valve!.x) - w / 2) < 1e-6;
    expect([inflow!.end!, outflow!.begin!, plain!.end!].map(isAtEnd)).toEqual([true, true, true]);
    // Both pipes lie at an end of the valve, but not at the same one.
    expect(inflow!.end!.x).not.toBeCloseTo(outflow!.begin!.x);
    expect(signal!.end).toEqual({ x: expect.closeTo(valve!.x), y: expect.closeTo(valve!.y - h / 2) });
  },
);

// y grows downwards. At y 3 a box lies just below the valve, so the tag goes above; at y 5 pipes
// run 0.25 above and below, so the text is dropped while the tag stays in the data; at y 7 both
// sides are free.
test('valves show their tags below, above where something is there, and not on what stands on both sides', () => {
  const pipe = (y: number) => line([1, y], [7, y], { sol: { pidKind: 'line' } });
  store.setDoc(drawing({ below: box(4, 3.28, 1, 0.2), a: pipe(5), b: pipe(5.25), c: pipe(4.75) }));
  const shown = [3, 5, 7].map(y => {
    dropMaster(builtinMaster('pidv.gate')!, { x: 4, y });
    const valve = store.primary!;
    const text = textOnPage(store.doc, store.docPage, valve);
    return [tagOf(valve), plainTextOf(valve), text && (text.y < valve.y ? 'above' : 'below')];
  });
  expect(shown).toEqual([
    ['XV-1', 'XV-1', 'above'],
    ['XV-2', '', null],
    ['XV-3', 'XV-3', 'below'],
  ]);
});

test('no pipe comes to the nozzle where a pump delivers', () => {
  const { w, h, sol } = builtinMaster('pid.centPump')!;
  store.setDoc(
    drawing({
      pump: box(4, 3, w, h, { master: 'pid.centPump', sol: sol! }),
      tank: component(8, 2, 'equipment', 'TK', 'TK-1'),
      inflow: line('tank', 'pump', { master: 'pidl.major', sol: { pidKind: 'line' } }),
    }),
  );
  // Moves the tank from above the pump to below it and collects where the pipe ends each time,
  // since the end depends on where the other shape stands.
  const ends = [1, 2, 2.5, 2.75, 3, 4].map(y => {
    store.exec('Move', (_, page) => {
      page.shapes.tank!.y = y;
    });
    return store.docPage.shapes.inflow!.end!;
  });
  // It runs along the top.
  expect(ends.filter(({ y }) => y < 3 - h / 2 + 0.05)).toEqual([]);
});

// Numbers run from left to right within each area: P-207 becomes P-201, the spares of 205 share
// 202, and P-8 becomes P-1. P-4 stays because another sheet shows it too, and FV-100 because it
// shares its loop with FT-100.
test('numbering again keeps areas, spares, control loops and what other sheets show', () => {
  const given = ['P-207', 'P-205A', 'P-205B', 'P-8', 'P-4', 'XV-003', 'FV-100'];
  const kinds = given.map((tag): PipingKind => (tag.startsWith('P') ? 'equipment' : 'valve'));
  const made = given.map((tag, i) => [`c${i}`, component(i + 1, 1, kinds[i]!, tag.split('-')[0]!, tag)]);
  store.setDoc(drawing({ ...Object.fromEntries(made), flow: component(9, 1, 'instrument', 'FT', 'FT-100') }));
  // The shape comes in the same edit as its sheet, which has no earlier state, so its P-4 isn't
  // compared with other sheets and stays.
  store.execDoc('Other sheet', doc => {
    const { id } = addPage(doc, doc.pages[0]!.id);
    const page = doc.pages.find(page => page.id === id)!;
    page.root.push('other');
    page.shapes.other = component(1, 1, 'equipment', 'P', 'P-4')('other', page);
  });
  run('pidRenumber');
  expect(tags()).toEqual(['P-201', 'P-202A', 'P-202B', 'P-1', 'P-4', 'XV-001', 'FV-100', 'FT-100']);
});

test('numbering again goes row by row and leaves instruments alone', () => {
  run('pidRenumber');
  // second stands left of pump in the first row and gets P-1, though it is slightly lower. The
  // instrument is neither changed nor counted in the message.
  expect(tags()).toEqual(['P-2', 'P-1', 'P-3', 'XV-1', 'FT-100']);
  expect(store.toast!.text).toBe('Renumbered 4 components.');
  run('pidRenumber');
  expect(store.toast!.text).toBe('The components were already numbered in order.');
});

test('formats are changed on the drawing too; one that can not be read again is refused', () => {
  run('pidTagFormats', { formats: { equipment: { sep: '', digits: 3, suffix: 'a' } }, apply: true });
  expect(tags()).toEqual(['P001a', 'P007a', 'P009a', 'XV-4', 'FT-100']);
  // The number of digits is capped at six, however large the format says.
  expect(makeTag('P', 7, { sep: '-', digits: 5e7, start: 1, suffix: '' })).toBe('P-000007');
  // Both formats put a digit next to the number: "-1" before 7 would read as 17. They are refused,
  // so the undo list has one entry.
  run('pidTagFormats', { formats: { equipment: { sep: '-1' } } });
  run('pidTagFormats', { formats: { valve: { suffix: '2b' } } });
  expect(store.undoLabels()).toEqual(['Tag Formats']);
});

// Each format must also be readable: the copy has to find 100 in "FT0100-A" to arrive at 101. The
// balloon shows letters and loop as two texts, the loop with its zeros and suffix.
test.each([
  [{ sep: ' - ' }, 'FT - 100', '100', 'FT - 101'],
  [{ suffix: ' X' }, 'FT-100 X', '100 X', 'FT-101 X'],
  [{ sep: '', digits: 4, suffix: '-A' }, 'FT0100-A', '0100-A', 'FT0101-A'],
])('an instrument shows its letters and number in the format %j', (format, tag, loop, next) => {
  run('pidTagFormats', { formats: { instrument: format }, apply: true });
  const flow = store.docPage.shapes.flow!;
  const { extra } = runGenerator('isaBubble', flow, 0.5, 0.5, {});
  expect([tagOf(flow), ...extra!.items.map(({ text }) => text)]).toEqual([tag, 'FT', loop]);
  expect(flow.data![2]!.value).toBe(loop);
  store.exec('Copy', (doc, page) => copyShapes(doc, page, page, ['flow'], 0, 2));
  expect(tags().at(-1)).toBe(next);
});

// Compared as text, P-10 would come before P-7.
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

test('a pipeline is listed once, however many valves lie in it', () => {
  store.setDoc(drawing({ a: box(1, 1), b: box(9, 1) }));
  store.exec('Draw', (_, page) => {
    // The second spread wins where both have a field, so this is a connector with the piping kind
    // and data of a component. Its tag is empty, so it becomes L-1.
    page.shapes.pipe = { ...component(0, 0, 'line', 'L')('pipe', page), ...line('a', 'b')('pipe', page) };
    page.root.push('pipe');
  });
  // The valves go from right to left because the shape pipe keeps the part that begins at a. After
  // the cut at 6 it still covers 4, and after that 2.5.
  for (const x of [6, 4, 2.5]) dropMaster(builtinMaster('pidv.gate')!, { x, y: 1 }, 'pipe');
  expect(componentRows(store.docPage).map(([tag]) => tag)).toEqual(['Tag', 'XV-1', 'XV-2', 'XV-3', 'L-1']);
});

test('what is written on one piece of a pipeline is written on all, and stays when the valve between them is taken out', () => {
  // Writes the named fields and leaves the others at their value, in one edit.
  const set = (id: string, values: Record<string, string>) =>
    store.exec('Enter', (_, page) => {
      for (const field of page.shapes[id]!.data!) field.value = values[field.key] ?? field.value;
    });
  const listed = () => componentRows(store.docPage).filter(([, , kind]) => kind === 'Pipeline');
  const { data, sol } = builtinMaster('pidl.major')!;
  store.setDoc(drawing({ a: box(1, 1), b: box(9, 1) }));
  store.exec('Draw', (_, page) => {
    page.shapes.pipe = line('a', 'b', { master: 'pidl.major', data: structuredClone(data!), sol: sol! })('pipe', page);
    page.root.push('pipe');
  });
  dropMaster(builtinMaster('pidv.gate')!, { x: 5, y: 1 }, 'pipe');
  const valve = store.sel[0]!;
  const behind = Object.values(store.docPage.shapes).find(({ conn }) => conn?.begin?.shape === valve)!.id;
  // The tag so far was one the drawing gave, with the master's letter, so the new one goes to both
  // pieces, as does the size.
  set(behind, { Size: 'DN50', Tag: 'PG-1001' });
  expect(listed().map(([tag, , , , size]) => [tag, size])).toEqual([['PG-1001', 'DN50']]);
  expect(tagOf(store.docPage.shapes.pipe!)).toBe('PG-1001');

  // A number that somebody chose is changed where it is: the size changes at the valve.
  set(behind, { Tag: 'PG-1002' });
  set(behind, { Size: 'DN80' });
  expect(listed().map(([tag, , , , size]) => [tag, size])).toEqual([
    ['PG-1001', 'DN50'],
    ['PG-1002', 'DN80'],
  ]);
  // Taking out the valve joins the pieces. The remaining one keeps its own chosen number, and the
  // two sizes are listed together.
  store.select([valve]);
  run('delete');
  expect(listed().map(([tag, , , , size]) => [tag, size])).toEqual([['PG-1001', 'DN50, DN80']]);

  // A number that somebody chose outlasts one that the drawing gave.
  dropMaster(builtinMaster('pidv.gate')!, { x: 5, y: 1 }, 'pipe');
  // L-7 has the form of a given number, so PG-1001 on the other piece wins when they are joined.
  set('pipe', { Tag: 'L-7', TagPrefix: 'L' });
  store.exec('Delete', (doc, page) => deleteShapes(page, [store.sel[0]!], { doc }));
  expect(listed().map(([tag]) => tag)).toEqual(['PG-1001']);
});

test('a pipeline that goes on on another sheet has the same size there', () => {
  const { data, sol } = builtinMaster('pidl.major')!;
  const given = data!.map(field => (field.key === 'Tag' ? { ...field, value: 'PG-7' } : { ...field }));
  store.setDoc(drawing({ pipe: line([1, 1], [5, 1], { master: 'pidl.major', sol: sol!, data: given }) }));
  const first = store.docPage.id;
  store.execDoc('Other sheet', doc => {
    const { id } = addPage(doc, first);
    const page = doc.pages.find(page => page.id === id)!;
    page.root.push('rest');
    page.shapes.rest = { ...structuredClone(plain(doc.pages[0]!.shapes.pipe!)), id: 'rest' };
  });
  store.setPage(first);
  // Edits the first sheet alone; the piece with the tag PG-7 on the other sheet gets the size once
  // the edit has settled.
  store.exec('Enter', (_, page) => {
    page.shapes.pipe!.data!.find(({ key }) => key === 'Size')!.value = 'DN100';
  });
  const sizes = store.doc.pages.map(page => componentRows(page)[1]![4]);
  expect(sizes).toEqual(['DN100', 'DN100']);
  // One undo clears both sheets, so the carried value belongs to the same step as the edit.
  store.undo();
  expect(store.doc.pages.map(page => componentRows(page)[1]![4])).toEqual(['', '']);
});
