import './about.tsx';
import './shortcuts.tsx';
import './whats-new.tsx';
