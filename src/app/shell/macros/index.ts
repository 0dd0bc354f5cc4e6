// Importing this module lets shapes run their events and macros be recorded.
import './events.ts';
import './recorder.ts';
