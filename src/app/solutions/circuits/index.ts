import './kept-pins.ts';
import './moved-rails.ts';
import './nearest-pin.ts';
import './turned-in-line.ts';
