import { resizeShape } from '../../../core/pages/size.ts';
import { store } from '../../../core/store/store.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { Icon } from '../../../ui/icon.tsx';
import { LengthInput } from '../../../ui/length-input.tsx';
import './boxes.css';

function resize(label: string, size: { w?: number; h?: number }): void {
  const { sel } = store;
  store.exec(label, (_, page) => {
    for (const id of sel) {
      const shape = page.shapes[id];
      if (shape && shape.kind !== 'line') resizeShape(page, shape, size.w ?? shape.w, size.h ?? shape.h);
    }
  });
}

/** Height and width of the selected shapes. */
export function SizeBoxes() {
  const shape = useStoreValue(({ primary }) => (primary?.kind === 'line' ? undefined : primary));
  return (
    <div class="rb-boxes">
      <div data-tip="Height">
        <Icon name="portrait" />
        <LengthInput
          label="Height"
          testid="size-height"
          value={shape?.h ?? null}
          disabled={!shape}
          width={96}
          onChange={h => resize('Height', { h })}
        />
      </div>
      <div data-tip="Width">
        <Icon name="landscape" />
        <LengthInput
          label="Width"
          testid="size-width"
          value={shape?.w ?? null}
          disabled={!shape}
          width={96}
          onChange={w => resize('Width', { w })}
        />
      </div>
    </div>
  );
}
