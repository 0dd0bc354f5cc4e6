/*
 * Makes a press with the ink or eraser tool start its drag, and loads the ink commands.
 */
import { toolPresses } from '../../core/registries/canvas.ts';
import './commands.ts';
import { EraseDrag, InkDrag } from './ink-drag.ts';

toolPresses.ink = ({ p }) => new InkDrag(p);
toolPresses.eraser = ({ p }) => new EraseDrag(p);
