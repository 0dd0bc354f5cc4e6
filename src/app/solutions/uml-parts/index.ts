import './names.ts';
import './standing.ts';
