/*
 * Checks that recalculation adds space before the second paragraph of an alt fragment, so that it
 * starts just below the dividing line, and adds none in a loop. Importing operand-texts.ts
 * registers the hook that does this, and it already runs while the drawing is built.
 */
import { expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../generators/software/uml.ts';
import './operand-texts.ts';

const TOP = { block: { vAlign: 'top', marginT: 1 }, char: { size: 9 } } as const;
const fragment = (op: string) =>
  box(3, 3, 4, 2.4, {
    geom: { t: 'gen', g: 'umlFrag' },
    sol: { frag: { op } },
    style: TOP,
    text: textOf('[paid]\n[else]'),
  });

test('the second line of a fragment goes with its second operand', () => {
  const doc = drawing({ choice: fragment('alt'), loop: fragment('loop') });
  const spaces = () => ['choice', 'loop'].map(id => doc.pages[0]!.shapes[id]!.text!.paras[1]!.s?.spaceBefore);
  const [space] = spaces();
  // From the first line, 10.8 points high and 21.2 below the edge, to the middle of the height.
  expect(space! + 10.8 + 21.2).toBeCloseTo(72 * 1.2 + 2, 0);
  expect(spaces()[1]).toBeUndefined();
  // One inch more height lowers the middle by half an inch, so the space grows by 0.5 * 72 = 36
  // points.
  doc.pages[0] = edit(doc, (_, { shapes }) => void Object.assign(shapes.choice!, { h: 3.4 }));
  expect(spaces()[0]).toBe(space! + 36);
});
