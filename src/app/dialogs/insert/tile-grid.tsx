import type { ComponentChildren } from 'preact';
import { neighbour } from '../../ui/neighbour.ts';
import { px } from '../../ui/px.ts';
import './tile-grid.css';

export interface Tile {
  id: string;
  /** The tooltip, and the name for screen readers. */
  label: string;
  view: ComponentChildren;
}

interface TileGridProps {
  label: string;
  tiles: readonly Tile[];
  selected: readonly string[];
  /** A click or the space bar; with the arrow keys too where only one can be selected. */
  onPick: (id: string) => void;
  /** A double click. */
  onTake: (id: string) => void;
  /** Several can be selected. */
  multiple?: boolean;
  /** Pixels of a tile's side, at least. */
  size: number;
  height?: number;
}

/** Small pictures to choose from. The arrow keys go from one to the next; the grid is one stop of the Tab key. */
export function TileGrid(props: TileGridProps) {
  const { label, tiles, selected, onPick, onTake, multiple, size, height } = props;
  const stop = tiles.some(({ id }) => id === selected.at(-1)) ? selected.at(-1) : tiles[0]?.id;
  const onKeyDown = (event: KeyboardEvent) => {
    const from = event.target as HTMLElement;
    const id = from.dataset.tile;
    if (id === undefined || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.key === ' ') onPick(id);
    else if (event.key.startsWith('Arrow')) {
      const stops = [...(event.currentTarget as HTMLElement).children] as HTMLElement[];
      const next = neighbour(stops, from, event.key);
      next?.focus();
      if (next && !multiple) onPick(next.dataset.tile!);
    } else return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <div
      class="tile-grid"
      role="listbox"
      aria-label={label}
      aria-multiselectable={multiple}
      style={{ '--tile': px(size), maxHeight: px(height) }}
      onKeyDown={onKeyDown}
    >
      {tiles.map(({ id, label, view }) => (
        <div
          key={id}
          role="option"
          data-tile={id}
          title={label}
          aria-label={label}
          aria-selected={selected.includes(id)}
          tabIndex={id === stop ? 0 : -1}
          onClick={() => onPick(id)}
          onDblClick={() => onTake(id)}
        >
          {view}
        </div>
      ))}
    </div>
  );
}
