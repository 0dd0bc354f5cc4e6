import './core/pages/layers.ts';
import './library/stencils/index.ts';

document.body.textContent = 'Orvandel';
