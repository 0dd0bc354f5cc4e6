/*
 * Loads the styles and program.ts, then starts the window.
 */
import '@fontsource-variable/inter/index.css';
import './ui/theme.css';
import './ui/base.css';

import './program.ts';

import { start } from './window/start.tsx';

await start();
