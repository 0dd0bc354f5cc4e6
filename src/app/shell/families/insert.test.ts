/*
 * Tests the insert commands by running them against the shared store and reading the resulting
 * page. Most tests begin with the three boxes that are set up before each of them, and some
 * replace the drawing with their own. Boxes are given by their middle and size, in the units of
 * the page. The container and callout tests check places and stacking order, the field tests the
 * resulting text, and the comment tests the active comment and the order of visits.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Container, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import './index.ts';
import '../../library/stencils/index.ts';

/**
 * Looked up anew at each call, so a test sees the shape as it is after the latest command.
 */
const shape = (id: string): Shape => store.docPage.shapes[id]!;
/**
 * This is the first selected shape only: after callouts were put beside a and b, it is the one for
 * a.
 */
const selected = () => shape(store.sel[0]!);
const ELLIPSE = { t: 'preset', p: 'ellipse' } as const;
const cont = (members: string[]): Container => ({ kind: 'container', members });

// The store outlives a test, so a toast or an active comment left by one would change what the
// next one finds.
beforeEach(() => {
  store.toast = null;
  store.activeComment = null;
  store.setDoc(drawing({ a: box(2, 2, 1, 1, 'A'), b: box(5, 3, 1, 1), c: box(8, 5, 1, 1) }));
});

describe('a container', () => {
  test('is put around the selected shapes, behind them and with room for its heading', () => {
    // Selected against the order on the page, so the members are sorted before they are compared.
    store.select(['b', 'a']);
    run('insertContainer');
    const { id, cont, x, y, w, h } = selected();
    const { margin = 0.25, heading, headingSize = 0.3 } = cont!;
    expect(cont!.members.toSorted()).toEqual(['a', 'b']);
    // The container comes first in root, which is drawn from back to front, so it lies behind its
    // shapes.
    expect([shape('a').memberOf, store.docPage.root]).toEqual([id, [id, 'a', 'b', 'c']]);
    // A heading adds height at the top only if it stands there; a missing value counts as top.
    const top = heading === 'top' || heading === undefined ? headingSize : 0;
    // Box a has its middle at 2 and is 1 high, so its upper edge is at 1.5. Margin and heading are
    // taken off from there.
    expect(y - h / 2).toBeCloseTo(1.5 - margin - top);
    // The right edge of b is at 5 + 0.5 = 5.5, and the margin lies beyond it.
    expect(x + w / 2).toBeCloseTo(5.5 + margin);
  });

  test('holds the names below its shapes, and still does when it is fitted to them', () => {
    // The text block starts one full height below the top of the shape: the box covers 2.5 to 3.5,
    // its text block 3.5 to 4.5.
    const textBlock = { x: 0, y: 1, w: 1, h: 1 };
    store.setDoc(drawing({ a: box(3, 3, 1, 1, { text: textOf('One\nTwo\nThree'), textBlock }) }));
    store.select(['a']);
    run('insertContainer');
    const bottom = () => selected().y + selected().h / 2;
    // The box alone ends at 3.5, so a bottom beyond 4 shows that the text below it was counted.
    expect(bottom()).toBeGreaterThan(4);
    const { h } = selected();
    // Fitting has to measure the contents as inserting does; otherwise the height would jump here.
    run('fitToContents');
    expect(selected().h).toBeCloseTo(h);
  });

  test('hides no shape that it overlaps, and nothing that it lies on hides it', () => {
    // Box near ends at 3.5 and box a starts at 3.7, so a margin of 0.25 around a already reaches
    // up to 3.45 and overlaps near.
    const near = { l: line([8, 1], [8, 2]), far: box(1, 1), near: box(4, 3, 1, 1) };
    store.setDoc(drawing({ floor: box(5, 4, 9, 7), ...near, a: box(4, 4.2, 1, 1) }));
    store.select(['a']);
    run('insertContainer');
    // The container goes right above the floor it lies on and below near, although a, its only
    // member, is at the very top.
    expect(store.docPage.root).toEqual(['floor', store.sel[0], 'l', 'far', 'near', 'a']);
  });

  test('takes its shapes over from the one around it, which holds it then, unless that goes in as a whole', () => {
    // The drawing is built again for the second half, because the first half changes who holds a.
    const nested = () =>
      store.setDoc(
        drawing({
          outer: box(5, 4, 8, 6, { cont: cont(['a', 'b']) }),
          a: box(3, 3, 1, 1, { memberOf: 'outer' }),
          b: box(6, 3, 1, 1, { memberOf: 'outer' }),
        }),
      );
    nested();
    store.select(['a']);
    run('insertContainer');
    // The outer container loses a and gets the new container in its place, so a has one direct
    // holder.
    expect([shape('outer').cont!.members, shape('a').memberOf]).toEqual([['b', store.sel[0]], store.sel[0]]);
    nested();
    // With outer selected too, a and b count as its contents. Only outer becomes a member of the
    // new container, and the two stay where they were.
    store.select(['outer', 'a', 'b']);
    run('insertContainer');
    expect([shape('outer').cont!.members, selected().cont!.members]).toEqual([['a', 'b'], ['outer']]);
  });

  test('takes another style with all that it holds; a heading that was chosen stays', () => {
    store.select(['a']);
    run('insertContainer', 'cont.style2');
    const [id] = store.sel;
    // The id is compared as well: the style changes on the same shape and its members stay.
    run('containerStyle', 'cont.style9');
    expect(selected()).toMatchObject({
      id,
      master: 'cont.style9',
      cont: { members: ['a'], style: 9, heading: 'left' },
    });
    // Until now the heading came with the style. Once it is chosen by hand, the next style must
    // leave it at the bottom.
    run('containerHeading', 'bottom');
    run('containerStyle', 'cont.style3');
    expect(selected().cont).toMatchObject({ style: 3, heading: 'bottom' });
    // A list is no style for a container: the master stays as it was, and the page still has three
    // boxes and one container.
    run('containerStyle', 'cont.listV');
    expect([selected().master, store.docPage.root.length]).toEqual(['cont.style3', 4]);
  });
});

// Box a covers 1.5 to 2.5 both ways. With gaps of 0.3 and 0.2 the callout's left edge is at 2.5 +
// 0.3 = 2.8 and its lower edge at 1.5 - 0.2 = 1.3.
test('a callout stands beside each selected shape, belongs to it and points at it', () => {
  store.select(['a', 'b']);
  run('insertCallout');
  expect(store.sel.map(id => shape(id).callout?.target)).toEqual(['a', 'b']);
  const { x, y, w, h } = selected();
  expect([x - w / 2, y + h / 2]).toEqual([expect.closeTo(2.8), expect.closeTo(1.3)]);
  const { adj1, adj2 } = selected().adj!;
  // The tip is stored as hundred thousandths of the callout's width and height, counted from its
  // middle. Turned back into page units it lies on the right edge of a, at 2.5.
  expect([x + (w * adj1!) / 1e5, y + (h * adj2!) / 1e5]).toEqual([expect.closeTo(2.5), expect.closeTo(1.653)]);
});

test('a callout that is moved still points at its shape, unless its tip was turned elsewhere', () => {
  const tip = () => {
    const { x, y, w, h, adj } = selected();
    return [x + (w * adj!.adj1!) / 1e5, y + (h * adj!.adj2!) / 1e5];
  };
  store.select(['a']);
  run('insertCallout');
  const id = store.sel[0]!;
  const at = shape('a');
  // The callout goes straight below a, so the nearest place to point at is the middle of the lower
  // edge, at 2 and 2.5.
  store.exec('Move', (_, page) => Object.assign(page.shapes[id]!, { x: at.x, y: at.y + 2 }));
  expect(tip()).toEqual([expect.closeTo(at.x, 1), expect.closeTo(at.y + at.h / 2, 1)]);
  // This turns the tip to 0.9 widths right of the middle, away from a. The next move must not
  // bring it back.
  store.exec('Turn', (_, page) => Object.assign(page.shapes[id]!.adj!, { adj1: 90_000, adj2: 0 }));
  store.exec('Move', (_, page) => Object.assign(page.shapes[id]!, { x: at.x + 1 }));
  expect(tip()).not.toEqual([expect.closeTo(at.x, 1), expect.closeTo(at.y + at.h / 2, 1)]);
});

test('a callout can get another size together with a shape that has no tip', () => {
  store.select(['a']);
  run('insertCallout');
  // An ellipse is given while the callout still has its adjustments; the step must go through and
  // keep the link to a.
  store.exec('Reshape', (_, page) => Object.assign(page.shapes[store.sel[0]!]!, { w: 3, geom: ELLIPSE }));
  expect(selected()).toMatchObject({ w: 3, geom: ELLIPSE, callout: { target: 'a' } });
});

test('a callout keeps to the page of its shape', () => {
  // Box a covers 7.6 to 8.4 across and starts at 0.1. On the right a callout would pass the page's
  // edge at 8.5, so it goes left and ends at 7.6 - 0.3 = 7.3.
  store.setDoc(drawing({ a: box(8, 0.4, 0.8, 0.6) }, { w: 8.5, h: 11 }));
  store.select(['a']);
  run('insertCallout');
  const { x, y, w, h } = selected();
  // Above a there is no room either, so the upper edge is held at 0. The page size must stay the
  // same.
  expect([x + w / 2, y - h / 2]).toEqual([expect.closeTo(7.3), expect.closeTo(0)]);
  expect(store.docPage).toMatchObject({ w: 8.5, h: 11 });
});

describe('a field', () => {
  const field = { f: { type: 'date' }, sample: 'today' };

  test('follows the text of the selected shapes, or is all of it', () => {
    store.select(['a', 'b']);
    run('insertField', field);
    // A space is put between the old text and the field; b had no text, so its field stands alone.
    expect([plainTextOf(shape('a')), plainTextOf(shape('b'))]).toEqual(['A today', 'today']);
    expect(shape('b').text!.paras[0]!.runs[0]!.f).toEqual({ type: 'date' });
  });

  test('gets a text box of its own when nothing is selected', () => {
    run('insertField', field);
    expect([plainTextOf(selected()), selected().beh?.isTextBox]).toEqual(['today', true]);
  });
});

describe('comments', () => {
  test('name who made them and are counted by their shape', () => {
    // A pane without contents will do, since the test reads only whether it is open.
    registerPane({ id: 'comments', title: 'Comments', view: () => null });
    store.settings = { ...store.settings, userName: 'ada von berg meier' };
    store.select(['a']);
    run('newComment');
    const [comment] = store.docPage.comments;
    // The initials come from the first three of the four words in the name, as capitals.
    expect(comment).toMatchObject({ shape: 'a', author: 'ada von berg meier', initials: 'AVB', text: '' });
    expect([shape('a').comments, store.editComment, store.panes.comments]).toEqual([1, comment!.id, true]);
    run('deleteComment');
    // The count is removed from the shape together with its last comment, rather than left at 0.
    expect([store.docPage.comments, 'comments' in shape('a')]).toEqual([[], false]);
  });

  test('are visited in a circle over all pages, from the current page or the selected shape', () => {
    run('nextComment');
    expect(store.toast?.text).toBe('There are no comments in this drawing.');
    run('newComment');
    const first = store.pageId;
    run('newPage');
    run('newComment');
    // There is one comment on each of two pages and the second is active, so three steps lead to
    // the first page, the second and the first again.
    const visited = [1, 2, 3].map(() => {
      run('nextComment');
      return store.pageId === first;
    });
    expect(visited).toEqual([true, false, true]);
    // Without an active comment, the selected shape decides where the round starts. The first page
    // also holds an older comment without a shape, which must not be taken.
    store.set('activeComment', null);
    store.setPage(first);
    store.select(['a']);
    run('newComment');
    store.set('activeComment', null);
    run('nextComment');
    expect(store.docPage.comments.find(({ id }) => id === store.activeComment)?.shape).toBe('a');
  });

  test('are deleted: the active one, else that of the selected shape, else the last', () => {
    store.select(['a']);
    run('newComment');
    store.select([]);
    run('newComment');
    run('newComment');
    const [ofShape, second, third] = store.docPage.comments.map(comment => comment.id);
    // The second comment is active while no shape is selected, so it goes first although it is not
    // the last one.
    store.set('activeComment', second!);
    run('deleteComment');
    expect(store.docPage.comments.map(comment => comment.id)).toEqual([ofShape, third]);
    // Now the selection points at a, and its comment goes while the newer third one stays.
    store.select(['a']);
    run('deleteComment');
    expect(store.docPage.comments.map(comment => comment.id)).toEqual([third]);
  });

  test('stay when the user has gone on to another comment since', () => {
    const texts = () => store.doc.pages.map(page => page.comments.map(({ id }) => id));
    run('newComment');
    run('newPage');
    run('newComment');
    const [[old], [recent]] = texts() as [string[], string[]];
    // The active comment is on the first page while the second page is shown. Deleting takes the
    // comment of the shown page and leaves the old one.
    store.set('activeComment', old!);
    run('deleteComment');
    expect(texts()).toEqual([[old], []]);
    run('newComment');
    // The new comment must not take over the id of the one just deleted.
    expect(store.activeComment).not.toBe(recent);
    run('deleteComment');
    expect(texts()).toEqual([[old], []]);
  });
});
