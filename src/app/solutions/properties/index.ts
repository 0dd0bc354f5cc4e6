import './compress-pictures.tsx';
import './master-properties.tsx';
