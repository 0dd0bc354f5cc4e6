import './find.tsx';
import './select-by-type.tsx';
