import type { RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { pointInPolygon } from '../core/geometry/polyline.ts';
import type { Point } from '../core/types/index.ts';

/** Milliseconds after which a pointer that rests on an entry means that, not the submenu behind it. */
const REST = 300;
/** Pixels beside a submenu that still lead to it. */
const BESIDE = 12;

/**
 * Keeps a submenu open while the pointer goes to it straight across other entries. `menu` is the one that it hangs from, and
 * it is drawn right behind that.
 */
export function useWayToSubmenu(menu: RefObject<HTMLElement | null>) {
  /** Where the pointer was last on the entry of the open submenu. */
  const from = useRef<Point>(undefined);
  const resting = useRef(0);
  const end = () => clearTimeout(resting.current);
  useEffect(() => end, []);

  const isOnWay = (at: Point): boolean => {
    const submenu = menu.current?.nextElementSibling;
    if (!from.current || !submenu?.matches('.menu')) return false;
    const { left, right, top, bottom } = submenu.getBoundingClientRect();
    const edge = left > from.current.x ? left : right;
    return pointInPolygon([from.current, { x: edge, y: top - BESIDE }, { x: edge, y: bottom + BESIDE }], at);
  };

  return {
    end,
    /** Does at once what the pointer means on an entry; on its way to the submenu only when it stays there. */
    unlessOnIt({ clientX: x, clientY: y }: PointerEvent, work: () => void): void {
      end();
      if (isOnWay({ x, y })) resting.current = window.setTimeout(work, REST);
      else {
        from.current = { x, y };
        work();
      }
    },
    /** Follows the pointer as long as it is on the entry of the open submenu. */
    follow({ clientX: x, clientY: y, target }: PointerEvent): void {
      if ((target as Element).closest('[aria-expanded="true"]')) from.current = { x, y };
    },
  };
}
