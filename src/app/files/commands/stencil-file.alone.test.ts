/*
 * Runs stencil files through openPath against an in-memory disk and checks what becomes of My
 * Shapes. The map behind the bridge starts over for each test with one stencil, Desks, holding
 * Desk and Chair. Tests set `found`, and `answer` where a question may come, before they open a
 * path.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Bridge } from '../../../../host/bridge.ts';
import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { loadUserStencils } from '../../library/user-stencils/my-shapes.ts';
import { userStencils } from '../../library/user-stencils/user-stencil.ts';
import '../native-reader.ts';
import { openPath } from './open.ts';

/**
 * The id follows from the name, so a Desk that is read again equals the stored one without being
 * the same object.
 */
const master = (name: string): Master => ({ id: `um${name}`, name, kind: 'shape', w: 1, h: 1, geom: { t: 'none' } });

/** What the stencil file holds, and what the user answers. */
let found: Master[];
/**
 * Index of the pressed button: mayReplace offers Replace as 0 and Cancel as 1.
 */
let answer: number;
let told: string[];
vi.mock('../visio/import-visio.ts', () => ({ importVisio: () => ({ masters: found }) }));

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const stencil = JSON.stringify({ id: 'st1', name: 'Desks', masters: [master('Desk'), master('Chair')] });
  const files = new Map([['/my/Desks.ovstencil', stencil]]);
  told = [];
  setBridge({
    info: async () => ({ myShapes: '/my', platform: 'linux' }) as Awaited<ReturnType<Bridge['info']>>,
    mkdir: async () => true,
    exists: async path => files.has(path),
    list: async () => [...files.keys()],
    readText: async path => files.get(path)!,
    readFile: async () => new TextEncoder().encode('<VisioDocument>'),
    writeFile: async (path, data) => Boolean(files.set(path, String(data))) as true,
    // push returns the new length, at least 1, so `answer` is passed on even when it is 0.
    message: async ({ message, detail }) => told.push(`${message} ${detail}`) && answer,
  } satisfies Partial<Bridge>);
  await loadUserStencils();
});

const names = () => userStencils().map(({ name, masters }) => [name, ...masters.map(one => one.name)]);

// In the first row underOldIds hands back the stored Desk and Chair, so nothing counts as lost and
// the 1 is never used. In the last, addStencil throws before it would ask.
test.each([
  ['a better file replaces the stencil unasked', ['Desk', 'Chair', 'Lamp'], 1, ['Desks', 'Desk', 'Chair', 'Lamp'], []],
  ['one that lacks shapes asks first', ['Desk'], 1, ['Desks', 'Desk', 'Chair'], ['Chair']],
  ['and replaces it when the user wants that', ['Lamp'], 0, ['Desks', 'Lamp'], ['Desk, Chair']],
  ['a file without shapes changes nothing', [], 0, ['Desks', 'Desk', 'Chair'], ["couldn't open Desks.vssx"]],
])('%s', async (_name, masters, given, after, messages) => {
  found = masters.map(master);
  answer = given;
  const { doc } = store;
  await openPath('/d/Desks.vssx');
  expect(names()).toEqual([after]);
  expect(told).toEqual(messages.map(text => expect.stringContaining(text)));
  expect(store.doc).toBe(doc);
});

// Only a known stencil refuses a file without shapes.
test('a new stencil is added and opened, even an empty one', async () => {
  found = [];
  await openPath('C:\\d\\Lamps.vsx');
  expect(names()).toEqual([['Desks', 'Desk', 'Chair'], ['Lamps']]);
  expect(store.activeStencil).toBe(userStencils()[1]!.id);
  expect(store.toast!.text).toBe('Added the stencil "Lamps" (0 shapes) to My Shapes.');
});

test('shapes keep the ids that drawings know, but none that another stencil has', async () => {
  found = [master('Desk'), master('Lamp')];
  await openPath('/d/Seats.vssx');
  const [, { masters }] = userStencils() as [unknown, { masters: readonly Master[] }];
  // Desks already holds umDesk, so that shape gets a new id; umLamp is free and stays.
  expect(masters.map(({ id, name }) => [name, id === `um${name}`])).toEqual([
    ['Desk', false],
    ['Lamp', true],
  ]);
});
