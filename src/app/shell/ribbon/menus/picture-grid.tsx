/*
 * Draws a grid of picture buttons that behave as the radio items of a menu: the one whose id
 * equals the current id is checked, and a click closes the menu and runs the choice.
 */
import type { ComponentChildren } from 'preact';
import { closeMenu } from '../../../ui/menu-state.ts';
import './picture-grid.css';

export interface PictureChoice {
  /**
   * Serves as the key of the button too, so it has to be unique within a grid.
   */
  id: string;
  label: string;
  picture: ComponentChildren;
  pick: () => void;
}

export interface PictureGridProps {
  /** The name for screen readers. */
  label: string;
  choices: readonly PictureChoice[];
  /** The id of the choice that holds now. */
  current?: string | undefined;
  columns: number;
  /** Pixels of a button. */
  width: number;
  height: number;
}

/** Pictures to choose from, inside a menu. */
export function PictureGrid({ label: name, choices, current, columns, width, height }: PictureGridProps) {
  return (
    <div
      class="picture-grid"
      role="group"
      aria-label={name}
      style={{ gridTemplateColumns: `repeat(${columns}, ${width}px)` }}
    >
      {choices.map(({ id, label, picture, pick }) => (
        <button
          type="button"
          role="menuitemradio"
          key={id}
          title={label}
          aria-label={label}
          aria-checked={id === current}
          tabIndex={-1}
          data-id={id}
          style={{ height: `${height}px` }}
          onClick={() => {
            // The menu closes before the choice runs, so that this call cannot close something
            // that the choice opens.
            closeMenu();
            pick();
          }}
        >
          {picture}
        </button>
      ))}
    </div>
  );
}
