import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { isRouted } from '../../core/connectors/line-router.ts';
import { routeConnector, routingBatch } from '../../core/connectors/route/route.ts';
import { withoutBends } from '../../core/model/bends.ts';
import { isConnector } from '../../core/model/glued-lines.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { meantEndRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import type { Conn, Page, PageLayout, Shape } from '../../core/types/index.ts';
import { masterById } from '../../library/master-by-id.ts';
import { def } from '../../ui/commands.ts';

const selectedLines = () => store.selShapes.filter(shape => shape.kind === 'line');

/** The connectors of the current page that find their way by themselves. */
export const dynamicConnectors = () =>
  Object.values(store.docPage.shapes).filter(shape => isConnector(shape) && shape.conn!.dynamic);

/** A connection as it was before its line got bends by hand. Earlier versions did not tell why its ends are held. */
function asNew(page: Page, conn: Conn): Conn {
  const kept = withoutBends(conn);
  for (const end of ['begin', 'end'] as const) {
    const glue = kept[end];
    const isOnSide = glue?.rel && [glue.rel.x, glue.rel.y].some(part => part === 0 || part === 1);
    if (conn.manual && isOnSide && !meantEndRules.some(rule => rule(page, glue))) kept[end] = { shape: glue.shape };
  }
  return kept;
}

/**
 * Lets lines of the current page find their way afresh, on a draft of that page: bends set by hand go. Their connections
 * and the page's layout take the given values first.
 */
export function setRoutes(
  page: Page,
  lines: readonly Shape[],
  conn: Partial<Conn> = {},
  layout: Partial<PageLayout> = {},
): void {
  const now = { ...store.docPage, layout: { ...store.docPage.layout, ...layout } };
  routingBatch(() => {
    for (const line of lines) {
      if (!line.conn) continue;
      const kept = asNew(store.docPage, line.conn);
      const draft = page.shapes[line.id]!;
      // A line whose connection changes is routed after the edit.
      if (applyChange(draft, { conn: { ...kept, ...conn } })) continue;
      const result = routeConnector(store.doc, now, { ...line, conn: { ...kept, ...conn } });
      if (result && !isRouted(line, result)) Object.assign(draft, result);
    }
  });
}

def('rerouteAll', {
  label: 'Reroute Connectors',
  icon: 'route',
  run: () => {
    const lines = store.sel.length ? selectedLines() : Object.values(store.docPage.shapes).filter(isConnector);
    store.exec('Reroute Connectors', (_, page) => setRoutes(page, lines));
  },
});

def('resetConnector', {
  label: 'Reset Connector',
  icon: 'route',
  enabled: () => selectedLines().length > 0,
  run: () => {
    const lines = selectedLines();
    store.exec('Reset Connector', (_, page) => setRoutes(page, lines));
  },
});

def('routeStyle', {
  label: 'Connectors',
  icon: 'connector',
  needs: 'choice',
  checked: () => false,
  run: (route?: Conn['route']) => {
    if (!route) return;
    const chosen = selectedLines();
    store.exec('Connector Style', (_, page) => {
      if (!chosen.length) page.layout.routeStyle = route;
      setRoutes(page, chosen.length ? chosen : dynamicConnectors(), { route });
    });
  },
});

const DIRECTIONS = new Set(['tb', 'bt', 'lr', 'rl']);

def('routeDir', {
  label: 'Routing Direction',
  icon: 'move',
  needs: 'choice',
  run: (routeDir?: string) => {
    if (!routeDir || !DIRECTIONS.has(routeDir)) return;
    store.exec('Routing Direction', (_, page) => {
      page.layout.routeDir = routeDir;
      setRoutes(page, dynamicConnectors(), {}, { routeDir });
    });
  },
});

// Jumps of lines over others

const setJumps = (layout: Partial<PageLayout>) =>
  store.exec('Line Jumps', (_, page) => void Object.assign(page.layout, layout));

const hasJumps = () => store.docPage.layout.jumpOn !== 'none';

def('jumpStyle', {
  label: 'Line Jump Style',
  icon: 'lineJumps',
  needs: 'choice',
  run: (jumpStyle?: string) => {
    if (typeof jumpStyle === 'string') setJumps({ jumpStyle, ...(!hasJumps() && { jumpOn: 'last' }) });
  },
});

def('jumpOn', {
  label: 'Add Line Jumps To',
  icon: 'lineJumps',
  needs: 'choice',
  run: (jumpOn?: string) => {
    if (typeof jumpOn === 'string') setJumps({ jumpOn });
  },
});

def('toggleLineJumps', {
  label: 'Show Line Jumps',
  icon: 'lineJumps',
  checked: hasJumps,
  run: () => setJumps({ jumpOn: hasJumps() ? 'none' : 'last' }),
});

// What connectors are made from

def('setConnectorMaster', {
  label: 'Connector',
  icon: 'connector',
  needs: 'choice',
  run: (id?: string) => {
    if (!id) return;
    store.connectorMaster = id;
    // A connector that is still selected in the Shapes window is no longer the one meant.
    if (masterById(store.doc, store.quickMaster ?? '')?.kind === 'line') store.quickMaster = null;
    store.setTool('connector');
    const lines = selectedLines().filter(isConnector);
    const master = builtinMaster(id);
    if (!master || !lines.length) return;
    const { route } = master.conn ?? {};
    store.exec('Connector', (doc, page) => {
      keepMaster(doc, master);
      for (const { id: lineId, style } of lines) {
        const line = { ...style?.line, ...master.style?.line };
        applyChange(page.shapes[lineId]!, {
          master: id,
          ...(Object.keys(line).length > 0 && { style: { ...style, line } }),
        });
      }
      setRoutes(page, lines, route && { route });
    });
  },
});
