/*
 * Shows one template in a modal layer, where units and starter are picked before a drawing is made
 * from it. Both choices are local state that the large picture follows. The Create button, Enter
 * and a double-click all end in the same function, which closes the layer and calls createFrom.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { startersOf, type Template } from '../../library/templates/template.ts';
import { RadioGroup } from '../../ui/form-controls.tsx';
import { Icon } from '../../ui/icon.tsx';
import { keepTabInside } from '../../ui/keep-tab-inside.ts';
import { createFrom, type StarterChoice } from './create-from.ts';
import { TemplatePicture } from './template-picture.tsx';

/** A template in large, with the choice of its units and starter drawing. */
export function TemplateDetail({ template, onClose }: { template: Template; onClose: () => void }) {
  const starters = startersOf(template);
  const [units, setUnits] = useState(store.settings.units);
  // False means blank and a number is the place in the list of starters. The first starter is 0,
  // so this value must not be tested for truth.
  const [starter, setStarter] = useState<StarterChoice>(starters.length > 0 ? 0 : false);
  const create = useRef<HTMLButtonElement>(null);
  // With the focus on Create from the start, Enter makes the drawing right away.
  useLayoutEffect(() => create.current!.focus(), []);
  const choices: [StarterChoice, string][] = [
    [false, 'Blank'],
    ...starters.map(({ name }, i) => [i, name] as [number, string]),
  ];
  const make = () => {
    onClose();
    return createFrom(template, units, starter);
  };
  /** The second click of a double-click on the template comes here, wherever it meets the details. */
  const isFirstClick = useRef(true);
  // Runs in the capture phase, before any button or the backdrop gets the click. The browser
  // counts clicks in event.detail: if the first click to arrive here already has 2, its first half
  // opened the details, so the user meant to create. Unless stopped, that click could close the
  // layer or change a choice. Later clicks pass through, and a double-click on a starter is left
  // to onDblClick.
  const onClickCapture = (event: MouseEvent) => {
    const isDouble = isFirstClick.current && event.detail > 1;
    isFirstClick.current = false;
    if (!isDouble) return;
    event.stopPropagation();
    make();
  };
  return (
    <div
      class="detail-backdrop"
      onClickCapture={onClickCapture}
      onClick={event => event.target === event.currentTarget && onClose()}
    >
      <div
        class="template-detail"
        role="dialog"
        aria-modal="true"
        aria-label={template.name}
        onKeyDownCapture={keepTabInside}
        onKeyDown={event => {
          // Enter on Close or Create keeps its usual meaning, a click on that button. In an input
          // or on a starter it makes the drawing, and preventDefault keeps the starter from being
          // clicked as well.
          if (event.key !== 'Enter' || !(event.target as Element).matches('input, [role="radio"]')) return;
          event.preventDefault();
          make();
        }}
      >
        <button type="button" class="icon-button detail-close" title="Close" aria-label="Close" onClick={onClose}>
          <Icon name="x" />
        </button>
        <div class="detail-picture">
          <TemplatePicture template={template} units={units} starter={starter} />
        </div>
        <div class="detail-text">
          <h2>{template.name}</h2>
          <p>{template.desc}</p>
          <RadioGroup
            value={units}
            options={[
              ['metric', ' Metric Units'],
              ['us', ' US Units'],
            ]}
            onChange={setUnits}
          />
          {starters.length > 0 && (
            <div class="starter-strip" role="radiogroup" aria-label="Start with">
              {choices.map(([choice, name]) => (
                <button
                  type="button"
                  key={choice}
                  role="radio"
                  aria-checked={choice === starter}
                  tabIndex={choice === starter ? 0 : -1}
                  title={name}
                  onClick={() => setStarter(choice)}
                  onDblClick={make}
                >
                  <span class="tile-picture">
                    <TemplatePicture template={template} units={units} starter={choice} close />
                  </span>
                  <span class="tile-name">{name}</span>
                </button>
              ))}
            </div>
          )}
          <button ref={create} type="button" class="button primary create-button" onClick={make}>
            Create
          </button>
        </div>
      </div>
    </div>
  );
}
