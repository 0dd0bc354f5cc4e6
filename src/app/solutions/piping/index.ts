import './commands.ts';
import './formats-dialog.tsx';
import './numbering.ts';
import './pump-nozzles.ts';
import './valve-ends.ts';
