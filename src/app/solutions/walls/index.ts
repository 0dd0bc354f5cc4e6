import './commands.ts';
import './convert-dialog.tsx';
import './dimension-ends.ts';
import './hooks.ts';
import './joints.ts';
import './openings.ts';
import './room-names.ts';
import './spaces.ts';
