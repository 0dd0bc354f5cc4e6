import './bus.ts';
import './device.ts';
import './rack.ts';
import './rack-device.ts';
import './symbol.ts';
