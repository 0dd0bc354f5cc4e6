import './canvas-marks.ts';
import { watchSpelling } from './watch-spelling.ts';
import './spell-menu.ts';

// Tests of other things load the whole program, too, and have no window.
if (globalThis.document) watchSpelling();
