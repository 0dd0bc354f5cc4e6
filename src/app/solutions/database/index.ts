import './commands.ts';
import './row-ends.ts';
import './table-dialog.tsx';
