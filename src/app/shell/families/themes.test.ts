/*
 * Runs the theme commands against the live store and checks both what they leave in the document
 * and how shapes look afterwards. Every test starts from a lone shape, a shape nested two groups
 * deep and a theme that borrows its colours from another one. Looks are compared with their colour
 * references resolved, so a reference and the literal it stands for count as equal.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { THEMES } from '../../core/theme/themes.ts';
import { C, run } from '../../ui/commands.ts';
import '../edit/index.ts';
import './index.ts';

/**
 * At least three themes are needed; the cast tells that to the compiler but does not check it.
 */
const [first, second, third] = THEMES.map(theme => theme.id) as [string, string, string];

beforeEach(() => {
  store.setDoc(
    drawing({
      a: box(2, 2, 1, 1, { quick: { c: 2, s: 5 } }),
      m: box(0.5, 0.5, 1, 1, { quick: { c: 0, s: 3 } }),
      inner: group(0.5, 0.5, 1, 1, ['m']),
      g: group(5, 2, 1, 1, ['inner']),
    }),
  );
  // Variant 2, the borrowed colours and `applyToNew: false` differ from what a fresh choice gives,
  // so a reset or a loss shows.
  store.exec('Theme', doc => {
    doc.theme = { id: first, variant: 2, colors: second, applyToNew: false };
  });
});

describe('a theme', () => {
  test('chosen again keeps its variant and what it borrows; another one begins afresh', () => {
    run('applyTheme', first);
    expect(store.doc.theme).toMatchObject({ variant: 2, colors: second });
    run('applyTheme', second);
    expect(store.doc.theme).toEqual({ id: second, variant: 0, applyToNew: false });
  });

  test('changes the current page only, as soon as there are several pages', () => {
    run('newBackground');
    run('nextPage');
    run('applyTheme', third);
    // The page's own theme has no `applyToNew`; that setting stays with the document.
    expect([store.doc.theme.id, store.docPage.theme]).toEqual([first, { id: third, variant: 0 }]);
    run('applyThemeAllPages', second);
    expect([store.doc.theme.id, store.doc.pages.some(page => page.theme)]).toEqual([second, false]);
  });

  test('lends parts, and its own parts need no mention', () => {
    run('themeColors', third);
    // Borrowed colours have set the variant back to 0, and borrowed effects leave it there.
    run('themeEffects', third);
    expect(store.doc.theme).toMatchObject({ id: first, colors: third, effects: third, variant: 0 });
    run('themeColors', first);
    expect(store.doc.theme).not.toHaveProperty('colors');
  });
});

/** How shapes look, whatever names their colours have; no rounding and no effect is the same as none at all. */
const looks = () =>
  ['a', 'm'].map(id => {
    const { theme } = store;
    const { fill, line, effects, char } = effectiveStyle(store.doc, store.docPage.shapes[id]!, theme);
    const { shadow, sketch } = effects;
    const drawn = { shadow: shadow?.type === 'none' ? null : (shadow ?? null), sketch: sketch ?? null };
    const look = [fill, { rounding: 0, ...line }, drawn, char.color, char.bold, char.font];
    // The round trip through JSON drops fields that are undefined and lets the reviver resolve "@"
    // references at any depth.
    return JSON.parse(JSON.stringify(look), (_, value) =>
      typeof value === 'string' && value.startsWith('@') ? resolveColor(value, theme) : value,
    );
  });

test.each([
  ['themeColors', ['fill']],
  ['themeEffects', ['font']],
] as const)('a shape that is protected by %s keeps that part of its look', (lock, kept) => {
  const look = () => {
    const { fill, char } = effectiveStyle(store.doc, store.docPage.shapes.a!, store.theme);
    return { fill: resolveColor(fill.color, store.theme), font: char.font };
  };
  store.exec('Protection', (_, page) => {
    page.shapes.a!.prot = { [lock]: true };
  });
  const before = look();
  // The other theme needs a different font, or a kept font could not be told from a changed one.
  // It must not be `second` either: that one lends its colours at the start, so the fill could
  // stay the same without any lock.
  const other = THEMES.find(({ id, font }) => id !== second && font !== before.font)!.id;
  run('applyTheme', other);
  const after = look();
  const same = Object.keys(before).filter(part => before[part as 'fill'] === after[part as 'fill']);
  expect(same).toEqual(kept);
  // One undo takes back the new theme together with the look that was written into the protected
  // shape.
  store.undo();
  expect(look()).toEqual(before);
});

test('a member that is protected from the formatting of its group keeps its look', () => {
  store.exec('Protection', (_, page) => {
    page.shapes.m!.prot = { group: true };
  });
  store.select(['g']);
  run('fillColor', '#ff0000');
  // The fill passes from `g` to `inner`, but stops at `m`.
  expect([store.docPage.shapes.inner, store.docPage.shapes.m].map(shape => shape?.style?.fill?.color)).toEqual([
    '#ff0000',
    undefined,
  ]);
});

test('shapes without a theme keep their look under another one until they follow it again', () => {
  store.select(['a', 'g']);
  const before = looks();
  expect(C.allowThemes!.checked!()).toBe(true);
  run('allowThemes');
  expect(C.allowThemes!.checked!()).toBe(false);
  expect(looks()).toEqual(before);
  run('applyTheme', third);
  expect(looks()).toEqual(before);
  run('allowThemes');
  expect(looks()).not.toEqual(before);
  // Leaving had cleared `quick` on `m`, so the value found here is the default that following puts
  // in.
  expect(store.docPage.shapes.m).toMatchObject({ quick: { c: 0, s: 3 }, prot: { themeColors: false } });
});
