/*
 * Imported for its effects: plugs point editing into the canvas through slots, handle presses, a
 * shape press hook and an overlay part.
 */
import { handlePresses, overlayParts, pressHooks } from '../../core/registries/canvas.ts';
import { slots } from '../../core/slots.ts';
import { editPointsTarget } from './target.ts';
import { pressHandle, pressShape } from './vertex-drag.ts';
import { VertexHandles } from './vertex-handles.tsx';
import { deleteVertex, setSegmentKind } from './vertices.ts';

slots.editPointsTarget = editPointsTarget;
slots.deleteVertex = deleteVertex;
slots.setSegmentKind = setSegmentKind;
// The keys are the names that the handles carry.
handlePresses.vtx = pressHandle;
handlePresses.vmid = pressHandle;
pressHooks.push(pressShape);
overlayParts.push(VertexHandles);
