import './commands.ts';
import './dialogs.tsx';
import './sort-filter-dialog.tsx';
import './starters.ts';
