import './align.tsx';
import './array-shapes.tsx';
import './configure-layout.tsx';
import './distribute.tsx';
import './move-shapes.tsx';
import './number-shapes.tsx';
import './spacing.tsx';
