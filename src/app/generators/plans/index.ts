import './court.ts';
import './map3d.ts';
import './parking.ts';
import './stairs.ts';
