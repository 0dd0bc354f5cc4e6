/*
 * Applies the settings chosen for a CAD drawing to its shape: size, stored settings, protection
 * and picture, each only where it differs from before. The state read at the start serves for
 * comparison while changes go to the draft, so choosing what is already set changes nothing.
 */
import { isEqual } from '../../core/equal.ts';
import { withFields } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { Protection, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { addCadAsset, type CadSettings, cadOf, cadPictureSize } from '../../exchange/dxf/cad-picture.ts';
import type { DxfModel } from '../../exchange/dxf/model.ts';
import { dropUnusedAsset } from './unused-asset.ts';

const OF_SIZE = ['width', 'height', 'aspect', 'x', 'y'] as const;

/** Sets or lifts protections of a draft shape. */
function protect(shape: Shape, keys: readonly (keyof Protection)[], on: boolean): void {
  // Works on a copy, and removes `prot` altogether when no key is left, so that an unlocked shape
  // carries no empty object.
  const prot: Protection = { ...plain(shape.prot) };
  for (const key of keys) {
    if (on) prot[key] = true;
    else delete prot[key];
  }
  if (Object.keys(prot).length) shape.prot = prot;
  else delete shape.prot;
}

/** Gives the picture of a CAD drawing on the current page other settings, in one undoable step. */
export function changeCad(id: string, model: DxfModel, chosen: CadSettings): void {
  const { layers, lockSize, lockDelete } = chosen;
  // A lock that is off becomes undefined, so it compares equal to settings that never had it.
  const settings = withFields(chosen, { layers, lockSize: lockSize || undefined, lockDelete: lockDelete || undefined });
  store.exec('CAD Drawing Properties', (doc, page) => {
    const shape = plain(page.shapes[id]);
    const old = shape && cadOf(shape);
    const source = shape?.image && plain(doc.assets[shape.image.asset])?.source;
    // Without earlier settings or the source kept with the asset, the picture can't be made again,
    // so nothing is changed.
    if (!old || !source) return undefined;
    const draft = page.shapes[id]!;
    const { l, t, r, b } = shape.image!.crop ?? { l: 0, t: 0, r: 0, b: 0 };
    const whole = cadPictureSize(model, settings);
    // The crop is kept as shares of the whole: with `l` 0.5, a drawing 10 inches wide gives a
    // shape of 5.
    const size = { w: whole.w * (1 - l - r), h: whole.h * (1 - t - b) };
    // Differences from rounding alone must not count as an edit.
    if (Math.abs(size.w - shape.w) > 1e-9 || Math.abs(size.h - shape.h) > 1e-9) Object.assign(draft, size);
    if (!isEqual(old, settings)) draft.sol = { ...shape.sol, cad: settings };
    // Protection that was given elsewhere stays as long as nobody changes it here.
    if (Boolean(old.lockSize) !== Boolean(lockSize)) protect(draft, OF_SIZE, Boolean(lockSize));
    if (Boolean(old.lockDelete) !== Boolean(lockDelete)) protect(draft, ['delete'], Boolean(lockDelete));
    const look = ({ unit, ratio, layers }: CadSettings) => [unit, ratio, layers];
    // Locks don't show in the picture, so only unit, ratio and layers call for a new one. The old
    // asset is dropped after the shape points to the new one, using the id read before.
    if (!isEqual(look(old), look(settings))) {
      draft.image!.asset = addCadAsset(doc, model, settings, source);
      dropUnusedAsset(doc, shape.image!.asset);
    }
    return [id];
  });
}
