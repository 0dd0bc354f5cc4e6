import './commands/calendar.ts';
import './commands/entries.ts';
import './commands/exchange.ts';
import './dialogs/calendar.tsx';
import './dialogs/entry.tsx';
import './follow.ts';
import './hooks.ts';
import './places.ts';
