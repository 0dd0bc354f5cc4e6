import './chart.tsx';
import './fishbone.tsx';
import './value-stream.tsx';
