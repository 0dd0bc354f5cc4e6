export { ppi, toPage, toScreen, zoomTo } from '../../core/view/viewport.ts';
