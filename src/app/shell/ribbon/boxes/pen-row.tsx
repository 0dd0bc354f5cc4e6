/*
 * A row of buttons, one for each preset pen, where a click runs the inkPen command with the pen's
 * id and the pressed look is read back from the store.
 */
import { INK_PENS, type PresetPen } from '../../../canvas/ink/pens.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { run } from '../../../ui/commands.ts';
import './boxes.css';

/** The pens that are ready to use. */
export function PenRow() {
  // With another tool in use this is null, which matches no pen, so no button looks pressed
  // although inkPen is still set.
  const active = useStoreValue(({ tool, inkPen }) => (tool === 'ink' ? inkPen.id : null));
  return (
    <div class="pen-row">
      {INK_PENS.map(pen => (
        <button
          type="button"
          key={pen.id}
          class="rb-button"
          aria-label={pen.name}
          aria-pressed={pen.id === active}
          data-tip={pen.name}
          data-testid={`pen-${pen.id}`}
          onClick={() => run('inkPen', pen.id)}
        >
          <PenPicture {...pen} />
        </button>
      ))}
    </div>
  );
}

/** A pen that stands on its tip. */
function PenPicture({ color, highlighter }: PresetPen) {
  // Both pictures point down in the same 24 by 60 box: the highlighter's tip is cut aslant, the
  // other ends in a point at y 56. The band and tip take the pen's colour.
  return (
    <svg width="24" height="60" viewBox="0 0 24 60" aria-hidden="true">
      {highlighter ? (
        <>
          <path class="pen-body" d="M5 1.5H19V36L16 43H8L5 36z" />
          <path d="M5 10H19V17H5z" fill={color} />
          <path class="pen-tip" d="M8 43H16V51L8 55z" fill={color} />
        </>
      ) : (
        <>
          <path class="pen-body" d="M7 1.5H17V38L12 54 7 38z" />
          <path d="M7 10H17V14H7z" fill={color} />
          <path class="pen-tip" d="M9.2 45 12 56 14.8 45z" fill={color} />
        </>
      )}
    </svg>
  );
}
