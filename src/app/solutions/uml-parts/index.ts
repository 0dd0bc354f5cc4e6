import './facing.ts';
import './lifeline-names.ts';
import './names.ts';
import './standing.ts';
