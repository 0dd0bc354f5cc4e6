/*
 * Two length boxes show the height and width of the primary shape, but a new length goes to all
 * selected shapes through one store.exec call.
 */
import { maySize, resizeFreely } from '../../../core/pages/size.ts';
import { store } from '../../../core/store/store.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { Icon } from '../../../ui/icon.tsx';
import { LengthInput } from '../../../ui/length-input.tsx';
import './boxes.css';

/**
 * The size holds just the side that was entered, so { h: 40 } leaves w undefined. Selected ids
 * that the page doesn't have are skipped.
 */
function resize(label: string, size: { w?: number; h?: number }): void {
  const { sel } = store;
  store.exec(label, (_, page) => {
    for (const id of sel) {
      const shape = page.shapes[id];
      if (shape) resizeFreely(page, shape, size);
    }
  });
}

const SIDES = [
  ['Height', 'portrait', 'h'],
  ['Width', 'landscape', 'w'],
] as const;

/** Height and width of the selected shapes. */
export function SizeBoxes() {
  // A line counts as no shape here: both boxes are then empty and disabled, even if other selected
  // shapes could be sized.
  const shape = useStoreValue(({ primary }) => (primary?.kind === 'line' ? undefined : primary));
  // One selected shape that may be sized is enough to enable a side.
  const may = {
    w: useStoreValue(({ selShapes }) => selShapes.some(each => maySize(each, 'w'))),
    h: useStoreValue(({ selShapes }) => selShapes.some(each => maySize(each, 'h'))),
  };
  return (
    <div class="rb-boxes">
      {SIDES.map(([name, icon, side]) => (
        <div key={side} data-tip={name}>
          <Icon name={icon} />
          <LengthInput
            label={name}
            testid={`size-${name.toLowerCase()}`}
            value={shape?.[side] ?? null}
            disabled={!shape || !may[side]}
            width={96}
            above={0}
            onChange={length => resize(name, { [side]: length })}
          />
        </div>
      ))}
    </div>
  );
}
