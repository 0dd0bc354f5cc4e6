import './kept-pins.ts';
import './moved-rails.ts';
