/*
 * Checks the helpers that work on shapes once they are read: which shapes of masters one inherits
 * from, whose formula counts, and how unit codes and segment ends are matched. Plain objects stand
 * in for shapes, so no XML is parsed here.
 */
import { expect, test } from 'vitest';
import { indexShapeTree, inheritedFormula, masterChain, type ShapeNode, sameEndPoint, visioUnit } from './raw-shape.ts';

const shape = (id: string, fields: { master?: string; masterShape?: string } = {}) => ({ id, children: [], ...fields });

test('a shape inherits from the shape of the master that it names', () => {
  const [top, part] = [shape('5'), shape('6')];
  const masters = new Map([['2', { top: [top], shapes: new Map(Object.entries({ 5: top, 6: part })) }]]);
  const chain = (fields: object, inherited?: string) => masterChain(masters, shape('1', fields), inherited);
  expect(chain({ master: '2' })).toEqual({ chain: [top], masterId: '2' });
  expect(chain({ masterShape: '6' }, '2')).toEqual({ chain: [part], masterId: '2' });
  // With neither a master nor a master shape of its own it inherits from none, yet the id of its
  // group's master is still returned.
  expect(chain({}, '2')).toEqual({ chain: [], masterId: '2' });
  expect(chain({ master: '9' })).toEqual({ chain: [], masterId: '9' });
  expect(chain({})).toEqual({ chain: [] });
});

test('a shape of a master may be based on another master, with all that stands in it', () => {
  const raw = (id: string, fields: Partial<ShapeNode> = {}): ShapeNode => ({ id, children: [], ...fields });
  const [part, inner] = [raw('6'), raw('5')];
  inner.children.push(part);
  const member = raw('8', { master: '1', children: [raw('9', { masterShape: '6' })] });
  const outer = raw('5', { children: [member] });
  const masters = new Map(
    Object.entries({ 1: inner, 2: outer }).map(([id, top]) => {
      const shapes = new Map<string, ShapeNode>();
      // Indexing gives shape 9 the base "1", since its parent 8 names master 1. The walk from 9
      // needs that base to go on to shape 6 of master 1.
      indexShapeTree(top, shapes, id);
      return [id, { top: [top], shapes }];
    }),
  );
  const chain = (masterShape: string) => masterChain(masters, raw('1', { masterShape }), '2').chain;
  expect(chain('8')).toEqual([member, inner]);
  expect(chain('9')).toEqual([member.children[0], part]);
});

test('a formula is that of the nearest cell which has one of its own', () => {
  const source = (f?: string) => {
    const cells = new Map([['Value', { v: '1', ...(f !== undefined && { f }) }]]);
    const section = { n: 'User', del: false, cells: new Map(), rows: new Map([['r', { t: '', del: false, cells }]]) };
    return { sections: new Map([['User', section]]) };
  };
  const formula = (...sources: (string | undefined)[]) => {
    const [own, ...chain] = sources.map(source);
    return inheritedFormula(own!, chain, 'User', 'r', 'Value');
  };
  expect(formula('Inh', 'Width*2')).toBe('Width*2');
  // "No Formula" ends the search, where "Inh" passes it on to the master. A cell that has just a
  // value, as in the next line, ends it too.
  expect(formula('No Formula', 'Width*2')).toBeUndefined();
  expect(formula(undefined, 'Width*2')).toBeUndefined();
});

test('units and ends of segments are compared', () => {
  expect(['in_f', 'F_I', 'DEG'].map(u => visioUnit({ v: '', u }))).toEqual(['in', 'ft', '']);
  // Just the last two numbers of a segment count, and 2.0000001 is within 1e-6 of 2.
  expect(sameEndPoint([0, 1, 2], [2, 9, 9, 9, 9, 1, 2.0000001])).toBe(true);
  expect(sameEndPoint([0, 1, 2], [3])).toBe(false);
});
