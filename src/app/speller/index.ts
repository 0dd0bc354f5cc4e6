import './canvas-marks.ts';
import { watchSpelling } from './watch-spelling.ts';
import './spell-menu.ts';

watchSpelling();
