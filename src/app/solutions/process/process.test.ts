/*
 * Puts small drawings through the checks, the step list, the subprocess commands and edits such as
 * moving or deleting, and compares the rules, ids, masters and places that come out. Tests of
 * commands, selection and undo put their drawing in the shared store first, which replaces the one
 * of the test before; others hand a document to `edit` or straight to a function. Several modules
 * are imported just for what they register, so an edit can also change shapes that its recipe
 * doesn't name.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { newLayer, newPage } from '../../core/model/create.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { withContents } from '../../core/pages/contents.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { defaultRuleSets } from '../../core/process/rule-sets.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import { faults } from '../../core/testing/random.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { run } from '../../ui/commands.ts';
import '../lanes/index.ts';
import './index.ts';
import { processSteps, stepTable } from './step-list.ts';
import { uniquePageName } from './subprocess.ts';
import { validatePage } from './validate-page.ts';

/**
 * The place is the centre of the shape, and all steps are in the row at 1 unless `more`, which is
 * spread last, says otherwise. Being 1 wide, steps at 1 and 3 have a gap of 1 between them.
 */
const step = (master: string, x: number, text = 'Step', more: Partial<Shape> = {}) =>
  box(x, 1, 1, 0.75, { master, text: textOf(text), ...more });
const flow = (from: string, to: string, text = '', master = 'conn.dynamic') =>
  line(from, to, { master, text: textOf(text) });

/** What is wrong, as rule and shape. */
const wrong = (doc: Doc, sets: readonly string[]) =>
  validatePage(doc, doc.pages[0]!, sets).map(({ rule, shape }) => (shape ? `${rule} ${shape}` : rule));

/**
 * Nothing is wrong with this chart, so a test can break or regroup it and see the effect of that
 * alone. The line break in `Work\nhard` and the flow to a note, which is no step, are there for
 * the step list.
 */
const chart = () =>
  drawing({
    start: step('flow.startEnd', 1),
    work: step('flow.process', 3, 'Work\nhard'),
    choice: step('flow.decision', 5),
    done: step('flow.startEnd', 7),
    note: box(9, 3, 1, 1),
    a: flow('start', 'work'),
    b: flow('work', 'choice'),
    c: flow('choice', 'note', 'see'),
    d: flow('choice', 'work', 'No'),
    e: flow('choice', 'done', 'Yes'),
  });

describe('a check', () => {
  test('finds what is wrong with a flowchart', () => {
    const sets = ['flowchart', 'general'];
    expect(wrong(chart(), sets)).toEqual([]);
    // A text of one blank counts as none, while the empty `sum` isn't reported. Three steps lie at
    // about 5: the first, `alone`, passes and the other two are its duplicates, though `same` is
    // 0.005 off. `b` ends at a bare point and so is unglued, and `choice` has a single way out
    // without a label.
    const bad = drawing({
      choice: step('flow.decision', 1),
      mute: step('flow.process', 3, ' '),
      alone: step('flow.process', 5),
      sum: step('flow.or', 7, ''),
      same: step('flow.process', 5.005),
      also: step('flow.process', 5),
      a: flow('choice', 'mute'),
      b: line('mute', [9, 9]),
      c: flow('sum', 'alone'),
      d: flow('same', 'also'),
    });
    expect(wrong(bad, sets)).toEqual([
      'connectorUnglued b',
      'noStartEnd',
      'decisionBranches choice',
      'decisionLabels choice',
      'noText mute',
      'duplicate same',
      'duplicate also',
    ]);
  });

  // In the first case the one flow between the events runs backwards, from end to start, so each
  // event breaks two rules. In the second, `open` is reported for its flow without a text; `gate`
  // has one too, but that is an association to a note. In the third, `a` and `c` both cross from
  // one pool to the other, and only `a` is wrong, as `c` is a message flow.
  test.each<[string, string[], Parameters<typeof drawing>[0]]>([
    [
      'flows at events and gateways',
      ['startIncoming start', 'startOutgoing start', 'endOutgoing end', 'endIncoming end', 'gatewayBranches gate'],
      {
        start: step('bpmn.start', 1),
        end: step('bpmn.end', 3),
        gate: step('bpmn.exclusive', 5),
        a: flow('end', 'start'),
        b: flow('gate', 'start', '', 'bpmn.messageFlow'),
      },
    ],
    [
      'conditions, but not of notes, and lonely tasks',
      ['gatewayConditions open', 'activityDisconnected alone', 'noStart'],
      {
        open: step('bpmn.exclusive', 1),
        gate: step('bpmn.inclusive', 3),
        task: step('bpmn.task', 5),
        alone: step('bpmn.task', 7),
        note: step('bpmn.annotation', 9),
        a: flow('open', 'task', 'yes'),
        b: flow('open', 'gate'),
        c: flow('gate', 'task', 'yes'),
        d: flow('gate', 'open', 'no'),
        e: flow('gate', 'note', '', 'bpmn.association'),
      },
    ],
    [
      'sequence flows between pools',
      ['noStart', 'flowBetweenPools a'],
      {
        seller: box(3, 1, 6, 2, { master: 'bpmn.pool', cont: { kind: 'swimlane', members: ['one', 'two'] } }),
        buyer: box(3, 5, 6, 2, { master: 'bpmn.pool', cont: { kind: 'swimlane', members: ['other'] } }),
        one: step('bpmn.task', 1, 'One', { memberOf: 'seller' }),
        two: step('bpmn.task', 3, 'Two', { memberOf: 'seller' }),
        other: step('bpmn.task', 3, 'Other', { memberOf: 'buyer', y: 5 }),
        a: flow('one', 'other'),
        b: flow('one', 'two'),
        c: flow('two', 'other', '', 'bpmn.messageFlow'),
      },
    ],
  ])('finds %s in a BPMN diagram', (_name, issues, shapes) => {
    // The drawing is checked as it was written, with no edit before, so nothing has had the chance
    // to turn the flow between the pools into a message.
    expect(wrong(drawing(shapes), ['bpmn'])).toEqual(issues);
  });

  test('finds steps outside of lanes, whatever lies between a step and its lane', () => {
    // `inner` belongs to the lane only by way of `box`, so the check has to follow `memberOf`
    // upwards. `outer` is a member of nothing and lies at 12, while the lane ends at 4 + 8 / 2 =
    // 8.
    const doc = drawing({
      lane: box(4, 1, 8, 2, { master: 'cff.swimlane', cont: { kind: 'swimlane', members: ['box'] } }),
      box: box(2, 1, 3, 1.5, { memberOf: 'lane', cont: { kind: 'container', members: ['inner'] } }),
      inner: step('flow.process', 2, 'In', { memberOf: 'box' }),
      outer: step('flow.process', 12),
    });
    expect(wrong(doc, ['cff'])).toEqual(['notInLane outer']);
  });

  test('and the list of steps are the same after steps were grouped', () => {
    store.setDoc(chart());
    const table = () => stepTable(processSteps(store.doc, store.docPage));
    const before = table();
    // Only the first five columns are spelled out here; the comparison after grouping takes in
    // whole rows. The note has no row and no number among the next steps of the decision, yet the
    // label `see` of the flow to it is listed.
    expect(before.map(row => row.slice(0, 5))).toEqual([
      ['Process Step ID', 'Process Step Description', 'Shape Type', 'Next Step ID', 'Connector Label'],
      ['1', 'Step', 'Start/End', '2', ''],
      ['2', 'Work hard', 'Process', '3', ''],
      ['3', 'Step', 'Decision', '2,4', 'No,Yes,see'],
      ['4', 'Step', 'Start/End', '', ''],
    ]);
    store.exec('Group', (doc, page) => void groupShapes(doc, page, ['choice', 'done']));
    // Makes sure that the decision really went into the group, as otherwise the equal results
    // below would prove nothing.
    expect(store.docPage.root).not.toContain('choice');
    expect(wrong(store.doc, ['flowchart', 'general'])).toEqual([]);
    expect(table()).toEqual(before);
  });
});

describe('the drawing remembers', () => {
  const settings = () => store.doc.validation;
  const found = () => store.issues.map(({ rule }) => rule);

  // Both steps are without text and flows, so each test starts with the same five issues: one for
  // the page and two for each step.
  beforeEach(() => {
    store.setDoc(drawing({ a: step('flow.process', 1, ''), b: step('flow.process', 3, '') }));
    run('checkDiagram');
  });

  test('which issues and rules are ignored, and gives them up again', () => {
    expect(found()).toEqual(['noStartEnd', 'notConnected', 'noText', 'notConnected', 'noText']);
    // `odd` is neither a rule set nor a rule and is dropped from both lists, as the settings
    // further down show. New settings don't touch the issues already found: `noStartEnd` is still
    // listed until the next check, whereas ignoring a rule takes its issues away at once.
    run('validationRules', { ruleSets: ['flowchart', 'odd'], disabled: ['noStartEnd', 'odd'] });
    run('ignoreRule', 'noText');
    expect(found()).toEqual(['noStartEnd', 'notConnected', 'notConnected']);
    // Ignoring works on the active issue, here the first of the two `notConnected`, and leaves
    // none active. The other one has the same rule but another shape, so it stays.
    store.activeIssue = store.issues[1]!.id;
    run('ignoreIssue');
    expect([found(), store.activeIssue]).toEqual([['noStartEnd', 'notConnected'], null]);
    run('checkDiagram');
    expect(found()).toEqual(['notConnected']);
    // This gives up what was ignored, but not what was disabled: the next check finds two issues
    // for each of the two steps, four in all, and still no `noStartEnd`.
    run('clearIgnored');
    run('toggleRuleSet', 'general');
    expect(settings()).toEqual({ ruleSets: ['flowchart', 'general'], ignored: [], disabled: ['noStartEnd'] });
    run('checkDiagram');
    expect(found()).toHaveLength(4);
  });

  test.each([
    ['bpmn', ['bpmn', 'general']],
    ['cff', ['flowchart', 'cff', 'general']],
    [undefined, ['flowchart', 'general']],
  ])('no rule sets at first: those of the template %s are used', (template, sets) => {
    expect(defaultRuleSets({ template })).toEqual(sets);
  });

  test('arrows of a function model may come from the edge of the page', () => {
    const arrow = { master: 'idef0.input', conn: { dynamic: true } as never };
    // `a` starts at a bare point but ends at the box, which is enough for such an arrow; `b` is
    // glued at neither end and is reported.
    const doc = drawing({
      box: box(3, 3, 1, 1, { master: 'idef0.box' }),
      a: line([1, 3], 'box', arrow),
      b: line([1, 5], [2, 5], arrow),
    });
    expect(wrong(doc, ['general'])).toEqual(['connectorUnglued b']);
  });

  test('a business process is checked in a drawing of any kind', () => {
    // This replaces the drawing of `beforeEach`, which was checked by the rules for flowcharts.
    // Here a single BPMN step is enough for the BPMN rules to be used, with no choice of rule
    // sets.
    store.setDoc(drawing({ lost: box(1, 1, 1, 1, { master: 'bpmn.task' }) }));
    run('checkDiagram');
    expect(store.issues.map(({ rule }) => rule)).toEqual(['activityDisconnected', 'noStart']);
  });
});

describe('a subprocess', () => {
  const linkOf = (id: string) => store.docPage.shapes[id]!.links?.[0]?.sub;
  const pageNames = () => store.doc.pages.map(({ name }) => name);

  test('gets a page with a free name of one line', () => {
    const long = 'Check '.repeat(20);
    const doc = drawing({});
    // Ten times `Check ` makes 60 characters, or 59 without the blank at the end. The page then
    // gets this name in capitals, so the next call shows that case makes no difference to whether
    // a name is taken.
    doc.pages[0]!.name = uniquePageName(doc, long).toUpperCase();
    expect(doc.pages[0]!.name).toHaveLength(59);
    // The number is put after the shortened text, so this name has 61 characters, two more than
    // the one without a number.
    expect(uniquePageName(doc, long)).toBe(`${'Check '.repeat(10)}2`);
    expect(uniquePageName(doc, ' a\nb ')).toBe('a b');
    expect(uniquePageName(doc, ' ')).toBe('Subprocess');
  });

  test('is reached by its link, also after its page got another name, and is undone at once', () => {
    store.setDoc(drawing({ a: step('flow.process', 1, 'Approve / reject') }));
    store.select(['a']);
    run('subCreateNew');
    expect([linkOf('a'), pageNames()]).toEqual(['Approve / reject', ['Page-1', 'Approve / reject']]);
    store.execDoc('Rename', doc => {
      doc.pages[1]!.name = 'Decide';
    });
    expect(linkOf('a')).toBe('Decide');
    // Two steps back are the renaming and the command. As the link and the page are both gone
    // then, the command made them in one edit.
    store.undo(2);
    expect([linkOf('a'), pageNames()]).toEqual([undefined, ['Page-1']]);
  });

  test('is linked to another page without losing the other hyperlinks of its shape', () => {
    const links = [{ id: 'manual', address: 'https://example.org', isDefault: true }];
    const doc = drawing({ a: step('flow.process', 1, 'Approve', { links }) });
    for (const name of ['One', 'Two']) doc.pages.push(newPage(doc, name));
    store.setDoc(doc);
    store.select(['a']);
    const leadsTo = () =>
      store.docPage.shapes.a!.links!.map(({ address, sub, isDefault }) => [address ?? sub, isDefault]);
    run('subLink', 'One');
    expect(leadsTo()).toEqual([
      ['https://example.org', false],
      ['One', true],
    ]);
    // A second link to a page takes the place of the first, so the shape never leads to two
    // subprocesses. The link made by hand keeps its address and its place in the list, but is no
    // longer the default.
    run('subLink', 'Two');
    expect(leadsTo()).toEqual([
      ['https://example.org', false],
      ['Two', true],
    ]);
  });

  test('takes what was selected to its page, with contents, comments and layers', () => {
    const doc = drawing({
      before: step('flow.process', 1),
      frame: box(5, 4, 4, 3, { cont: { kind: 'container', members: ['in', 'out'] } }),
      in: step('flow.process', 4, 'In', { y: 4, memberOf: 'frame', comments: 1, layers: ['l'] }),
      out: step('flow.process', 6, 'Out', { y: 4, memberOf: 'frame' }),
      a: flow('before', 'in', 'go'),
      b: flow('in', 'out'),
    });
    const [page] = doc.pages;
    const rest = { author: 'A', initials: 'A', date: '', replies: [] };
    // One comment belongs to a shape that will be moved and the other to the page itself, so they
    // have to part.
    page!.comments = [
      { id: 'c1', shape: 'in', text: 'Why?', ...rest },
      { id: 'c2', text: 'Page', ...rest },
    ];
    page!.layers = [{ ...newLayer('L'), id: 'l' }];
    store.setDoc(doc);
    // The contents of the frame aren't selected but have to come along. The flow `a` is selected,
    // but stays, because it begins at `before`, which isn't moved.
    store.select(['frame', 'a']);
    run('subFromSelection');

    const [here, there] = store.doc.pages;
    const [made] = store.sel;
    expect([here!.root.toSorted(), linkOf(made!)]).toEqual([['a', 'before', made].toSorted(), there!.name]);
    expect([here!.shapes.a!.conn!.end, plainTextOf(here!.shapes.a)]).toEqual([{ shape: made }, 'go']);
    // Members are in the root beside their container, so the moved shapes come first there, in
    // their old order and with their old ids. Only these four are compared, as the page may hold
    // more after them.
    expect(there!.root.slice(0, 4)).toEqual(['frame', 'in', 'out', 'b']);
    const { frame, in: first } = there!.shapes;
    // Places are compared with that of the frame, since everything may have been shifted together
    // on the new page: 4 - 5 = -1 across and 4 - 4 = 0 down.
    expect([first!.x - frame!.x, first!.y - frame!.y]).toEqual([-1, 0]);
    expect([here!.comments.map(({ id }) => id), there!.comments.map(({ id }) => id)]).toEqual([['c2'], ['c1']]);
    expect([there!.shapes.in!.layers, there!.layers.map(({ id }) => id)]).toEqual([['l'], ['l']]);
    expect([here!, there!].flatMap(faults)).toEqual([]);
    store.undo();
    expect(store.doc.pages).toEqual(doc.pages);
  });

  test.each([
    ['flow', 'process', 'startEnd', 'startEnd'],
    ['bpmn', 'task', 'start', 'end'],
  ])('of %s steps has a start and an end on its page, and nothing is wrong with it', (family, master, start, end) => {
    const one = (x: number, y: number) => step(`${family}.${master}`, x, 'Step', { y });
    const doc = drawing({
      before: one(1, 1),
      in: one(3, 1),
      choice: step(family === 'flow' ? 'flow.decision' : 'bpmn.exclusive', 5, 'Good?'),
      after: one(7, 1),
      other: one(7, 3),
      a: flow('before', 'in'),
      b: flow('in', 'choice'),
      c: flow('choice', 'after', 'yes'),
      d: flow('choice', 'other', 'no'),
    });
    store.setDoc(doc);
    store.select(['in', 'choice']);
    run('subFromSelection');
    const there = store.doc.pages[1]!;
    // The flows `c` and `d` were cut by the move. The check passes only if the choice has labelled
    // ways out on this page again, so they must go on to the end there with their texts.
    expect(validatePage(store.doc, there, [family === 'flow' ? 'flowchart' : 'bpmn', 'general'])).toEqual([]);
    // Moved shapes keep their ids, so an id that the first page didn't have belongs to something
    // the command added.
    const made = Object.values(there.shapes).filter(({ id, kind }) => !doc.pages[0]!.shapes[id] && kind !== 'line');
    expect(made.map(({ master }) => master)).toEqual([`${family}.${start}`, `${family}.${end}`]);
    const { in: first, choice } = there.shapes;
    expect([made[0]!.x < first!.x - 1, made[1]!.x > choice!.x + 1, made[0]!.y]).toEqual([true, true, first!.y]);
    expect(faults(there)).toEqual([]);
  });

  test('leads once to a step to which several of its own led, but for flows that say something else', () => {
    const doc = drawing({
      yes: step('bpmn.task', 3),
      no: step('bpmn.task', 3, 'No', { y: 3 }),
      late: step('bpmn.task', 3, 'Late', { y: 5 }),
      after: step('bpmn.task', 7),
      a: flow('yes', 'after'),
      b: flow('no', 'after'),
      c: flow('late', 'after', 'too late'),
      d: flow('after', 'no'),
    });
    store.setDoc(doc);
    store.select(['yes', 'no', 'late']);
    run('subFromSelection');
    // `a` and `b` would both lead from the new step to `after` without a text, so just the first
    // is kept. `c` says something of its own, and `d` runs the other way.
    expect(['a', 'b', 'c', 'd'].filter(id => store.docPage.shapes[id])).toEqual(['a', 'c', 'd']);
  });

  test('stands in the row of the steps beside it, also when one that was moved stood below', () => {
    const doc = drawing({
      before: step('bpmn.task', 1),
      in: step('bpmn.task', 3),
      out: step('bpmn.task', 5),
      retry: step('bpmn.task', 5, 'Retry', { y: 3 }),
      after: step('bpmn.task', 7),
      a: flow('before', 'in'),
      b: flow('in', 'out'),
      c: flow('in', 'retry'),
      d: flow('out', 'after'),
    });
    store.setDoc(doc);
    store.select(['in', 'out', 'retry']);
    run('subFromSelection');
    // Across, the step is in the middle between 3 and 5. The middle of all that was moved would be
    // at 2 down, because of `Retry` at 3, but the step is at 1, where `before` and `after` are.
    expect([store.primary!.x, store.primary!.y]).toEqual([4, 1]);
    // A route of two points is a straight line, which the flows can have only if the step is in
    // line with its neighbours.
    expect(['a', 'd'].map(id => store.docPage.shapes[id]!.route!.length)).toEqual([2, 2]);
  });
});

test.each([
  ['bpmn.task', 'bpmn.collapsedSub'],
  ['flow.process', 'flow.subprocess'],
])('a subprocess made of steps like %s is a %s', (master, expected) => {
  store.setDoc(drawing({ a: step(master, 3), b: step(master, 5), ab: line('a', 'b') }));
  // One step is enough for a subprocess, and its kind decides which shape takes its place.
  store.select(['b']);
  run('subFromSelection');
  expect(store.primary!.master).toBe(expected);
});

test('flows become messages when a step goes to another pool, and flows again within one', () => {
  const pool = (y: number, members: string[]) =>
    box(5, y, 8, 2, { master: 'bpmn.pool', cont: { kind: 'swimlane', members, heading: 'left' } });
  const doc = drawing({
    seller: pool(1, ['a', 'b']),
    buyer: pool(5, ['c']),
    a: step('bpmn.task', 3, 'A', { memberOf: 'seller' }),
    b: step('bpmn.task', 5, 'B', { memberOf: 'seller' }),
    c: step('bpmn.task', 7, 'C', { memberOf: 'buyer', y: 5 }),
    flow: flow('a', 'b'),
    message: flow('b', 'c', '', 'bpmn.messageFlow'),
    link: flow('a', 'b', '', 'bpmn.association'),
  });
  // The pools reach from 0 to 2 and from 4 to 6. Moved by 0.2, `b` is still in the first one;
  // moved by 4 it is at 5 in the second, so its flow from `a` now crosses over and its message to
  // `c` no longer does. The association is never changed.
  const mastersAfter = (doc: Doc, by: number) => {
    store.setDoc(doc);
    store.exec('Move', (_, page) => moveShapes(page, ['b'], 0, by));
    return ['flow', 'message', 'link'].map(id => store.docPage.shapes[id]!.master);
  };
  expect(mastersAfter(doc, 0.2)).toEqual(['conn.dynamic', 'bpmn.messageFlow', 'bpmn.association']);
  expect(mastersAfter(doc, 4)).toEqual(['bpmn.messageFlow', 'conn.dynamic', 'bpmn.association']);
  // This starts from what the call above left in the store, not from `doc`, so it shows that the
  // change is taken back.
  expect(mastersAfter(store.doc, -4)).toEqual(['conn.dynamic', 'bpmn.messageFlow', 'bpmn.association']);
});

test('events on the edge of a task go along with it, those beside it and those that are moved themselves do not', () => {
  // The lower edge of the task is at 1 + 0.75 / 2 = 1.375, right where the centre of the timer is.
  // `after` begins at 4.2 - 0.2 = 4, clear of the task, which ends at 3.5.
  const doc = drawing({
    task: step('bpmn.task', 3),
    timer: box(3.3, 1.375, 0.4, 0.4, { master: 'bpmn.timer' }),
    after: box(4.2, 1, 0.4, 0.4, { master: 'bpmn.intermediate' }),
    flow: line('timer', 'after'),
  });
  const placesAfter = (recipe: Recipe) => {
    const { timer, after } = edit(doc, recipe).shapes;
    return [timer, after].map(shape => [shape!.x, shape!.y]);
  };
  expect(placesAfter((_, page) => moveShapes(page, ['task'], 2, 1))).toEqual([
    [5.3, 2.375],
    [4.2, 1],
  ]);
  // The timer is named and also goes along with its task, but must be moved by 2 just once: it
  // ends at 5.3, not at 7.3.
  expect(placesAfter((_, page) => moveShapes(page, ['task', 'timer'], 2, 1))[0]).toEqual([5.3, 2.375]);
  expect(placesAfter((_, page) => moveShapes(page, ['timer'], 2, 0))[0]).toEqual([5.3, 1.375]);
  // The task grows downwards only: its upper edge stays at 0.625 and its lower one comes to 1.5 +
  // 1.75 / 2 = 2.375, which the timer follows.
  expect(placesAfter((_, page) => resizeShape(page, page.shapes.task!, 1, 1.75, { x: 3, y: 1.5 }))[0]).toEqual([
    3.3, 2.375,
  ]);
  expect(withContents(doc.pages[0]!, ['task'])).toEqual(['task', 'timer']);
  // The timer is deleted with its task, and its flow goes too, having lost the shape where it
  // began.
  expect(Object.keys(edit(doc, (_, page) => deleteShapes(page, ['task'])).shapes)).toEqual(['after']);
  const [timer, after] = placesAfter((draft, page) => void layoutShapes(draft, page, 'flow-tb'));
  // The timer is 0.3 to the right of the middle of its task, so this is the middle of the task:
  // the flow from the timer places `after` as if it came from the task.
  expect(after![0]).toBeCloseTo(timer![0]! - 0.3);
  expect(after![1]).toBeGreaterThan(timer![1]!);
});

test('an event on the edge of an expanded sub-process stays beside its steps, and on the edge when that grows', () => {
  store.setDoc(
    drawing({
      sub: box(4, 3, 4, 2, {
        master: 'bpmn.expandedSub',
        cont: { kind: 'container', members: ['task'], autoResize: 'expand', margin: 0.2 },
      }),
      task: box(4, 3, 1, 0.75, { master: 'bpmn.task', memberOf: 'sub' }),
      timer: box(5, 5, 0.4, 0.4, { master: 'bpmn.timer' }),
    }),
  );
  const shapes = () => store.docPage.shapes;
  const moveTo = (id: string, x: number, y: number) =>
    store.exec('Move', (_, page) => moveShapes(page, [id], x - page.shapes[id]!.x, y - page.shapes[id]!.y));
  // The sub-process reaches from 2 to 6 across and from 2 to 4 down. The first two places are
  // right on its lower and right edges, and the third, at 3.95, is slightly inside, which still
  // counts as on the edge. The event must neither become a member nor make the container grow.
  for (const [x, y] of [
    [5, 4],
    [6, 3],
    [3, 3.95],
  ] as const) {
    moveTo('timer', x, y);
    expect([shapes().timer!.memberOf, shapes().sub!.w, shapes().sub!.h]).toEqual([undefined, 4, 2]);
  }
  // The task now reaches down to 4.375, beyond the edge at 4, so the container has to expand, and
  // the event has to follow the edge on which it was left.
  moveTo('task', 4, 4);
  const { sub, timer } = shapes();
  expect(sub!.h).toBeGreaterThan(2);
  expect(Math.abs(timer!.y - (sub!.y + sub!.h / 2))).toBeLessThan(0.1);
  expect(timer!.memberOf).toBeUndefined();
  // Well inside, the same event is an ordinary member, so it is the place and not the kind of
  // shape that decides.
  moveTo('timer', 3, 3);
  expect(shapes().timer!.memberOf).toBe('sub');
});

test('an event on the edge of a sub-process goes with it into another lane, which gets as broad', () => {
  const lane = (y: number, h: number, members: string[], more: Partial<Shape>) =>
    box(6, y, 9.6, h, {
      master: 'bpmn.pool',
      sol: { cff: 'lane', dir: 'h' },
      cont: { kind: 'swimlane', members },
      ...more,
    });
  const doc = drawing({
    pool: lane(3, 4, ['upper', 'lower'], { w: 10, x: 5.8 }),
    upper: lane(1.5, 1, [], { memberOf: 'pool' }),
    lower: lane(3.5, 3, ['sub', 'timer'], { memberOf: 'pool' }),
    sub: box(4, 3.5, 3, 2, { master: 'bpmn.expandedSub', memberOf: 'lower', cont: { kind: 'container', members: [] } }),
    timer: box(5, 4.5, 0.4, 0.4, { master: 'bpmn.timer', memberOf: 'lower' }),
  });
  // Only the sub-process is named. It comes to 1.5, the middle of the upper lane, which is 1 high
  // and has to make room for a height of 2; the lower lane must then move down so that the two
  // still meet without a gap.
  const { sub, timer, upper, lower } = edit(doc, (_, page) => moveShapes(page, ['sub'], 0, -2)).shapes;
  expect([sub!.memberOf, timer!.memberOf]).toEqual(['upper', 'upper']);
  expect([timer!.x - sub!.x, timer!.y - sub!.y]).toEqual([expect.closeTo(1), expect.closeTo(1)]);
  expect(upper!.h).toBeGreaterThan(2);
  expect(lower!.y - lower!.h / 2).toBeCloseTo(upper!.y + upper!.h / 2);
});

test('events stay on the edge of their task when its pool gets larger at the top or at its heading', () => {
  const doc = drawing({
    pool: box(5, 3, 8, 2, {
      master: 'bpmn.pool',
      sol: { cff: 'lane', dir: 'h' },
      cont: { kind: 'swimlane', heading: 'left', members: ['task', 'timer'] },
    }),
    task: step('bpmn.task', 4, 'Task', { y: 3, memberOf: 'pool' }),
    timer: box(4.3, 3.375, 0.4, 0.4, { master: 'bpmn.timer', memberOf: 'pool' }),
  });
  const { task, timer, pool } = edit(doc, (_, page) => {
    // The new step is put straight into the page, without a command that would enlarge the pool,
    // so that is left to what runs after the edit. It reaches up to 2.1 - 0.375 = 1.725, above the
    // pool's edge at 2, and begins at 1, where the heading is, so the pool has to grow in both
    // directions.
    page.shapes.further = drawing({ further: step('bpmn.task', 1.5, 'New', { y: 2.1 }) }).pages[0]!.shapes.further!;
    page.root.push('further');
  }).shapes;
  // The pool must really have grown, or the unchanged distance between event and task would show
  // nothing.
  expect([pool!.w > 8, pool!.h > 2]).toEqual([true, true]);
  expect([timer!.x - task!.x, timer!.y - task!.y]).toEqual([expect.closeTo(0.3), expect.closeTo(0.375)]);
});
