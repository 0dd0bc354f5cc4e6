import './options.tsx';
