import './commands.ts';
import './table-dialog.tsx';
