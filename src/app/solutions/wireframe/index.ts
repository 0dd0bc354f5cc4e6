import './commands.ts';
import './items-dialog.tsx';
