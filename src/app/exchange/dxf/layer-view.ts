import type { DxfLayer } from './model.ts';
import { isShown } from './parse-dxf.ts';

/** How the user wants a layer of a CAD drawing: shown or not, and perhaps in a colour ("#rrggbb") of its own. */
export interface LayerChoice {
  on: boolean;
  color?: string;
}

export type LayerChoices = Readonly<Record<string, LayerChoice>>;

/** What the user has chosen for each layer, or else what the file says. */
export const layerView = (
  { layers }: { layers: readonly DxfLayer[] },
  choices: LayerChoices = {},
): Map<string, LayerChoice> =>
  new Map(
    layers.map(layer => {
      const chosen = Object.hasOwn(choices, layer.name) ? choices[layer.name] : undefined;
      return [layer.name, chosen ?? { on: isShown(layer) }];
    }),
  );
