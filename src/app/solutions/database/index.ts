import './commands.ts';
import './row-ends.ts';
import '../rows-grow.ts';
import './table-dialog.tsx';
