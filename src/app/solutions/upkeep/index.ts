import './bus-taps.ts';
import './imported-outlines.ts';
import './typed-names.ts';
