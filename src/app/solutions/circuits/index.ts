import './kept-pins.ts';
