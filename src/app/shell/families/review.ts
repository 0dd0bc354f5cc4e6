/*
 * Registers the commands for proofing, word count, protection and personal information. Several
 * only open a dialog; the others read the store and either show a message or change the drawing
 * through a store step. The protection command does both: without an argument it opens its dialog,
 * and with one it applies the given locks to the selection.
 */
import { selectWord } from '../../canvas/text/word-at-caret.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { protection } from '../../core/records/shape.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Protection } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { def, editing, util } from '../../ui/commands.ts';
import { ask, info } from '../../ui/message.ts';
import { homeLinks, makeNameless } from './nameless.ts';

// Words

def('spelling', { label: 'Spelling', icon: 'spelling', keys: 'F7', run: () => store.openDialog('spelling') });

def('thesaurus', {
  label: 'Thesaurus',
  icon: 'thesaurus',
  keys: 'Shift+F7',
  keepsTyping: true,
  run: () => {
    // A selection of nothing but blanks falls through to the first word in the text of the primary
    // shape. The pattern stops at spaces and punctuation, so "(well-known)" gives "well".
    const first = () => getSelection()?.toString().trim() || /[^\s\p{P}]+/u.exec(plainTextOf(store.primary))?.[0];
    // What is selected in an edited text is what the found word takes the place of.
    const word = editing() ? selectWord() : (first() ?? '');
    store.openDialog('thesaurus', { word });
  },
});

def('wordCount', {
  label: 'Word Count',
  icon: 'hash',
  run: () => {
    const { pages } = store.doc;
    const shapes = pages.flatMap(page => Object.values(page.shapes));
    // Empty texts are dropped here, so the number of texts left is also the number of shapes with
    // text.
    const texts = shapes.map(plainTextOf).filter(Boolean);
    // Adds up one measure over the texts of all pages. "a b" with a line break and "c" after it
    // gives 3 words and 4 characters, as the break parts words but isn't counted itself.
    const sum = (count: (text: string) => number) => texts.reduce((all, text) => all + count(text), 0);
    const lines = [
      `Pages: ${pages.length}`,
      `Shapes: ${shapes.length}`,
      `Shapes with text: ${texts.length}`,
      `Words: ${sum(text => text.match(/\S+/g)?.length ?? 0)}`,
      `Characters (with spaces): ${sum(text => text.replaceAll('\n', '').length)}`,
    ];
    return info('Word Count', lines.join('\n'));
  },
});

def('language', {
  label: 'Language',
  icon: 'globe',
  tip: 'Choose the language the spelling checker uses for this drawing, and download its dictionary if needed.',
  run: () => store.openDialog('proofLanguage'),
});

// Protection

def('protectDocument', {
  label: 'Protect Document',
  icon: 'lock',
  run: () => store.openDialog('protectDocument'),
});

def('shapeProtection', {
  label: 'Protection',
  search: 'lock unlock',
  icon: 'lock',
  enabled: util.hasSel,
  run: (changes?: Protection) => {
    if (changes === undefined) return store.openDialog('protection');
    const locks = protection(changes, []);
    const { sel } = store;
    store.exec('Protection', (_, page) => {
      for (const id of sel) {
        const shape = page.shapes[id]!;
        // The given locks go over those the shape has, and whatever is off is dropped instead of
        // being stored as false. With delete and text on, a lock of text: false leaves only
        // delete; when none is left, prot is cleared as a whole.
        const set = Object.entries({ ...plain(shape).prot, ...locks }).filter(([, isOn]) => isOn);
        applyChange(shape, { prot: set.length > 0 ? Object.fromEntries(set) : undefined });
      }
    });
  },
});

def('behaviorDialog', {
  label: 'Behavior',
  icon: 'behavior',
  enabled: util.hasSel,
  run: () => store.openDialog('behavior'),
});

def('removePersonalInfo', {
  label: 'Remove Personal Information',
  icon: 'user',
  // Only answer 0, the first button, goes on; anything else leaves the drawing alone.
  run: async () => {
    const detail =
      'This removes the author, manager and company from the properties and borders, replaces comment authors with ' +
      '"Author", takes place, camera and owner out of photos, forgets which files imported tables came from, and stops ' +
      'Orvandel from adding your name to the drawing.';
    if ((await ask('Remove personal information from this drawing?', detail)) !== 0) return;
    const { doc: base, settings } = store;
    const work = (doc: Doc) => makeNameless(doc, base, settings.userName);
    // Protected shapes name somebody too.
    store.execDoc('Remove Personal Information', work, { ofItself: true });
    // Counts on store.doc, read afresh, because base still holds the state from before the step.
    // Links found here are only reported to the user.
    const count = homeLinks(store.doc);
    if (count > 0) {
      const links = count === 1 ? '1 hyperlink leads' : `${count} hyperlinks lead`;
      store.showToast(`${links} to a file in a user's folder, whose name may say who that is.`);
    }
  },
});
