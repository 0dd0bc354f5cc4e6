/*
 * Three lists show which style sheet the primary shape refers to for its text, line and fill; a
 * choice runs applyStyle with the part and the sheet's id.
 */
import { useStoreValue } from '../../../core/store/use-store.ts';
import { run } from '../../../ui/commands.ts';
import { Select } from '../../../ui/form-controls.tsx';
import './boxes.css';

const PARTS = [
  ['text', 'Text'],
  ['line', 'Line'],
  ['fill', 'Fill'],
] as const;

/** The style sheets that give the selected shapes their text, line and fill. */
export function StyleBoxes() {
  const shape = useStoreValue(store => store.primary);
  // A drawing without styles still gets the lists, with "(none)" as their one option.
  const sheets = useStoreValue(store => store.doc.styles) ?? [];
  // A sheet is listed under each part that it includes unless it is hidden, so one sheet can
  // appear in several lists.
  return (
    <div class="rb-boxes">
      {PARTS.map(([part, caption]) => (
        <div key={part} data-tip={`${caption} style`}>
          <span>{caption}</span>
          <Select
            label={`${caption} style`}
            width={120}
            testid={`style-${part}`}
            disabled={!shape}
            value={shape?.styleRefs?.[part] ?? ''}
            options={[
              ['', '(none)'],
              ...sheets
                .filter(({ hidden, includes }) => !hidden && includes[part])
                .map(({ id, name }) => [id, name] as const),
            ]}
            onChange={id => run('applyStyle', { part, id })}
          />
        </div>
      ))}
    </div>
  );
}
