import './library/stencils/index.ts';

document.body.textContent = 'Orvandel';
