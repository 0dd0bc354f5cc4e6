import './chart.tsx';
import './color-key.tsx';
import './fishbone.tsx';
import './quality-house.tsx';
import './sipoc.tsx';
import './value-stream.tsx';
