import './macros.css';
import './macros.tsx';
import './record-macro.tsx';
