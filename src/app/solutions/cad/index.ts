import './commands.ts';
import './convert-dialog.tsx';
import './properties-dialog.tsx';
