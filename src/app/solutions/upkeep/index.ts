import './bus-taps.ts';
import './imported-outlines.ts';
