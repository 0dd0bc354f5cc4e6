import './commands.ts';
import './row-ends.ts';
import './followed-keys.ts';
import '../rows-grow.ts';
import './table-dialog.tsx';
