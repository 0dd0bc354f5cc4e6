import type { Shape } from '../../../core/types/index.ts';
import type { PageImportState } from './page-state.ts';

const isBent = ({ route = [] }: Shape) => route.length > 2;

/**
 * Of the connectors of one master some may run level or upright by chance. They are straight like the others: with right
 * angles they would bend as soon as a shape moves.
 */
export function straightenKin({ page, fxq }: PageImportState): void {
  const kin = new Map<string, Shape[]>();
  for (const { id, raw, cells, own } of fxq) {
    const line = page.shapes[id];
    if (own || !line?.conn?.dynamic) continue;
    const key = `${raw.master ?? ''} ${cells.num('ShapeRouteStyle')}`;
    kin.set(key, [...(kin.get(key) ?? []), line]);
  }
  for (const lines of kin.values()) {
    if (lines.some(isBent) || !lines.some(({ conn }) => conn!.route === 'straight')) continue;
    for (const { conn } of lines) if (conn!.route === 'rightAngle') conn!.route = 'straight';
  }
}
