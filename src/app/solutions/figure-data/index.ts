import './chart.tsx';
import './color-key.tsx';
import './fishbone.tsx';
import './ladder-length.ts';
import './quality-house.tsx';
import './sipoc.tsx';
import './value-stream.tsx';
