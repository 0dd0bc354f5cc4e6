import './commands.ts';
import './convert-dialog.tsx';
import './hooks.ts';
import './openings.ts';
import './spaces.ts';
