import './standing.ts';
