import './commands.ts';
import './followed-keys.ts';
import './row-ends.ts';
import './marks-in-way.ts';
import '../rows-grow.ts';
import './table-dialog.tsx';
