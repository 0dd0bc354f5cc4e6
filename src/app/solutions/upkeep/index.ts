import './bus-taps.ts';
import './callout-tips.ts';
import './imported-outlines.ts';
import './typed-names.ts';
