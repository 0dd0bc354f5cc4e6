import './text-dialog.tsx';
