/*
 * Sets resolution, size, background and orientation of a picture and starts its export. Everything
 * about size goes through one scale in pixels per inch, applied to the measured bounds of the page
 * or selection, so width and height keep their proportions. That scale is capped so that the
 * longer side stays within the largest allowed number of pixels. On OK, choices left at their
 * default are partly omitted, leaving them to the exporter.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { ColorRef } from '../../core/types/index.ts';
import { exportAs } from '../../exchange/export/export-as.ts';
import type { PictureOptions } from '../../exchange/export/export-options.ts';
import { exportBounds } from '../../render/page-svg.tsx';
import { ColorButton } from '../../ui/color-button.tsx';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, RadioGroup, Select } from '../../ui/form-controls.tsx';
import './export-options.css';

const SOURCE = 192;
/**
 * The most pixels allowed on either side of the picture.
 */
const LARGEST = 16000;

/**
 * 0 isn't a resolution but the mark for a typed one, which the dialog tests for.
 */
const RESOLUTIONS = [
  [96, 'Screen (96 ppi)'],
  [300, 'Printer (300 ppi)'],
  [SOURCE, 'Source (192 ppi)'],
  [0, 'Custom'],
] as const;

const TURNS = [
  [0, 'None'],
  [90, '90° clockwise'],
  [180, '180°'],
  [270, '90° counterclockwise'],
] as const;

type Background = 'page' | 'none' | 'color';

interface PictureOptionsProps {
  /** The type of the picture, such as "png". */
  kind: string;
  selection?: boolean;
}

function PictureOptionsDialog({ kind, selection = false }: PictureOptionsProps) {
  const [resolution, setResolution] = useState<number>(SOURCE);
  const [custom, setCustom] = useState(SOURCE);
  // Null means the size that follows from the resolution. A custom size is kept in pixels and
  // doesn't change when another resolution is chosen afterwards.
  const [size, setSize] = useState<{ w: number; h: number } | null>(null);
  const [background, setBackground] = useState<Background>('page');
  const [color, setColor] = useState<ColorRef>('#ffffff');
  const [quality, setQuality] = useState(90);
  const [turn, setTurn] = useState<PictureOptions['rotate']>(0);
  const [flips, setFlips] = useState({ flipH: false, flipV: false });

  // Custom is 0 and therefore falls through to the typed number.
  const dpi = resolution || custom;
  // With nothing selected, the bounds are measured without an area even if the selection was asked
  // for.
  const area = selection && store.sel.length ? { area: 'selection', ids: store.sel } : {};
  const source = exportBounds(store.doc, store.docPage, area);
  // In pixels per inch; the longer side decides. For bounds of 11 by 8.5 inches it is 16000 / 11,
  // about 1454.5.
  const largestScale = LARGEST / Math.max(source.w, source.h);
  const sourceScale = Math.min(dpi, largestScale);
  // At 192 ppi, 11 by 8.5 inches make 2112 by 1632 pixels. A side of 100 inches would need 19200,
  // so the scale drops to 160 and that side gets 16000. Rounding never goes below one pixel,
  // however thin the bounds are.
  const [sourceW, sourceH] = [source.w, source.h].map(length => Math.max(1, Math.round(length * sourceScale)));
  // The fields show the derived size until a custom one is set, so typing always starts from real
  // numbers.
  const shown = size ?? { w: sourceW!, h: sourceH! };
  /** The most pixels of a side, so that the other isn't too large either. */
  const most = (length: number) => Math.max(1, Math.round(length * largestScale));
  /** Takes a typed side, which the other follows. */
  const setScale = (pixelsPerInch: number) => {
    // A width of 1000 typed for 11 inches arrives as 90.9, which gives a height of 773 for 8.5
    // inches. The cap matters because a rounded limit typed into a field can come out slightly
    // above the largest scale.
    const scale = Math.min(pixelsPerInch, largestScale);
    const pixels = (length: number) => Math.max(1, Math.round(length * scale));
    // A scale of zero, a negative one or NaN is ignored and the previous size stays.
    if (scale > 0) setSize({ w: pixels(source.w), h: pixels(source.h) });
  };

  const ok = () => {
    // Without a custom size, w and h are absent and only the resolution is sent. The background is
    // absent for the page color, null for transparent and a color otherwise. Quality goes from
    // percent to a fraction, so 90 becomes 0.9.
    exportAs(kind, {
      selection,
      pic: {
        dpi,
        ...size,
        ...(background !== 'page' && { background: background === 'none' ? null : color }),
        quality: quality / 100,
        rotate: turn,
        ...flips,
      },
    });
  };
  return (
    <Dialog title={`${kind.toUpperCase()} Output Options`} okLabel="Export" onOk={ok}>
      <GroupBox title="Resolution">
        <RadioGroup value={resolution} options={RESOLUTIONS} onChange={setResolution} />
        {resolution === 0 && (
          <FormRow label="Pixels per inch">
            <NumberField value={custom} min={24} max={1200} onChange={setCustom} />
          </FormRow>
        )}
      </GroupBox>
      <GroupBox title="Size">
        <RadioGroup
          value={size !== null}
          options={[
            [false, 'Source'],
            [true, 'Custom'],
          ]}
          onChange={isCustom => (isCustom ? setScale(dpi) : setSize(null))}
        />
        <div class="field-line">
          <span>Width</span>
          <NumberField
            value={shown.w}
            min={1}
            max={most(source.w)}
            label="Width"
            onChange={w => setScale(w / source.w)}
          />
          <span>Height</span>
          <NumberField
            value={shown.h}
            min={1}
            max={most(source.h)}
            label="Height"
            onChange={h => setScale(h / source.h)}
          />
          <span>pixels</span>
        </div>
      </GroupBox>
      <GroupBox title="Background">
        <RadioGroup
          value={background}
          options={[
            ['page', 'Page color'],
            ...(kind === 'png' ? ([['none', 'Transparent']] as const) : []),
            ['color', 'Color'],
          ]}
          onChange={setBackground}
        />
        {background === 'color' && <ColorButton value={color} title="Color" onPick={next => next && setColor(next)} />}
      </GroupBox>
      {kind === 'jpg' && (
        <FormRow label="Quality (%)">
          <NumberField value={quality} min={10} max={100} onChange={setQuality} />
        </FormRow>
      )}
      <GroupBox title="Transform">
        <FormRow label="Rotation">
          <Select value={turn} options={TURNS} onChange={setTurn} width={180} />
        </FormRow>
        <div class="stacked-choices">
          <Checkbox label="Flip horizontal" checked={flips.flipH} onChange={flipH => setFlips({ ...flips, flipH })} />
          <Checkbox label="Flip vertical" checked={flips.flipV} onChange={flipV => setFlips({ ...flips, flipV })} />
        </div>
      </GroupBox>
    </Dialog>
  );
}

registerDialog('pictureOptions', PictureOptionsDialog);
