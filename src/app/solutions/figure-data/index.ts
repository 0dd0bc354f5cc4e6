import './chart.tsx';
import './fishbone.tsx';
import './quality-house.tsx';
import './sipoc.tsx';
import './value-stream.tsx';
