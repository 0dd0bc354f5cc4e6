import './chart.tsx';
import './fishbone.tsx';
import './sipoc.tsx';
import './value-stream.tsx';
