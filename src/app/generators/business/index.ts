import './db-table.ts';
import './legend.ts';
import './org-card.ts';
import './uml-class.ts';
