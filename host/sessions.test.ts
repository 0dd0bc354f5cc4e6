/*
 * Checks how windows that share a drawing are numbered, get each other's changes and take turns to
 * close. No real window or page is needed: the tests call the session table in the order in which
 * the host would, and look at who is named in the answers.
 */
import { expect, test } from 'vitest';
import type { DocSyncMessage, MirrorInit } from './bridge.ts';
import { sessions } from './sessions.ts';
import type { ShellWindow } from './shell/window.ts';

/**
 * Windows are told apart by identity, not by id, so a test must pass the same object again.
 */
const window = (id: number) => ({ id }) as ShellWindow;
const init = { session: 'w1', no: 2 } as MirrorInit;

/** Three windows on one drawing, the second and third opened from the first. */
function three() {
  // The first window joins as number 1. The other two are only expected, and count as being opened
  // until they take what was kept for them.
  const all = sessions();
  const windows: [ShellWindow, ShellWindow, ShellWindow] = [window(1), window(2), window(3)];
  all.join(windows[0], 'w1');
  all.expect(windows[1], init);
  all.expect(windows[2], init);
  return { all, windows };
}

test('windows of a drawing count on, and get what they start with once', () => {
  const { all, windows } = three();
  expect([all.take(windows[1])?.no, all.take(windows[2])?.no]).toEqual([2, 3]);
  all.closed(windows[1]);
  const fourth = window(4);
  all.expect(fourth, init);
  // The number is one above the highest in use: 1 and 3 are left, so it is 4, and the free 2 is
  // not given again.
  expect(all.take(fourth)?.no).toBe(4);
});

const change = (after: string, state: string) => ({ session: 'w1', after, state }) as DocSyncMessage;

test('each change follows the one before it, and reaches windows that are being opened', () => {
  const { all, windows } = three();
  const [first, second, third] = windows;
  all.take(second);
  // The first change sets the state that the next must follow. The third window is still being
  // opened, so the change is kept for it instead of being sent.
  expect(all.accept(first, change('a', 'b'))).toEqual([second]);
  expect(all.accept(second, change('a', 'c'))).toBeNull();
  expect(all.accept(second, change('b', 'd'))).toEqual([first]);
  expect(all.take(third)?.missed).toMatchObject([{ state: 'b' }, { state: 'd' }]);
  // This one set out for the host before either of them.
  const late = window(4);
  all.expect(late, { ...init, state: 'b' });
  expect(all.take(late)?.missed).toMatchObject([{ state: 'd' }]);
  expect(all.accept(window(5), change('d', 'e'))).toBeNull();
});

test('a window that is loaded again keeps nothing open for the others', () => {
  const { all, windows } = three();
  for (const one of windows.slice(1)) all.take(one);
  // Asking a second time means that the page has started anew, which takes the window out of the
  // session.
  expect(all.take(windows[1])).toBeNull();
  expect(all.others(windows[0])).toEqual([windows[2]]);
});

test('of windows closed at once, the last one is told that it is the last', () => {
  const { all, windows } = three();
  expect(all.peers(windows[0])).toBe(2);
  for (const one of windows) all.closing(one);
  // The first two are told of others and count as leaving from then on, which is why the count
  // falls from 2 to 0.
  expect(windows.map(one => all.peers(one))).toEqual([2, 1, 0]);
  expect([...windows, window(4)].map(one => all.inherits(one))).toEqual([false, false, true, false]);
});

test('windows of a drawing close one after the other', async () => {
  const { all, windows } = three();
  const turns: number[] = [];
  const close = (one: ShellWindow) => all.closing(one).then(() => turns.push(one.id));
  // Lets all settled promises run their callbacks before the turns are compared.
  const later = () => new Promise(done => setImmediate(done));
  windows.map(close);
  await later();
  expect(turns).toEqual([1]);
  // Being told of others doesn't end its turn; only closing does, or the time limit, which this
  // test doesn't reach.
  all.peers(windows[0]);
  await later();
  expect(turns).toEqual([1]);
  all.closed(windows[0]);
  await later();
  expect(turns).toEqual([1, 2]);
  // The second one is loaded again and asked once more: that holds up nobody.
  close(windows[1]);
  await later();
  expect(turns).toEqual([1, 2, 3]);
  // The last one asks the user.
  all.peers(windows[1]);
  // The second is leaving already, so the third hears of nobody. That ends its turn, and the
  // second, which waited for it, goes on.
  all.peers(windows[2]);
  await later();
  expect(turns).toEqual([1, 2, 3, 2]);
});

test('a message reaches the other windows of the drawing only', () => {
  const { all, windows } = three();
  const alone = window(5);
  expect([all.others(alone), all.peers(alone)]).toEqual([[], 0]);
  all.join(windows[2], null);
  expect(all.others(windows[0])).toEqual([windows[1]]);
});
