/*
 * Checks that after an edit no connector runs through the words at the ends of another one, and
 * that no two such texts overlap. Each test builds a small page, changes it through `edit` and
 * looks at the routes on the page that comes back. The boxes of the words are worked out from
 * those routes, since the texts follow the way of their line. Most tests boil the page down to a
 * list of struck lines, which has to be empty.
 */
import { expect, test } from 'vitest';
import { rectsIntersect } from '../../geometry/rect.ts';
import { endTextBox, endTexts, type LineEnds } from '../../model/end-texts.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Page, Shape } from '../../types/index.ts';
import { routeHitsObstacle } from '../route/ortho.ts';

const wordsOf = ({ route, sol }: Shape) => endTexts(route!, sol?.ends ?? {}).map(endTextBox);

/** The lines that run through texts at the ends of others, or have their own there. */
function struckBy(page: Page): string[] {
  const lines = Object.values(page.shapes).filter(({ conn }) => conn);
  // The route is tested in one direction only, so the caller has to try each pair both ways round.
  // Boxes of texts may overlap by 0.02, a little more than the 0.015 that `struckTexts` itself
  // lets pass.
  const isStruck = (one: Shape, other: Shape) =>
    routeHitsObstacle(other.route!, wordsOf(one), 0.02) ||
    wordsOf(one).some(words => wordsOf(other).some(box => rectsIntersect(words, box, -0.02)));
  return lines.flatMap(one => lines.flatMap(other => (other !== one && isStruck(one, other) ? other.id : [])));
}

const relation = (from: string, to: string, ends: LineEnds) =>
  line(from, to, { style: { line: { endArrow: 0 } }, sol: { ends } });

test('a line makes way for the multiplicities of another one whose class is turned', () => {
  const ends = { b: '1', e: '0..*' };
  const doc = drawing({
    loan: box(2.1, 1.8, 1.6, 0.9),
    reader: box(4.6, 1.6, 1.6, 0.9),
    book: box(2.1, 3.35, 1.6, 0.9),
    has: relation('loan', 'book', ends),
    likes: relation('book', 'reader', ends),
    writes: relation('reader', 'book', ends),
    of: relation('book', 'loan', ends),
    other: box(4.8, 3.45, 1.6, 0.9),
  });
  // Turned, `loan` reaches down to 1.8 + 0.8 = 2.6 instead of 2.25, while `book` begins at 2.9.
  // The gap for two lines and their texts shrinks from 0.65 to 0.3.
  expect(struckBy(edit(doc, (_, page) => Object.assign(page.shapes.loan!, { angle: 90 })))).toEqual([]);
});

test.each([
  ['is turned', { angle: 90 }],
  ['moves', { x: 5.3 }],
])('roles at one side of a class are not written over each other when a class below %s', (_, change) => {
  // Three lines end at `quest`, and `takes` has a role beside the multiplicity at both ends. When
  // `quest` is turned, the gaps above and below it shrink from 1.3 to 1.0.
  const doc = drawing({
    hero: box(4.6, 1.1, 1.8, 1.2),
    quest: box(4.6, 3.6, 1.8, 1.2),
    weapon: box(8.1, 4.3, 1.8, 1.2),
    bag: box(8.1, 1.1, 1.8, 1.2),
    npc: box(4.6, 6.1, 1.8, 1.2),
    player: box(1.1, 1.1, 1.8, 1.2),
    guild: box(1.1, 3.6, 1.8, 1.2),
    owns: relation('bag', 'hero', { b: '1', e: '1' }),
    is: relation('hero', 'player', { b: '1', e: '1' }),
    gives: relation('npc', 'quest', { b: '1', e: '1' }),
    has: relation('guild', 'quest', { b: '1', e: '1' }),
    takes: relation('hero', 'quest', { b: '*', bRole: 'heroes', e: '0..*', eRole: 'quests' }),
    wields: relation('hero', 'weapon', { b: '0..1', bRole: 'wielder', e: '0..2' }),
  });
  expect(struckBy(edit(doc, (_, page) => Object.assign(page.shapes.quest!, change)))).toEqual([]);
});

test('a line beside the loop of a class leaves room for the texts of both', () => {
  const doc = drawing({
    unit: box(5.9, 1.6, 1.8, 1.2),
    project: box(9.65, 1.6, 1.8, 1.2),
    parent: line(
      { shape: 'unit', point: 3 },
      { shape: 'unit', point: 0 },
      { sol: { ends: { b: '1', bRole: 'parent' } } },
    ),
    runs: relation('unit', 'project', { b: '1', bRole: 'owner', e: '*', eRole: 'projects' }),
  });
  expect(struckBy(edit(doc, (_, page) => Object.assign(page.shapes.project!, { x: 9.7 })))).toEqual([]);
});

test('no line seems to underline the role that another one gets beside it', () => {
  const doc = drawing({
    vehicle: box(4.24, 1.31, 1.56, 1.04),
    driver: box(9.86, 1.31, 1.56, 1.04),
    bus: box(6.83, 3.55, 1.56, 1.04),
    is: line('bus', 'vehicle', { master: 'uml.inheritance' }),
    drives: relation('vehicle', 'driver', {}),
  });
  const page = edit(doc, (_, { shapes }) => {
    // The texts come only after the lines were routed without them, so the edit has to notice that
    // words now need room.
    shapes.drives!.sol = { ends: { b: '1', bRole: 'vehicle', e: '0..1', eRole: 'currentDriver' } };
  });
  const words = endTexts(page.shapes.drives!.route!, page.shapes.drives!.sol!.ends!).map(endTextBox);
  expect(routeHitsObstacle(page.shapes.is!.route!, words, 0.02)).toBe(false);
});
