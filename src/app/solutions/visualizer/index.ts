import './commands.ts';
import './create-dialog.tsx';
