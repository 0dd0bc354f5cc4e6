import './uml.ts';
import './uml-lifeline.ts';
import './web-page.ts';
import './wireframe/index.ts';
