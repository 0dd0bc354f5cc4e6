import './canvas-menu.ts';
import './double-click.ts';
