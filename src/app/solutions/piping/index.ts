import './commands.ts';
import './formats-dialog.tsx';
import './numbering.ts';
import './valve-ends.ts';
