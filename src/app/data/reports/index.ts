import './reports-dialog.tsx';
import './wizard.tsx';
