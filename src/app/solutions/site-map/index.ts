import './commands.ts';
import './site-map-dialog.tsx';
