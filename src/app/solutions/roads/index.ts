import './commands.ts';
import './hooks.ts';
import './street-names.ts';
