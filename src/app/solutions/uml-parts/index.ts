import './facing.ts';
import './names.ts';
import './standing.ts';
