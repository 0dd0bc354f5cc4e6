import './ball-in-socket.ts';
import './holders.ts';
import './facing.ts';
import './lifeline-names.ts';
import './names.ts';
import './packages.ts';
import './standing.ts';
