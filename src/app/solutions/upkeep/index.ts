import './bus-taps.ts';
import './callout-tips.ts';
import './forms.ts';
import './frame-cells.ts';
import './growing-tables.ts';
import './imported-outlines.ts';
import './left-fields.ts';
import './typed-names.ts';
