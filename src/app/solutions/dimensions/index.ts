import './area-and-perimeter.tsx';
import './commands.ts';
import './dialogs.tsx';
import './following.ts';
import './menu.ts';
import './scale-bar.ts';
import './tolerances.ts';
import './turned.ts';
