import './commands.ts';
import './formats-dialog.tsx';
import './numbering.ts';
