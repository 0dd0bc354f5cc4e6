import './field-dialog.tsx';
import './hyperlinks.tsx';
import './icons-dialog.tsx';
import './insert-icons.ts';
import './online-pictures-dialog.tsx';
import './symbol-dialog.tsx';
