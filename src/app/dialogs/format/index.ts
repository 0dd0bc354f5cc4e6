import './define-styles.tsx';
import './guide-dialog.tsx';
import './more-colors.tsx';
import './snap-glue.tsx';
import './text-dialog.tsx';
import './theme-colors.tsx';
