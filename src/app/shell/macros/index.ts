// Importing this module lets shapes run their events and macros be recorded.
import './brought-in.ts';
import './events.ts';
import './recorder.ts';
