/*
 * Loading this module registers the file commands; the bare imports run only for their side
 * effects.
 */
import '../endless-pictures.ts';
import '../native-reader.ts';
import '../picture-readers.ts';
import '../visio-reader.ts';

import type { FileFormat } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';
import { closeDocument } from './close.ts';
import { newDrawing } from './new-drawing.ts';
import { openDialog } from './open.ts';
import { save, saveAs } from './save.ts';

// The template is read when the command runs, so a new drawing starts from the current one's
// template, or from 'basic' if that is undefined.
def('new', { label: 'New', icon: 'file', keys: 'Ctrl+N', run: () => newDrawing(store.doc.template) });
def('open', { label: 'Open', icon: 'open', keys: 'Ctrl+O', run: openDialog });
def('save', { label: 'Save', icon: 'save', keys: 'Ctrl+S', run: save });
def('saveAs', { label: 'Save As', icon: 'save', keys: 'F12', run: (format?: FileFormat) => saveAs(format) });
def('closeDrawing', { label: 'Close', search: 'exit quit', run: closeDocument });
