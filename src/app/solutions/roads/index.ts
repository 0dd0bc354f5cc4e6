import './commands.ts';
import './hooks.ts';
