import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { deepCopy } from '../../core/update.ts';
import { def, editing } from '../../ui/commands.ts';
import { painter, setPainter } from '../../ui/format-painter.ts';
import { primaryLook } from './targets.ts';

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
    if (current && (!sticky || current.sticky)) return setPainter(null);
    if (editing()) {
      const char = slots.caretStyle?.();
      if (char) setPainter({ char, sticky });
      return;
    }
    const shape = store.primary;
    if (!shape) return;
    setPainter({
      style: deepCopy(shape.style ?? {}),
      ...(shape.quick && { quick: { ...shape.quick } }),
      char: { ...primaryLook().char },
      sticky,
    });
  },
});
