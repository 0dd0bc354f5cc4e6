import { beforeEach, describe, expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Master, Point, Shape } from '../../core/types/index.ts';
import { visibleRect } from '../../core/view/viewport.ts';
import '../../library/stencils/index.ts';
import { setUserStencils } from '../../library/user-stencils/user-stencil.ts';
import { computeJumps } from '../../render/jumps.ts';
import { deleteHooks } from '../../ui/commands.ts';
import { startTypingInto } from '../text/start-typing.ts';
import { autoConnect } from './auto-connect.ts';
import { drawShape } from './create.ts';
import { dropMaster } from './drop-master.ts';
import { simplifyPolyline } from './freeform.ts';
import { endStencilDrag, isForConnector, passesArrow, startStencilDrag, stencilDragOver } from './stencil-drag.ts';
import { ALT, box as boxOf, click, drag, dragHandle, NO_KEYS, open, SHIFT } from './testing/mouse.ts';

const shapes = () => store.docPage.shapes;
const made = (): Shape => shapes()[store.sel[0]!]!;
const allViews = store.view;

beforeEach(() => {
  store.set('view', { ...allViews, snap: false });
  open(drawing({ a: box(2, 2), b: box(8, 2) }));
});

test.each([
  ['as usual', {}, NO_KEYS, 'a'],
  ['with Alt', {}, ALT, undefined],
  ['while Glue is off', { glue: false }, NO_KEYS, undefined],
  ['while it is off for connection points', { glueTo: { ...allViews.glueTo, connPoints: false } }, NO_KEYS, undefined],
])('a line drawn from a connection point %s, with %j', (_, view, keys, shape) => {
  store.set('view', { ...allViews, snap: false, ...view });
  store.setTool('line');
  const right = connPoints(store.doc, store.docPage, shapes().a!)[3]!.p;
  drag(
    [
      [right.x, right.y],
      [5, 5],
    ],
    keys,
  );
  expect(made().conn?.begin?.shape).toBe(shape);
});

test('a line with a bend holds on to the shapes at both ends, and the next from the same point is one of its own', () => {
  store.setTool('line');
  const [left, right] = [shapes().a!, shapes().b!].map(shape => connPoints(store.doc, store.docPage, shape)[3]!.p);
  const draw = (...[from, to]: [Point, Point]) =>
    drag([
      [from.x, from.y],
      [to.x, to.y],
    ]);
  const corner = { x: 5, y: 5 };
  draw(left!, corner);
  draw(corner, right!);
  expect([made().route?.length, made().conn?.begin?.shape, made().conn?.end?.shape]).toEqual([3, 'a', 'b']);
  draw(left!, { x: 4, y: 6 });
  expect([made().route?.length, made().conn?.begin?.shape, store.docPage.root.length]).toEqual([2, 'a', 4]);
});

describe('drawing tools', () => {
  test.each([
    ['rect', 'Rectangle', [5, 5, 2, 1]],
    ['ellipse', 'Ellipse', [5, 5, 2, 1]],
    ['text', 'Text', [5, 5, 2, 1]],
  ])('%s draws from corner to corner', (tool, label, place) => {
    store.setTool(tool);
    drag([
      [6, 5.5],
      [4, 4.5],
    ]);
    expect([store.undoLabels(), boxOf(store.sel[0]!)]).toEqual([[label], place]);
    expect(store.editing?.id).toBe(tool === 'text' ? store.sel[0] : undefined);
  });

  test('Shift draws squares, and hardly a movement draws nothing', () => {
    store.setTool('rect');
    drag(
      [
        [4, 4],
        [6, 3.5],
      ],
      SHIFT,
    );
    expect(boxOf(store.sel[0]!)).toEqual([5, 3, 2, 2]);
    drag(
      [
        [4, 6],
        [6, 6.01],
      ],
      ALT,
    );
    expect(store.undoLabels()).toEqual(['Rectangle']);
  });

  test('a bar thinner than the grid keeps the height that it is drawn with, and is made as thin by its handle', () => {
    store.set('view', { ...store.view, snap: true });
    store.setTool('rect');
    drag([
      [4, 6],
      [7, 6.1],
    ]);
    expect(boxOf(store.sel[0]!)).toEqual([5.5, 6.05, 3, 0.1]);
    store.exec('Size', (_, page) => Object.assign(page.shapes[store.sel[0]!]!, { y: 6.5, h: 1 }));
    dragHandle('s', [
      [5.5, 7],
      [5.5, 6.1],
    ]);
    expect(boxOf(store.sel[0]!)).toEqual([5.5, 6.05, 3, 0.1]);
  });

  test('the Text tool makes one text: a click a box that grows, on a shape that of the shape, where a drag makes a box', () => {
    const withText = (act: () => void) => {
      store.setTool('text');
      act();
    };
    withText(() => click([5, 5]));
    expect(made()).toMatchObject({ x: 5, w: 1.5, beh: { textAutoHeight: true } });
    const { doc } = store;
    click([8, 8]);
    expect([store.tool, store.editing, store.sel, store.doc === doc]).toEqual(['pointer', null, [], true]);
    withText(() => click([2, 2]));
    expect(store.editing).toMatchObject({ id: 'a', select: 'end' });
    store.exec('Protect', (_, page) => {
      page.shapes.a!.prot = { text: true };
    });
    withText(() => click([2, 2]));
    expect([store.editing, store.toast?.text]).toEqual([null, 'This shape is protected from text editing.']);
    withText(() =>
      drag([
        [2, 2],
        [4, 3],
      ]),
    );
    expect([store.editing?.id, boxOf(store.sel[0]!)]).toEqual([made().id, [3, 2.5, 2, 1]]);
  });

  test('a press on a shape that is gone but still shown is one on the page', () => {
    store.setTool('text');
    click([5, 5], NO_KEYS, { sid: 'gone' });
    expect([made().x, store.editing?.id]).toEqual([5, made().id]);
  });

  test('a text box has room within a container, whose heading is its own text', () => {
    const cont = { kind: 'container', members: [], heading: 'top' } as const;
    open(drawing({ frame: box(5, 5, 4, 3, { geom: { t: 'gen', g: 'container' }, cont: { ...cont, members: [] } }) }));
    store.setTool('text');
    click([5, 5.5]);
    expect(made()?.memberOf).toBe('frame');
    store.setTool('text');
    click([5, 3.6]);
    expect(store.editing?.id).toBe('frame');
  });

  test('lines are glued to the connection points that they meet', () => {
    store.setTool('line');
    drag([
      [2.52, 2.02],
      [7.5, 2],
    ]);
    expect(made().conn).toMatchObject({
      begin: { shape: 'a', point: 3 },
      end: { shape: 'b', point: 1 },
      dynamic: false,
    });
  });

  test('lines drawn from end to end become one, and a full circle a shape', () => {
    store.setTool('line');
    drag([
      [3, 4],
      [5, 4],
    ]);
    const [id] = store.sel;
    drag(
      [
        [5, 4],
        [5, 6],
      ],
      NO_KEYS,
      { handle: 'end' },
    );
    expect(shapes()[id!]).toMatchObject({ kind: 'line', conn: { poly: true }, route: [{}, {}, { x: 5, y: 6 }] });
    drag([
      [5, 6],
      [3.02, 4.02],
    ]);
    expect(shapes()[id!]).toMatchObject({ kind: 'shape', geom: { t: 'path', paths: [{ fill: true }] } });
    expect([boxOf(id!), store.undoLabels()]).toEqual([
      [4, 5, 2, 2],
      ['Close Shape', 'Line', 'Line'],
    ]);
    expect(shapes()[id!]!.conn).toBeUndefined();
  });

  test.each([
    [
      'a quarter of an ellipse that leaves as the pointer did',
      [
        [4, 4],
        [4.3, 4.02],
        [6, 5],
      ],
      { kind: 'shape', w: 2, h: 1 },
    ],
    [
      'a bowed line when it is level',
      [
        [4, 4],
        [6, 4],
      ],
      { kind: 'line', arc: -0.4 },
    ],
  ] as const)('the Arc tool draws %s', (_, way, shape) => {
    store.setTool('arc');
    drag(way);
    expect(made()).toMatchObject({ name: 'Arc', ...shape });
  });

  test.each([
    [
      'pencil',
      [
        [4, 4],
        [5, 4.01],
        [6, 4],
      ],
      'Line',
      { kind: 'line' },
    ],
    [
      'pencil',
      [
        [4, 4],
        [6, 4],
        [6, 6],
      ],
      'Pencil',
      { kind: 'shape', style: { fill: { type: 'none' } } },
    ],
    [
      'freeform',
      [
        [4, 4],
        [6, 4],
        [6, 6],
        [4, 6],
        [4, 4.05],
      ],
      'Freeform',
      { geom: { paths: [{ fill: true }] } },
    ],
  ] as const)('the %s tool makes of a stroke %j the step %s', (tool, way, label, shape) => {
    store.setTool(tool);
    drag(way);
    expect([store.undoLabels(), made()]).toMatchObject([[label], shape]);
  });

  test('a stroke keeps only the points that shape it', () => {
    const corner = [0, 1, 2, 3].map(x => ({ x, y: x === 1 ? 0.01 : 0 }));
    expect(simplifyPolyline([...corner, { x: 3, y: 3 }], 0.1)).toEqual([corner[0], corner[3], { x: 3, y: 3 }]);
  });
});

describe('connecting', () => {
  test('the Connector tool glues both ends', () => {
    store.setTool('connector');
    drag([
      [2, 2.1],
      [5, 2],
      [7.5, 2],
    ]);
    expect(made().conn).toMatchObject({
      begin: { shape: 'a' },
      end: { shape: 'b', point: 1 },
      dynamic: true,
      jumps: true,
    });
    expect(store.undoLabels()).toEqual(['Connector']);
    drag([
      [5, 5],
      [5.04, 5],
    ]);
    expect(store.undoLabels()).toEqual(['Connector']);
  });

  test('the Connector tool draws the connector that is selected in the Shapes window', () => {
    const drawn = (picked: string) => {
      store.quickMaster = picked;
      store.setTool('connector');
      drag([
        [2, 2.1],
        [5, 2],
        [8, 2.1],
      ]);
      return made().master;
    };
    expect(['uml.composition', 'uml.class'].map(drawn)).toEqual(['uml.composition', 'conn.dynamic']);
    store.quickMaster = null;
  });

  test('an arrow connects to the next shape in its direction', () => {
    open(drawing({ a: box(2, 2), b: box(5.9, 2.2), far: box(2, 7) }));
    click([2.7, 2], NO_KEYS, { ac: 'a', acDir: 'right' });
    expect(store.sel).toEqual(['b']);
    const connectors = () => Object.values(shapes()).filter(({ kind }) => kind === 'line');
    expect(connectors()[0]!.conn).toMatchObject({ begin: { shape: 'a' }, end: { shape: 'b' } });
    autoConnect('a', 'down');
    expect([connectors().length, boxOf(store.sel[0]!)]).toEqual([2, [2, 3.25, 1, 0.75]]);
    expect(store.undoLabels()).toEqual(['AutoConnect', 'AutoConnect']);
  });

  test('who types after an arrow has led to a shape with words begins the next step, and Delete leaves that shape alone', () => {
    const named = { ...drawing({ a: box(2, 2), b: box(4.5, 2, 1, 0.75, { text: textOf('Ship') }) }) };
    open(named);
    const leadsTo = () =>
      Object.values(shapes())
        .map(({ conn }) => conn?.end?.shape)
        .filter(Boolean);
    autoConnect('a', 'right');
    expect([store.sel, leadsTo()]).toEqual([['b'], ['b']]);
    startTypingInto('b', 'P');
    expect([store.editing?.id, leadsTo()]).toEqual([made().id, [made().id]]);
    expect([made().id === 'b', plainTextOf(shapes().b), store.undoStack.length]).toEqual([false, 'Ship', 1]);
    store.undo();
    expect(store.doc).toBe(named);

    autoConnect('a', 'right');
    expect(deleteHooks.some(hook => hook(['b']))).toBe(true);
    expect(Object.keys(shapes())).toEqual(['a', 'b']);
    // Selected by the user it is the one that is meant.
    autoConnect('a', 'right');
    store.select([]);
    store.select(['b']);
    startTypingInto('b', 'P');
    expect(store.editing?.id).toBe('b');
  });

  test('an arrow that is used again gives another branch beside the first', () => {
    const [first, second] = [1, 2].map(() => {
      autoConnect('a', 'down');
      return store.selShapes[0]!;
    });
    expect(second!.id).not.toBe(first!.id);
    expect([second!.y, second!.x > first!.x + first!.w]).toEqual([first!.y, true]);
  });

  test('an arrow of a group gives the next step where a shape in it is connected to the one ahead', () => {
    const parts = { a: box(0.5, 0.5), b: box(2, 0.5), g: group(2.25, 2, 2.5, 1, ['a', 'b']) };
    open(drawing({ ...parts, c: box(5, 2), l: line('b', 'c') }));
    autoConnect('g', 'right');
    expect(['b', 'c', 'g']).not.toContain(store.sel[0]);
  });

  test('steps that come next on the same side stand beside each other', () => {
    const next = [1, 2, 3].map(() => {
      autoConnect('a', 'down', 'basic.rectangle');
      return boxOf(store.sel[0]!).slice(0, 2);
    });
    expect(new Set(next.map(([, y]) => y)).size).toBe(1);
    const [first, ...further] = next.map(([x]) => x!);
    expect(further.map(x => Math.sign(x - first!))).toEqual([1, -1]);
    expect(Math.min(...further.map(x => Math.abs(x - first!)))).toBeGreaterThan(made().w);
  });

  test('a lane picked last is no next step', () => {
    store.quickMaster = 'cff.swimlane';
    autoConnect('a', 'down');
    expect([made().cont, boxOf(store.sel[0]!)]).toEqual([undefined, [2, 3.25, 1, 0.75]]);
    store.quickMaster = null;
  });

  test.each([
    ['flow.startEnd', null, 'flow.process'],
    // Dragged from the Shapes window, the start is what was pressed there last.
    ['flow.startEnd', 'flow.startEnd', 'flow.process'],
    ['flow.startEnd', 'flow.decision', 'flow.decision'],
    ['flow.decision', null, 'flow.decision'],
    ['bpmn.start', null, 'bpmn.task'],
    ['uml.initial', null, 'uml.action'],
  ])('after %s, with %s picked, an arrow gives %s', (master, picked, next) => {
    open(drawing({ a: box(2, 2, 1, 0.5, { master }) }));
    store.quickMaster = picked;
    autoConnect('a', 'down');
    expect(store.selShapes[0]!.master).toBe(next);
    store.quickMaster = null;
  });

  test('the start that was dragged in isn’t what comes after the second step', () => {
    open(drawing({ a: box(2, 2, 1, 0.5, { master: 'flow.startEnd' }) }));
    store.quickMaster = 'flow.startEnd';
    const next = [1, 2, 3].map(() => {
      autoConnect(store.sel[0] ?? 'a', 'down');
      return store.selShapes[0]!.master;
    });
    expect(next).toEqual(['flow.process', 'flow.process', 'flow.process']);
  });

  test('what an arrow connects to comes into sight', () => {
    store.scroll = { x: 0, y: -5 };
    autoConnect('a', 'down');
    expect(rectInside(shapeBounds(store.docPage, made()), visibleRect())).toBe(true);
    // Sideways nothing was out of sight.
    expect(store.scroll.x).toBe(0);
  });
});

test('drawn lines cross without jumps', () => {
  open(drawing({}));
  for (const end of [1, 5]) {
    store.setTool('line');
    drag([
      [1, end],
      [5, 6 - end],
    ]);
  }
  expect(Object.keys(shapes())).toHaveLength(2);
  expect([...computeJumps(store.docPage)]).toEqual([]);
});

describe('a dropped master', () => {
  const rectangle = (): Master => builtinMaster('basic.rectangle')!;

  test('plugs into a shape when it is dropped near one of its connection points', () => {
    const conns = [{ x: 0, y: 0.5, kind: 'inout' } as const];
    open(drawing({ a: box(2, 2, 2, 1, { conns: [{ x: 1, y: 0.5 }] }) }));
    const plug: Master = { id: 'plug', name: 'Plug', kind: 'shape', w: 1, h: 1, geom: rectangle().geom, conns };
    store.exec('Keep', doc => void Object.assign(doc.masters, { plug }));
    startStencilDrag(plug);
    stencilDragOver({ x: 3.45 * 96, y: 2.05 * 96 }, false);
    endStencilDrag({ x: 3.45 * 96, y: 2.05 * 96 });
    expect(shapes()[store.sel[0]!]).toMatchObject({ x: 3.5, y: 2, glue2d: { shape: 'a', point: 0, from: 0 } });
  });

  test.each([
    ['it is dropped on', 2.03],
    ['it snapped onto', 2.07],
  ])('goes into a connector that %s', (_, y) => {
    const look = { style: { line: { weight: 3 } }, quick: { c: 3, s: 2 }, layers: ['flow'] };
    open(drawing({ a: box(2, 2), b: box(8, 2), l: line('a', 'b', look) }));
    store.set('view', allViews);
    startStencilDrag(rectangle());
    stencilDragOver({ x: 5 * 96, y: y * 96 }, false);
    endStencilDrag({ x: 5 * 96, y: y * 96 });
    const [id] = store.sel;
    const second = Object.values(shapes()).find(({ kind, id }) => kind === 'line' && id !== 'l')!;
    expect(shapes().l!.conn).toMatchObject({ begin: { shape: 'a' }, end: { shape: id } });
    expect(second).toMatchObject({
      conn: { begin: { shape: id }, end: { shape: 'b' } },
      ...look,
    });
    expect(store.docPage.root.slice(-3)).toEqual(['l', second.id, id]);
    expect(store.undoLabels()).toEqual(['Drop Rectangle']);
  });

  test('lies on a pipe with its ends, although its drive stands above them', () => {
    const end = (x: number) => ({ x, y: 0.75, dir: { x: 2 * x - 1, y: 0 } });
    const valve: Master = { id: 'valve', name: 'Valve', kind: 'shape', w: 0.4, h: 0.4, geom: rectangle().geom };
    open(drawing({ a: box(2, 2), b: box(8, 2), l: line('a', 'b') }));
    store.exec('Keep', doc => void Object.assign(doc.masters, { valve: { ...valve, conns: [end(0), end(1)] } }));
    startStencilDrag(store.doc.masters.valve!);
    stencilDragOver({ x: 5 * 96, y: 2.02 * 96 }, false);
    endStencilDrag({ x: 5 * 96, y: 2.02 * 96 });
    expect(shapes()[store.sel[0]!]!.y).toBeCloseTo(1.9);
  });

  test.each([
    ['slides off a rail that its wire begins at', 2, 2.25],
    ['stays off it when the wire is too short', 0.7, 2.06],
  ])('%s', (_, length, left) => {
    const conns = { conns: [{ x: 0, y: 0.5 }] };
    const wire = line([2, 2], { shape: 'a', point: 0 }, { style: { line: { endArrow: 0 } } });
    open(drawing({ rail: line([2, 1], [2, 5]), a: box(2.5 + length, 2, 1, 0.75, conns), wire }));
    dropMaster(builtinMaster('sw.pbNc')!, { x: 2.3, y: 2 }, 'wire');
    const [x, , w] = boxOf(store.sel[0]!) as [number, number, number];
    expect(x - w / 2).toBeCloseTo(left);
    expect(shapes().rail!.route).toHaveLength(2);
  });

  test('does not move on with what it pushes aside', () => {
    const pin = (y: number) => ({ conns: [{ x: 0.5, y }] });
    const wire = line({ shape: 'a', point: 0 }, { shape: 'tank', point: 0 }, { style: { line: { endArrow: 0 } } });
    open(drawing({ a: box(2, 2, 1, 1, pin(1)), tank: box(2, 2.95, 0.6, 0.3, pin(0)), wire }));
    dropMaster(builtinMaster('fluid.flowControl')!, { x: 2, y: 2.575 }, 'wire');
    const [, y, , h] = boxOf(store.sel[0]!) as [number, number, number, number];
    expect(y + h / 2).toBeLessThan(shapes().tank!.y - 0.15);
  });

  test('stands level with what was put into the wire beside it at the same height', () => {
    const wires = {
      a: box(2, 1),
      b: box(2, 6),
      c: box(2.7, 1),
      d: box(2.7, 6),
      ab: line('a', 'b'),
      cd: line('c', 'd'),
    };
    open(drawing(wires));
    store.set('view', allViews);
    const heights = [2, 2.7].map(x => {
      const at = { x: x * 96, y: 3.2 * 96 };
      startStencilDrag(builtinMaster('sw.fuse')!);
      stencilDragOver(at, false);
      endStencilDrag(at);
      return boxOf(store.sel[0]!)[1];
    });
    expect(heights[1]).toBe(heights[0]);
  });

  test('parts neither a connector nor follows a step when it is a phase of a chart', () => {
    open(drawing({ a: box(2, 2), b: box(8, 2), l: line('a', 'b') }));
    startStencilDrag(builtinMaster('cff.separator')!);
    expect(passesArrow({ x: 5 * 96, y: 2 * 96 })).toBe(true);
    stencilDragOver({ x: 5 * 96, y: 2 * 96 }, false);
    endStencilDrag({ x: 5 * 96, y: 2 * 96 });
    expect(shapes().l!.conn).toMatchObject({ begin: { shape: 'a' }, end: { shape: 'b' } });
    expect(Object.keys(shapes())).toHaveLength(4);
  });

  test.each(['uml.seq.sync', 'bpmn.messageFlow'])('leaves a message whole that it is dropped on: %s', master => {
    open(drawing({ a: box(2, 2), b: box(8, 2), l: line('a', 'b', { master }) }));
    startStencilDrag(rectangle());
    stencilDragOver({ x: 5 * 96, y: 2 * 96 }, false);
    endStencilDrag({ x: 5 * 96, y: 2 * 96 });
    expect(shapes().l!.conn).toMatchObject({ begin: { shape: 'a' }, end: { shape: 'b' } });
  });

  test('gets room between steps that stand close together, and what follows moves on', () => {
    open(
      drawing({
        a: box(2, 1),
        b: box(2, 2.25),
        c: box(2, 3.5),
        aside: box(5, 2.25),
        ab: line('a', 'b'),
        bc: line('b', 'c'),
        ca: line('c', 'a'),
      }),
    );
    dropMaster(rectangle(), { x: 2, y: 1.6 }, 'ab');
    const [, top, , height] = boxOf(store.sel[0]!) as [number, number, number, number];
    const gap = 0.5;
    expect(boxOf('a')[1]).toBe(1);
    expect(top - height / 2).toBeCloseTo(1.375 + gap);
    const moved = boxOf('b')[1]! - 2.25;
    expect(2.25 + moved - 0.375).toBeCloseTo(top + height / 2 + gap);
    expect([boxOf('c')[1], boxOf('aside')]).toEqual([3.5 + moved, [5, 2.25, 1, 0.75]]);
    store.undo();
    expect(boxOf('b')[1]).toBe(2.25);
  });

  test('gets room beside grouped shapes that stand far apart: neither lies in the way of the steps, nor is left behind', () => {
    const shapesOf = (bc: [string, string]) =>
      drawing({
        far: box(4, 0.375),
        d: box(0.5, 1.625),
        a: box(2, 1),
        b: box(2, 2.25),
        g: group(3.75, 2.925, 4.5, 2, ['far', 'd']),
        ab: line('a', 'b'),
        bc: line(...bc),
      });
    const places = () => ['b', 'far', 'd'].map(id => shapeBounds(store.docPage, shapes()[id]!));
    for (const doc of [shapesOf(['b', 'd']), shapesOf(['a', 'far'])]) {
      open(doc);
      const [before, far] = places();
      dropMaster(rectangle(), { x: 2, y: 1.6 }, 'ab');
      const [b, farNow, d] = places();
      expect(b!.y).toBeGreaterThan(before!.y + 1);
      expect(d!.y).toBeGreaterThan(b!.y + b!.h);
      expect(farNow!.x).toBe(far!.x);
    }
  });

  test.each([
    [1.25, true],
    [4, false],
  ])(
    'on a connector to a step %s in further down it is meant for the line, not for an arrow there: %s',
    (by, isMeant) => {
      store.setDoc(drawing({ a: box(2, 1), b: box(2, 1 + by), ab: line('a', 'b') }));
      startStencilDrag(rectangle());
      expect(isForConnector({ x: 2 * 96, y: 1.6 * 96 })).toBe(isMeant);
      expect(isForConnector({ x: 2.2 * 96, y: 1.6 * 96 })).toBe(false);
      stencilDragOver(null, false);
      endStencilDrag(null);
    },
  );

  test('a rectangle in a part drawing is an outline', () => {
    store.setDoc({ ...drawing({}), template: 'partAssembly' });
    drawShape('rect', { x: 1, y: 1 }, { x: 3, y: 2 });
    expect(shapes()[store.sel[0]!]!.style!.fill).toEqual({ type: 'none' });
  });

  test('a valve is meant for the pipe that it is dropped on, however long that is', () => {
    store.setDoc(drawing({ a: box(2, 1), b: box(9, 1), ab: line('a', 'b') }));
    startStencilDrag(builtinMaster('pidv.gate')!);
    expect([1, 1.3].map(y => isForConnector({ x: 2.68 * 96, y: y * 96 }))).toEqual([true, false]);
    stencilDragOver(null, false);
    endStencilDrag(null);
  });

  test.each([
    [3.2, 'before'],
    [3.6, 'behind'],
  ])('dropped at %s in a wire with a branch at 3.4 it lies %s that', (x, place) => {
    const branch = line('c', [3.4, 1], { conn: { route: 'rightAngle', dynamic: true } });
    open(drawing({ a: box(2, 1), b: box(5, 1), c: box(3.4, 3, 0.5, 0.5), ab: line('a', 'b'), branch }));
    dropMaster(builtinMaster('el.resistor')!, { x, y: 1 }, 'ab');
    const [at] = boxOf(store.sel[0]!) as [number];
    const end = shapes().branch!.route!.at(-1)!;
    expect(end.y).toBeCloseTo(1);
    expect(end.x > at ? 'before' : 'behind').toBe(place);
    expect(Math.abs(end.x - at)).toBeGreaterThanOrEqual(0.5);
  });

  test('from a stencil of the user it is placed and connected by an arrow too', () => {
    const own = { ...rectangle(), id: 'um7', name: 'Own', w: 2 };
    setUserStencils([{ id: 'user:1', name: 'Mine', path: '', masters: [own] }]);
    startStencilDrag(own);
    stencilDragOver({ x: 3 * 96, y: 2 * 96 }, true);
    endStencilDrag({ x: 3 * 96, y: 2 * 96 }, { id: 'a', dir: 'down' });
    expect(made()).toMatchObject({ master: 'um7', w: 2 });
    setUserStencils([]);
  });

  test('beside the canvas it is not placed', () => {
    startStencilDrag(rectangle());
    stencilDragOver({ x: 100, y: 100 }, false);
    stencilDragOver(null, false);
    endStencilDrag(null);
    expect(store.undoLabels()).toEqual([]);
  });

  test('asks for its data and tells who wants to know', () => {
    const heard: unknown[] = [];
    dropHooks.add((id, master) => heard.push([id, master.id]));
    const field = { key: 'Cost', label: 'Cost', type: 'number', value: '', ask: true } as const;
    dropMaster({ ...rectangle(), id: 'um1', data: [field] }, { x: 4, y: 4 });
    expect(store.dialog).toEqual({ id: 'shapeData', props: { id: store.sel[0] } });
    expect(heard).toEqual([[store.sel[0], 'um1']]);
  });
});
