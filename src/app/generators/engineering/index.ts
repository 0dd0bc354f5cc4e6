import './control-frame.ts';
import './dip.ts';
import './directional-valve.ts';
import './drawing-sheet.ts';
import './flip-flop.ts';
import './instrument.ts';
import './lettered-valve.ts';
import './parts-list.ts';
