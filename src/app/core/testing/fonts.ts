import { loadFonts } from '../text/fonts.ts';

// Every browser test measures with the shipped fonts, as the program does, and not with those of the machine.
await loadFonts();
