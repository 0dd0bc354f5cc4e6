import './assign-layer.tsx';
import './layer-properties.tsx';
import './page-setup.tsx';
import './ruler-grid.tsx';
