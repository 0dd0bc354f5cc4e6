// The commands that every drawing needs. Importing this module registers them.
import './arrange.ts';
import './auto-space.ts';
import './connection-points.ts';
import './painter.ts';
import './selection.ts';
import './shape-format.ts';
import './text-format.ts';
import './tools.ts';
import './vertices.ts';
import './view.ts';
