/*
 * Picks up a look and hands it to setPainter: the character format at the caret while a text is
 * edited, else the style, quick style and character format of the selected shape. The look of a
 * shape is layered from what it inherits, its own style and what its text says. Running the
 * command again with a look held usually drops it, so one command both starts and ends the
 * painting.
 */
import { descendants } from '../../core/model/tree.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { inheritedStyle } from '../../core/style/effective.ts';
import { layered } from '../../core/style/layered.ts';
import { geomOf, masterOf } from '../../core/style/master.ts';
import { lookWithText, styleOfText } from '../../core/style/text-style.ts';
import type { Shape, Style } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { def, editing } from '../../ui/commands.ts';
import { painter, setPainter } from '../../ui/format-painter.ts';

/** The shape whose look is picked up: of a group that draws nothing itself the pressed member, or the first. */
function source(): Shape | undefined {
  const { primary, doc, docPage, pressed } = store;
  if (primary?.kind !== 'group' || geomOf(doc, primary).t !== 'none') return primary;
  const members = descendants(docPage, primary.id)
    .map(id => docPage.shapes[id]!)
    .filter(({ kind }) => kind !== 'group');
  // The pressed member counts only if it is among those that aren't groups; a group without such
  // members stands for itself.
  return members.find(({ id }) => id === pressed) ?? members[0] ?? primary;
}

/** What a shape and its text say themselves, over the fill, line and effects of its master and its style sheets. */
function lookOf(shape: Shape): Style {
  const { fill, line, effects } = inheritedStyle(store.doc, shape, masterOf(store.doc, shape));
  const below: Style = {};
  if (fill?.type && fill.type !== 'none') below.fill = fill;
  if (line?.color) below.line = line;
  if (effects && Object.keys(effects).length > 0) below.effects = effects;
  // The copy keeps the held look from sharing objects with the document, which may change before
  // the look is used.
  return deepCopy(layered(layered(below, shape.style), styleOfText(shape.text)) ?? {});
}

def('formatPainter', {
  label: 'Format Painter',
  icon: 'formatPainter',
  keys: 'Ctrl+Shift+P',
  keepsTyping: true,
  enabled: () => store.sel.length === 1 || painter() !== null || editing(),
  checked: () => painter() !== null,
  run: (how?: 'sticky') => {
    const sticky = how === 'sticky';
    const current = painter();
    // A sticky call on a look that isn't sticky falls through and picks up anew as sticky; other
    // calls with a look held let go of it.
    if (current && (!sticky || current.sticky)) return setPainter(null);
    if (editing()) {
      const char = slots.caretStyle?.();
      if (char) setPainter({ char, sticky });
      return;
    }
    const shape = source();
    if (!shape) return;
    const quick = shape.quick ?? masterOf(store.doc, shape)?.quick;
    setPainter({
      style: lookOf(shape),
      ...(quick && { quick: { ...quick } }),
      char: lookWithText(store.doc, shape, store.theme).char,
      sticky,
    });
  },
});
