/*
 * Stacks devices in one column with a strip of writing along their left edge, connects them one
 * command at a time, and then reads the finished routes. A server's line must not run on the one
 * between core and access, or it would seem to lead to core as well. The rule for the strip sits
 * in a shared registry, so it is taken out again once the lines are drawn.
 */
import { expect, test } from 'vitest';
import { writingRules } from '../../registries/rules.ts';
import { EditorStore } from '../../store/store.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { legsOf, sharedBy } from './legs.ts';

test('lines in a column rather run over the numbers beside it than join others that they have nothing to do with', () => {
  writingRules.push(() => [{ x: 1.82, y: 0.2, w: 0.23, h: 7.7 }]);
  const UNIT = 0.175;
  const conns = [0, 1].map(x => ({ x, y: 0.5, dir: { x: 2 * x - 1, y: 0 } }));
  // Units count from the top: device(12, 2) spans 2.1 to 2.45, with its middle at 13 * 0.175 =
  // 2.275.
  const device = (unit: number, units = 1) => box(3, (unit + units / 2) * UNIT, 1.9, units * UNIT, { conns });
  const servers = {
    web: device(12, 2),
    app: device(14, 2),
    mail: device(16),
    files: device(18, 4),
    disks: device(23, 3),
  };
  const store = new EditorStore();
  store.setDoc(
    drawing({
      panel: device(3),
      core: device(4),
      rings: device(5),
      access: device(6),
      wall: device(8),
      router: device(9),
      ...servers,
    }),
  );
  const joins = [
    'wall router',
    'core panel',
    'core wall',
    'core access',
    ...Object.keys(servers).map(id => `${id} access`),
  ];
  for (const join of joins) {
    store.exec('Connect', (_, page) => {
      const [from, to] = join.split(' ') as [string, string];
      page.shapes[join] = line(from, to)(join, page);
      page.root.push(join);
    });
  }
  writingRules.pop();
  const { shapes } = store.docPage;
  const legs = (id: string) => legsOf(shapes[id]!, shapes[id]!.route!);
  // Legs that only follow each other with a gap have a negative sharedBy, so they don't count.
  const isOn = (id: string) =>
    legs(id).some(leg =>
      legs('core access').some(
        other => leg.isLevel === other.isLevel && Math.abs(leg.at - other.at) < 0.03 && sharedBy(leg, other) > 0.02,
      ),
    );
  expect(Object.keys(servers).filter(id => isOn(`${id} access`))).toEqual([]);
});
