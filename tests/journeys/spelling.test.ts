/*
 * Checks spelling and the thesaurus as a user meets them: marks in the drawing and in open text,
 * corrections from the menu, the F7 dialog, and a dictionary that is downloaded. Tests put a small
 * drawing on the page with `show`, act by mouse and keys, and read texts back from the store
 * through `textOf`. Where timing or outside content matters, a test replaces the page's worker
 * messages or methods of `orvandel` before the step that uses them.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { box, drawing, group } from '../../src/app/core/testing/drawing.ts';
import { test as base } from './fixture.ts';
import { show } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false, autoZoomText: false } } } });

/**
 * Paragraphs are joined by line breaks, the runs of one without a gap; a missing shape or text
 * gives undefined.
 */
const textOf = (page: Page, id: string) =>
  page.evaluate(
    id => __qv.store.docPage.shapes[id]?.text?.paras.map(({ runs }) => runs.map(({ t }) => t).join('')).join('\n'),
    id,
  );
const markCount = (page: Page) => page.locator('.marked-word').count();
/**
 * Marks in open text are highlight ranges, not elements, so `markCount` doesn't see them; with no
 * such highlight the list is empty.
 */
const typedMarks = (page: Page) =>
  page.evaluate(() => [...(CSS.highlights.get('spelling') ?? [])].map(range => String(range)));

test('misspelt words are marked in the drawing and while typing, and corrected from the menu', async ({ editor }) => {
  const { page } = editor;
  const hand = await show(page, drawing({ a: box(3, 2, 2, 1, 'wrod'), b: box(6, 2, 2, 1, 'Fine') }));
  await expect.poll(() => markCount(page)).toBe(1);
  await hand.click([3, 2], 'right');
  await page.getByRole('menuitem', { name: 'word', exact: true }).click();
  expect(await textOf(page, 'a')).toBe('word');
  await expect.poll(() => markCount(page)).toBe(0);
  await page.keyboard.press('Control+z');
  await expect.poll(() => markCount(page)).toBe(1);

  await hand.doubleClick([6, 2]);
  await page.keyboard.press('End');
  await page.keyboard.type(' wrod');
  expect(await typedMarks(page)).toEqual([]);
  await page.keyboard.type(' foks');
  // A word isn't marked while the caret is at its end: `wrod` is marked once ` foks` follows, and
  // `foks` only after Home has taken the caret away.
  await expect.poll(() => typedMarks(page)).toEqual(['wrod']);
  await page.keyboard.press('Home');
  await expect.poll(() => typedMarks(page)).toEqual(['wrod', 'foks']);
  const place = await page.evaluate(() => {
    // The click goes four pixels inside the corner of the first range, so that it lands on the
    // word.
    const { x, y } = ([...CSS.highlights.get('spelling')!][0] as Range).getBoundingClientRect();
    return [x + 4, y + 4] as const;
  });
  await page.mouse.click(...place, { button: 'right' });
  await page.getByRole('menuitem', { name: 'word', exact: true }).click();
  await page.keyboard.press('Escape');
  await expect.poll(() => textOf(page, 'b')).toBe('Fine word foks');
});

test('F7 ends the typing and walks through the drawing, past what is protected', async ({ editor: { page } }) => {
  const doc = drawing({
    a: box(3, 2, 2, 1, 'a wrod'),
    m: box(0.5, 0.5, 1, 1, 'wrod of the the groop'),
    g: group(6, 2, 2, 1, ['m']),
    hidden: box(3, 5, 1, 1, { hidden: true, text: { paras: [{ runs: [{ t: 'wrod' }] }] } }),
    fixed: box(6, 5, 1, 1, { prot: { text: true }, text: { paras: [{ runs: [{ t: 'wrod' }] }] } }),
  });
  const hand = await show(page, doc);
  await hand.doubleClick([3, 2]);
  await page.keyboard.press('End');
  await page.keyboard.type(' typd');
  await page.keyboard.press('F7');
  const dialog = page.getByRole('dialog');
  const word = dialog.locator('.misspelt');
  await expect.poll(() => word.textContent()).toBe('wrod');
  await expect.poll(() => page.getByTestId('change-to').inputValue()).toBe('word');
  await dialog.getByRole('button', { name: 'Change All' }).click();
  // Change All reaches `m` too, so after `typd` the dialog goes straight to the doubled `the`
  // there, not to its `wrod`.
  await expect.poll(() => word.textContent()).toBe('typd');
  await dialog.getByRole('button', { name: 'Ignore Once' }).click();
  await expect.poll(() => word.textContent()).toBe('the');
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => word.textContent()).toBe('groop');
  await page.getByTestId('change-to').fill('group');
  await page.keyboard.press('Enter');
  // The `wrod` in the hidden shape and the one in the protected shape were passed over.
  await dialog.getByText('The spelling check is complete.').waitFor();
  await page.keyboard.press('Escape');
  await hand.click([6, 5], 'right');
  await page.getByRole('menuitem', { name: 'Ignore All' }).waitFor();
  // A protected text can be ignored but not corrected.
  expect(await page.getByRole('menuitem', { name: 'word', exact: true }).count()).toBe(0);
  await page.keyboard.press('Escape');
  expect([await textOf(page, 'a'), await textOf(page, 'm')]).toEqual(['a word typd', 'word of the group']);
  // Takes back `group`, the deletion and Change All, which is one step for both shapes; ` typd`
  // was typed in a step before these and stays.
  for (let i = 0; i < 3; i++) await page.keyboard.press('Control+z');
  await expect.poll(() => textOf(page, 'm')).toBe('wrod of the the groop');
  expect(await textOf(page, 'a')).toBe('a wrod typd');
});

test('suggestions that come late leave what is being typed, and are typed over', async ({ editor: { page } }) => {
  await show(page, drawing({ a: box(3, 2, 2, 1, 'a groop of foks') }));
  // Each search for suggestions waits for an event.
  await page.evaluate(() => {
    const { postMessage } = Worker.prototype;
    const held: (() => void)[] = [];
    let wanted = 0;
    // Events and questions may come in either order: an event ahead of its question stays counted
    // in `wanted` and lets that question through on arrival.
    const letGo = () => {
      for (; wanted > 0 && held.length > 0; wanted--) held.shift()!();
    };
    Worker.prototype.postMessage = function (this: Worker, message: { question?: { name: string } }) {
      if (message.question?.name !== 'suggest') return postMessage.call(this, message);
      held.push(() => postMessage.call(this, message));
      letGo();
    };
    document.addEventListener('suggest', () => {
      wanted++;
      letGo();
    });
  });
  const suggest = () => page.evaluate(() => void document.dispatchEvent(new Event('suggest')));
  const field = page.getByTestId('change-to');
  const option = page.getByRole('dialog').getByRole('option').first();
  await page.keyboard.press('F7');
  await expect.poll(() => field.inputValue()).toBe('groop');
  // Without suggestions the field holds the misspelt word itself, selected, so that `gr` replaces
  // it.
  await page.keyboard.type('gr');
  await suggest();
  await option.waitFor();
  // Gives the page a frame and a task to react to the suggestions, which must not replace `gr`
  // before the rest is typed.
  await page.evaluate(() => new Promise(done => requestAnimationFrame(() => setTimeout(done))));
  await page.keyboard.type('oup');
  expect(await field.inputValue()).toBe('group');
  await page.keyboard.press('Enter');

  await expect.poll(() => field.inputValue()).toBe('foks');
  // Before the next picture, so that no key comes between.
  const selected = await field.evaluate(
    input =>
      new Promise<string>(done => {
        // The observer runs right after the change to the dialog, before the browser paints, so it
        // sees the selection that the next key would type over.
        const watch = new MutationObserver(() => done(String(getSelection())));
        watch.observe(input.closest('.dialog')!, { childList: true, subtree: true });
        document.dispatchEvent(new Event('suggest'));
      }),
  );
  // Selection, first suggestion and field must agree: a field nobody has typed in takes the
  // suggestion, selected as a whole.
  expect([selected, await option.textContent()]).toEqual(Array(2).fill(await field.inputValue()));
});

test('Ignore Once keeps the focus, so that Enter ignores the next word too', async ({ editor: { page } }) => {
  await show(page, drawing({ a: box(3, 2, 2, 1, 'wrod typd groop') }));
  const word = page.getByRole('dialog').locator('.misspelt');
  await page.keyboard.press('F7');
  await expect.poll(() => word.textContent()).toBe('wrod');
  await page.getByRole('option').first().waitFor();
  await page.getByRole('button', { name: 'Ignore Once' }).focus();
  for (const next of ['typd', 'groop']) {
    await page.keyboard.press('Enter');
    await expect.poll(() => word.textContent()).toBe(next);
    // The next Enter waits for the suggestions, whose arrival must not take the focus from the
    // button.
    await page.getByRole('option').first().waitFor();
  }
  expect(await textOf(page, 'a')).toBe('wrod typd groop');
});

test('another language is downloaded and used, and a failure leaves the drawing as it was', async ({ editor }) => {
  const { page } = editor;
  const doc = drawing({ a: box(3, 2, 2, 1, 'Haus Hasu') });
  doc.props.language = 'fr';
  await show(page, doc);
  await page.getByTestId('status-language').getByText('French (not checked)').waitFor();
  expect(await markCount(page)).toBe(0);
  await page.evaluate(() => {
    let installed = false;
    const bytes = (text: string) => new TextEncoder().encode(text);
    const status = { code: 'de', name: 'German', kb: 1100, license: '' };
    // The first download fails but sets `installed`, so the second round finds German available.
    Object.assign(globalThis.orvandel!, {
      dictionaries: async () => [{ ...status, installed }],
      installDictionary: async () => {
        if (installed) return { ok: true };
        installed = true;
        return { ok: false, error: "Couldn't download it." };
      },
      // A dictionary with the one word `Haus`, which leaves `Hasu` as the single mark.
      dictionary: async () => ({ aff: bytes('SET UTF-8\n'), dic: bytes('1\nHaus\n') }),
    });
  });
  const choose = async () => {
    await page.getByRole('option', { name: /^German/ }).click();
    await page.getByTestId('dlg-ok').click();
  };
  const language = () => page.evaluate(() => __qv.store.doc.props.language);
  await page.evaluate(() => __qv.run('language'));
  await choose();
  await page.getByText("Couldn't download it. Check the internet connection and try again.").waitFor();
  expect(await language()).toBe('fr');
  await page.keyboard.press('Escape');

  await page.evaluate(() => __qv.run('language'));
  await choose();
  await expect.poll(language).toBe('de');
  await expect.poll(() => markCount(page)).toBe(1);
  await page.getByTestId('status-language').getByText('German', { exact: true }).waitFor();
});

test('the thesaurus replaces the word at the caret', async ({ editor: { page } }) => {
  const hand = await show(page, drawing({ a: box(3, 2, 3, 1, 'a happy end') }));
  await page.evaluate(() => {
    const senses = [{ gloss: '', words: ['glad'], antonyms: ['sad'] }];
    // Gives the same senses for each word, so the lookup of `sad` finds something too.
    globalThis.orvandel!.thesaurus.lookup = async lemma => [{ pos: 'adj', lemma, senses }];
  });
  await hand.doubleClick([3, 2]);
  await page.keyboard.press('Home');
  // Home and four steps put the caret after `a ha`, inside `happy`.
  for (let i = 0; i < 4; i++) await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Shift+F7');
  await page.getByText('happy (adjective)').waitFor();
  // Both at once: on a busy machine the second click can come too late for a double-click.
  await page.getByRole('button', { name: 'sad' }).evaluate(button => {
    // `detail` counts the clicks; the second one makes it a double-click, which looks `sad` up
    // instead of putting it into the text.
    for (const detail of [1, 2]) button.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }));
  });
  await page.getByText('sad (adjective)').waitFor();
  await page.getByRole('button', { name: 'glad' }).click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
  await page.keyboard.press('Escape');
  await expect.poll(() => textOf(page, 'a')).toBe('a glad end');
});
