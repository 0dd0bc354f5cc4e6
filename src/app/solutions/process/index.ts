import './edge-events.ts';
import './export-steps.ts';
import './flows-between-pools.ts';
import './rules-dialog.tsx';
import './subprocess.ts';
import './validation.ts';
