/*
 * Adds to the shared connector rules and families while the module loads, then maps the three
 * database stencils to the functions that make their masters.
 */
import { families } from '../../core/connectors/reading/akin.ts';
import { relationRules } from '../../core/registries/rules.ts';
import { chenShapes, idef1xShapes } from './business/database-notations.ts';
import type { StencilMasters } from './order.ts';
import { crowsFootShapes } from './software/crows-foot.ts';

relationRules.push(master => /^(?:db|chen|idef1x)/.test(master));
// The masters are built here just to read their ids; shapes among them get no family.
for (const { id, kind } of crowsFootShapes()) if (kind === 'line') families.set(id, 'db');

/** Crow's Foot, Chen's and IDEF1X Database Notation. */
export const databaseStencils: StencilMasters = {
  database: crowsFootShapes,
  chen: chenShapes,
  idef1x: idef1xShapes,
};
