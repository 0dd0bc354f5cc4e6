import './edge-events.ts';
import './export-steps.ts';
import './flows-between-pools.ts';
import './led-to-notes.ts';
import './rules-dialog.tsx';
import './subprocess.ts';
import './validation.ts';
