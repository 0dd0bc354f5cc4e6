import './court.ts';
import './map3d.ts';
import './stairs.ts';
